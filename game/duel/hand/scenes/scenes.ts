// The scenes of the expedition and the gauntlet narrow the hands of those whom they cast: one row a scene. Nothing
// stands in for a card that a scene withholds, so that the threat that was announced is the one that comes.

import { collectDuelActionIdentityText } from '../../actions/words.ts';
import { copyCard } from '../../card-record.ts';
import { getDuelActionEntry } from '../../hand-card.ts';
import { isKarveltMorvaneFirstLifeActor } from '../../techniques/gauntlet-boss.ts';
import { getDuelActionTurnNumber } from '../../turns.ts';
import type { DuelBattle, DuelResource, HandCard, HeldCard } from '../../types.ts';
import {
  encounterOf,
  isMorvaneBlimmerathGuestActor,
  isMorvaneBurraskGuestActor,
  isTowerGorvashNoCursedToolPhase,
  isVelinBasicOnlyActor,
  isVelinSelviqueSceneEnemy,
  isVelinYsquellActor,
} from './cast.ts';
import {
  isDuelCpuKarveltBlimmerathSummon,
  isGenericBlimmerathTuningCandidate,
  isTowerGorvashCursedToolCandidate,
  isVelinBasicHandCandidate,
  named,
} from './scene-cards.ts';

/**
 * One row of the table. `withholds` and `stages` know nothing of the fighter, so they mean
 * something only after `casts` has said yes. The functions below keep to that order.
 */
export interface HandScene {
  casts(actor: DuelResource, battle: DuelBattle): boolean;
  withholds(card: HandCard, battle: DuelBattle): boolean;
  /** What becomes of a card that stays. */
  stages?<Card extends HandCard>(card: Card): Card;
  /** Its fighter never holds a domain hand. */
  withoutDomainHand?: true;
}

const isUntamedShikigami = named(
  /ten_shadows_round_deer|ten_shadows_piercing_ox|柯兰黛|斐穆罗|blimmerath_tuning_ritual|ten_shadows_blimmerath|布丽默拉/,
);
/**
 * The general domain words stand beside the name, so a card that carries them matches whichever
 * domain it opens.
 */
const isVolcanoDomain = named(/domain_expand|domain_activation|领域展开|領域展開|布拉索/);
const isMeteor = named(/feature_disaster_flames_059|maximum[_ -]?meteor|[极極]之番[·・]?[陨隕]/);
const isShrineDomain = named(/domain_expand|domain_activation|领域展开|領域展開|凯维斯坦/);
/**
 * The single character 开 counts only as a word of its own. Without those bounds it would also
 * match 领域展开, and a domain card would then be held back and staged as if it were the furnace.
 */
const isFurnace = named(
  /shrine[_ -]?furnace[_ -]?open|card_shrine_furnace|灶[·・]?开|不明火焰|(?:^|\s)开(?:\s|$)/,
);
const isSoulDomain = named(
  /domain_expand|domain_activation|陶梅洛|card_force_soul_touch|card_thaumelor_pressure/,
);

/**
 * `satisfies` checks each row against HandScene but keeps the exact keys, so callers can name a
 * scene and a misspelt name fails to compile.
 */
export const HAND_SCENES = {
  basicOnly: {
    casts: isVelinBasicOnlyActor,
    // The rule is turned round here: whatever is not recognised as basic is withheld, so a new
    // kind of card stays out until the basic test admits it.
    withholds: (card) => !isVelinBasicHandCandidate(card),
  },
  bareHandedTower: {
    casts: (actor, battle) => isTowerGorvashNoCursedToolPhase(battle, actor.side),
    withholds: isTowerGorvashCursedToolCandidate,
  },
  shadowUser: {
    casts: isVelinYsquellActor,
    withholds: isUntamedShikigami,
  },
  volcanoGuest: {
    casts: isMorvaneBurraskGuestActor,
    // The domain is barred on every turn, the meteor only on turns 1 and 2. From turn 3 the meteor
    // may be held.
    withholds: (card, battle) =>
      isVolcanoDomain(card) || (getDuelActionTurnNumber(battle) < 3 && isMeteor(card)),
    withoutDomainHand: true,
  },
  curseKingGuest: {
    casts: isMorvaneBlimmerathGuestActor,
    // The two limits run separately. On turn 2 both cards are withheld, on turns 3 and 4 only the
    // furnace, and from turn 5 neither.
    withholds: (card, battle) =>
      (getDuelActionTurnNumber(battle) < 3 && isShrineDomain(card)) ||
      (getDuelActionTurnNumber(battle) < 5 && isFurnace(card)),
    stages: (card) => (isFurnace(card) ? asSureHit(card) : card),
  },
  soulShaper: {
    casts: isVelinSelviqueSceneEnemy,
    // An allow list by turn. The domain test comes on top of it, so a domain card stays out even
    // if the schedule were to name it.
    withholds: (card, battle) => isSoulDomain(card) || !isScheduled(card, battle),
    withoutDomainHand: true,
  },
  gauntletFirstLife: {
    casts: isKarveltMorvaneFirstLifeActor,
    // The ritual's words can also occur on the summon card, so the summon is excepted explicitly.
    withholds: (card) => isGenericBlimmerathTuningCandidate(card) && !isDuelCpuKarveltBlimmerathSummon(card),
  },
} satisfies Record<string, HandScene>;

