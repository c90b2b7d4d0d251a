// Which of his own cards the gauntlet's boss holds now. In his first life they are the three slashes of his shrine
// and his two shikigami; the world slash comes once it is granted, and in a bound form ever after. The adjusted
// general is not his alone: everybody with that trait may call it.
import { distinct } from '../../base/lists.ts';
import { collectDuelActionSearchText, wordTest } from '../actions/words.ts';
import { copyCard } from '../card-record.ts';
import { getDuelHandInjectionV2Template } from '../field/hand-injections.ts';
import { oncePerFighter } from '../fighter-memory.ts';
import { isDuelUnitAlive } from '../resources/battlefield.ts';
import { findStatus } from '../statuses.ts';
import { getDuelActionTurnNumber } from '../turns.ts';
import type { DuelAction, DuelBattle, DuelCharacterProfile, DuelResource, DuelSide } from '../types.ts';
import type { TechniqueFamily } from './family.ts';
import {
  buildShrineSlashes,
  buildWorldSlash,
  isSpentWorldSlash,
  type WorldSlashForm,
} from './gauntlet-slashes.ts';
import { isNamed } from './patching.ts';
import { pointsIf, says } from './planning.ts';
import { isShadowCard } from './ten-shadows.ts';

/**
 * Decides which cards the gauntlet's boss is offered and records what his world slashes do to
 * `battle.karveltGauntlet`. `cards` rebuilds the offer from the battle's present state, while
 * `discards` throws out a world slash that no longer matches it; both ask `offeredWorldSlash`, so
 * the two agree. `announce` and `weighBlow` write the marks which that function reads: a spent
 * immediate slash opens the announced form, and a pending one holds back the bound forms.
 * `synergy` scores his shrine cards in the first life only.
 */
const GENERAL_IN_SERVICE =
  /karvelt_subdued_blimmerath|adjusted_blimmerath|已调[伏幅]的?布丽默拉|布丽默拉已调幅|[协協]同布丽默拉/i;
const CHIMERA = /tovrask|托弗拉/i;
/**
 * The first of these is also matched by `GENERAL_IN_SERVICE`, so a living unit that carries it
 * counts as the general and keeps the card from being offered again.
 */
const ADJUSTED_TAGS = ['布丽默拉已调幅', '已调幅'];

/** The hand deals both summons every turn and keeps them. */
const ALWAYS_IN_HAND = { guaranteedPerTurn: true, retainedPermanent: true } as const;

export const gauntletBoss = {
  cards(actor, opponent, battle) {
    const { side } = actor;
    const isFirstLife = isKarveltMorvaneFirstLifeActor(actor, battle);
    // Open to either side, in either life. The card comes back once no living unit of that side
    // matches, because `hasUnit` passes over the dead.
    const lacksGeneral =
      hasAdjustedBlimmerathAccess(actor, battle) && !hasUnit(battle, side, GENERAL_IN_SERVICE);
    // `offeredWorldSlash` looks only at the gauntlet and not at who asks, so the side must be
    // checked here or the challenger would be offered the slash too.
    const worldSlash = side === 'right' ? offeredWorldSlash(battle) : undefined;
    return [
      ...(isFirstLife ? buildShrineSlashes(actor, opponent, battle) : []),
      ...(lacksGeneral ? buildAdjustedGeneral() : []),
      ...(isFirstLife && !hasUnit(battle, side, CHIMERA) ? buildChimera() : []),
      ...(worldSlash ? [buildWorldSlash(worldSlash, opponent)] : []),
    ].map(withItsFamily);
  },

  // Other cards are kept. Once the immediate slash is spent in the first life, the offer is the
  // announced form, whose id differs, so the old card goes; with nothing offered, every world
  // slash goes.
  discards: (action, _actor, battle) => isSpentWorldSlash(action, offeredWorldSlash(battle)),

  // Only the announced form carries `karveltBoundWorldSlash`, so other cards leave here without a
  // trace. The blow itself is not struck now, merely recorded for later.
  announce({ actor, opponent, battle, effects }) {
    const gauntlet = battle.karveltGauntlet;
    if (!gauntlet || !effects.karveltBoundWorldSlash) return undefined;
    gauntlet.boundWorldSlashUsed = true;
    // Played on turn 5, this falls due on turn 6. While the record stands, `offeredWorldSlash`
    // gives out no bound form, so a second gesture cannot overwrite it.
    gauntlet.pendingBoundWorldSlash = {
      casterSide: actor.side,
      targetSide: opponent.side,
      triggerTurn: getDuelActionTurnNumber(battle) + 1,
      hitRate: 0.7,
      resolved: false,
    };
    battle.actionUiMessage = '摩沃恩摆出了世界斩的手势。';
    actor.statusEffects.push({
      id: 'karveltBoundWorldSlashGesture',
      label: '世界斩手势',
      rounds: 1,
      value: 1,
    });
    return {
      result: { delayedWorldSlash: true },
      news: {
        side: actor.side,
        title: '束缚世界斩预告',
        detail: '摩沃恩摆出了世界斩的手势；下一回合将以 70% 命中率结算。',
        type: 'action',
        delta: { karveltBoundWorldSlashPending: true },
      },
    };
  },

  /** He keeps his positive energy for himself. */
  shapeBlow(play) {
    const { action, actor, battle, blow } = play;
    if (!blow.isOutput || !battle.karveltGauntlet || actor.side !== 'right') return;
    const selectionMode = 'karvelt_morvane_self_rct_only';
    // Assigned back to `play`, since the local `action` is only a name for the old card. The
    // spread keeps whatever else the target plan says.
    play.action = copyCard(action, {
      targetPlan: { ...action.targetPlan, target: 'self', targetSide: actor.side, selectionMode },
    });
  },

  // Serves the forms that strike at once. The marks are set without asking whether the blow lands,
  // so a slash that misses is spent as well.
  weighBlow({ action, battle, effects }) {
    const gauntlet = battle.karveltGauntlet;
    if (!gauntlet || !effects.karveltImmediateWorldSlash) return;
    gauntlet.worldSlashUsed = true;
    // The immediate slash stops here: it is used up, but sets no waiting time. Only a bound one
    // goes on to stamp its turn.
    if (!effects.karveltSecondLifeBoundWorldSlash && action.type !== 'karvelt_bound_world_slash') return;
    gauntlet.boundWorldSlashLastRound = getDuelActionTurnNumber(battle);
    gauntlet.boundWorldSlashUsed = true;
  },

  synergy: {
    has: ({ action }, { actor, battle }) =>
      isKarveltMorvaneFirstLifeActor(actor, battle) && speaksOfShrine(action),
    // Both damage terms are capped. An expected damage of 300 gives 135 and 156; from about 347 on
    // both stand at their caps, 140 and 180, and more damage adds nothing. The furnace is worth 95
    // when going for the kill or when the other is below 45% HP, otherwise 24.
    points: (card, { strategy, other }) => [
      285,
      Math.min(140, card.expectedDamage * 0.45),
      Math.min(180, card.expectedDamage * 0.52),
      pointsIf(card.type.includes('technique'), 28),
      pointsIf(saysFurnace(card), strategy === 'KILL' || other.hp < 0.45 * other.maxHp ? 95 : 24),
      pointsIf(saysDismantle(card), 42),
      pointsIf(saysCleave(card), 54),
    ],
    behind: (before) => pointsIf(before.some(isShadowCard), 36),
  },
} satisfies TechniqueFamily;

/** The ids of the three slashes of his first life are among the words. */
const speaksOfShrine = wordTest(
  collectDuelActionSearchText,
  /汀瑞坎|凯维斯坦|摩沃恩|解|捌|炉火开门|灶[·・]?开|斩击|shrine|dismantle|cleave|furnace/,
);
const saysFurnace = says(/炉火开门|furnace|灶[·・]?开/);
const saysDismantle = says(/解|dismantle/);
const saysCleave = says(/捌|cleave/);

/**
 * The side and the life are required; after that either the status or the name will do. The
 * display name is read only where `name` is empty, so it cannot make up for a name that does not
 * match.
 */
export function isKarveltMorvaneFirstLifeActor(actor: DuelResource, battle: DuelBattle): boolean {
  if (actor.side !== 'right' || battle.karveltGauntlet?.bossLife !== 1) return false;
  return (
    findStatus(actor, 'karveltMorvaneFirstLife') !== undefined ||
    /摩沃恩|morvane|汀瑞坎/.test(actor.name || actor.characterCardProfile.displayName)
  );
}

/**
 * The trait may stand on the fighter's card profile or on the profile that the battle keeps for
 * his side; one of them is enough.
 */
export function hasAdjustedBlimmerathAccess(actor: DuelResource, battle: DuelBattle): boolean {
  return hasAdjustedTheGeneral(actor.characterCardProfile) || hasAdjustedTheGeneral(battle[actor.side]);
}