/** The same list for a fighter whom the scene does not cast. */
export function filterBySceneRules<Card extends HandCard>(
  scene: HandScene,
  cards: readonly Card[],
  actor: DuelResource,
  battle: DuelBattle,
): readonly Card[] {
  if (!scene.casts(actor, battle)) return cards;
  const kept = cards.filter((card) => !scene.withholds(card, battle));
  // Staging comes after withholding, so only cards that stay are changed. `map` also passes an
  // index and the array, which a `stages` function must ignore.
  return scene.stages ? kept.map(scene.stages) : kept;
}

/**
 * The same judgement for a single card. It does not stage the card, so whoever admits one this way
 * still holds it as it was.
 */
export function isWithheldByScene(
  scene: HandScene,
  card: HandCard,
  actor: DuelResource,
  battle: DuelBattle,
): boolean {
  return scene.casts(actor, battle) && scene.withholds(card, battle);
}

export function isDomainHandWithheld(actor: DuelResource, battle: DuelBattle): boolean {
  // The wider type is needed because rows without the optional flag do not have that key in the
  // table's exact type.
  const scenes: HandScene[] = Object.values(HAND_SCENES);
  return scenes.some((scene) => scene.withoutDomainHand && scene.casts(actor, battle));
}

const SWARM = 'card_transfigured_swarm';
const TOUCH = 'card_soul_touch_pressure';
const MORPH = 'card_body_morph_guard';

/** Turn by turn of the encounter; the last turn repeats. */
const SOUL_SHAPER_SCHEDULES: ReadonlyMap<string, readonly (readonly string[])[]> = new Map([
  ['fenstrow_selvique_last_stand', [[SWARM], [TOUCH], [MORPH], [TOUCH]]],
  [
    'selvique_pursuit',
    [
      [SWARM],
      [TOUCH],
      [SWARM],
      [MORPH],
      ['card_idle_transfiguration_013', 'card_idle_transfiguration_014'],
      ['card_idle_transfiguration_015'],
    ],
  ],
]);

/** An encounter that is taken up again goes on where its earlier battles left off. */
function getVelinSelviqueSceneCardIds(battle: DuelBattle): readonly string[] {
  const schedule = SOUL_SHAPER_SCHEDULES.get(encounterOf(battle)) ?? [];
  // A negative offset counts as none. With an offset of 2, turn 1 of this battle is turn 3 of the
  // encounter.
  const turn = Math.max(0, battle.activityContext?.roundOffset ?? 0) + getDuelActionTurnNumber(battle);
  // For the four-turn schedule, a total of 3 reads index 2, MORPH, and a total of 6 is held to 4
  // and reads TOUCH again. An unknown encounter has length 0, so the index is -1 and the answer is
  // an empty list, under which no card is scheduled.
  return schedule[Math.min(turn, schedule.length) - 1] ?? [];
}

function isScheduled(card: HandCard, battle: DuelBattle): boolean {
  const names = collectDuelActionIdentityText(getDuelActionEntry(card));
  // The id is sought inside the joined text, so a longer id that contains a scheduled one also
  // passes. Where a turn lists two ids, either is enough.
  return getVelinSelviqueSceneCardIds(battle).some((id) => names.includes(id));
}

/**
 * The outcome is written on the wrapper and on its action alike, so that a reader of either finds
 * the same hit values. Other accuracy fields of the action are kept.
 */
function asSureHit<Card extends HandCard>(card: Card): Card {
  const action = getDuelActionEntry(card);
  const sureHit = {
    accuracy: { ...action.accuracy, hitRate: 1, modifier: 0, evasionAllowed: false },
    baseHitRate: 1,
    hitRateModifier: 0,
    evasionAllowed: false,
    canonFixedOutcomeHit: true,
  } satisfies Partial<HeldCard>;
  return copyCard(card, { ...sureHit, action: copyCard(action, sureHit) });
}