/**
 * Spaces and middle dots are removed before the test, so spelling variants pass. The pattern is
 * anchored at both ends: a longer trait that merely mentions the general gives no access.
 */
const hasAdjustedTheGeneral = oncePerFighter((fighter: DuelCharacterProfile) =>
  [fighter, fighter.characterCardProfile]
    .flatMap(({ innateTraits = [], traits = [] }) => [...innateTraits, ...traits])
    .some((trait) => /^已调幅的?布丽默拉$/.test(trait.replace(/[\s·・]/g, ''))),
);

function hasUnit(battle: DuelBattle, side: DuelSide, words: RegExp): boolean {
  return (battle.battlefieldUnits ?? []).some(
    (unit) =>
      unit.ownerSide === side &&
      isDuelUnitAlive(unit) &&
      isNamed(words, unit.id, unit.cardId, unit.actionId, unit.name, unit.label, ...unit.tags),
  );
}

/** In the second life a turn must pass between two of them. */
function offeredWorldSlash(battle: DuelBattle): WorldSlashForm | undefined {
  const gauntlet = battle.karveltGauntlet;
  if (!gauntlet) return undefined;
  const { bossLife, worldSlashGranted, worldSlashUsed, boundWorldSlashLastRound } = gauntlet;
  // Must come first: an unspent grant is offered even while a bound slash is pending. Without the
  // grant, the first life has no world slash at all.
  if (bossLife === 1 && worldSlashGranted && !worldSlashUsed) return 'immediate';
  if (gauntlet.pendingBoundWorldSlash) return undefined;
  if (bossLife === 1) return worldSlashUsed ? 'announced' : undefined;
  // A bound slash on turn 7 is withheld on turn 8, as 7 is more than 6, and offered again on turn
  // 9. With no stamp yet, it is offered at once.
  return !boundWorldSlashLastRound || boundWorldSlashLastRound <= getDuelActionTurnNumber(battle) - 2
    ? 'bound'
    : undefined;
}

function buildAdjustedGeneral(): DuelAction[] {
  const template = getDuelHandInjectionV2Template('karvelt_subdued_blimmerath_summon');
  if (!template) return [];
  const { tags = [], summonSpec, unitStats } = template;
  // The template is spread first, so everything named after it wins. The new ids set this card
  // apart from the template's own, and `distinct` keeps a tag that the template already has from
  // appearing twice.
  return [
    {
      ...template,
      ...ALWAYS_IN_HAND,
      id: 'adjusted_blimmerath_card',
      actionId: 'adjusted_blimmerath_card',
      cardId: 'card_adjusted_blimmerath',
      label: '布丽默拉牌',
      name: '布丽默拉牌',
      tags: distinct([...tags, ...ADJUSTED_TAGS, '友方式神']),
      summonSpec: {
        ...summonSpec,
        unitCardId: 'adjusted_blimmerath_unit',
        unitName: '夸德里韦 布丽默拉（已调幅）',
        uniqueSummonKey: 'adjusted_blimmerath_unit',
        control: 'player_controlled',
      },
      unitStats: { ...unitStats, tags: distinct([...(unitStats?.tags ?? []), ...ADJUSTED_TAGS]) },
      handSource: 'adjusted-blimmerath-fixed',
      effectSummary:
        '角色已完成布丽默拉调幅。打出布丽默拉牌会直接召唤已调幅布丽默拉作为友方式神，不接管角色、不锁手牌，也不会进入代打。',
      logTemplate: '你打出布丽默拉牌，已调幅的布丽默拉从影中加入战场。',
    },
  ];
}

/** The chimera never dodges. */
function buildChimera(): DuelAction[] {
  const template = getDuelHandInjectionV2Template('karvelt_subdued_tovrask_summon');
  if (!template) return [];
  return [
    {
      ...template,
      ...ALWAYS_IN_HAND,
      unitStats: { ...template.unitStats, fixedEvasionRate: 0, evasionRate: 0 },
    },
  ];
}

/** The hand refuses a special card that names no family, even to its owner. */
function withItsFamily(card: DuelAction): DuelAction {
  // Only the first tag counts, and it replaces a family that the card already names. A card
  // without tags passes unchanged.
  const [family] = card.specialHandTags ?? [];
  return family ? { ...card, sourceTechniqueFamily: family } : card;
}
