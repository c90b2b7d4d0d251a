// The reverse cursed technique: who can heal with it, who can also put it out of his body, and their two cards.
import { oncePerRecord } from '../../base/remember.ts';
import { canBePurged } from '../damage/positive-energy.ts';
import { isCursedSpiritActor } from '../fighters/cursed-spirit.ts';
import { hasFeatureRctOutputEvidence } from '../fighters/feature-evidence.ts';
import {
  collectIdentityTexts,
  collectTechniqueEvidence,
  getFeatureHandTags,
} from '../fighters/feature-sources.ts';
import { getActorFeatureSnapshot } from '../fighters/snapshot.ts';
import { deriveDuelResourcesFromProfile } from '../resources/derivation.ts';
import type {
  ActorFeatureSnapshot,
  DuelAction,
  DuelBattle,
  DuelCharacterProfile,
  DuelEffects,
  DuelResource,
} from '../types.ts';

/**
 * An id in this set is enough to heal, whatever the fighter's texts say.
 */
const RCT_CHARACTER_IDS: ReadonlySet<string> = new Set([
  'ketrow_ambrel_corlandis',
  'morvane_heian_or_corlandis',
  'calvenne_thimbrel_volume0_true_ysmeer',
  'calvenne_thimbrel_corlandis',
  'fennaby_trosslin_support_candidate',
  'ulmstrad_varnoth_body',
  'prennix_gelvort_frostrend',
  'tahlix_brenvoch_corlandis',
  'tahlix_brenvoch_after68',
  'bralvent_oskerrin_frostrend',
  'vispell',
]);
const RCT_WORDS =
  /反转术式|反转输出|正能量外放|rct_user|rct_output|reverse_output|reverse_cursed_technique|healer|self_repair|反转恢复|疗伤/i;

/**
 * An id here grants the output only. Two of these ids are not in the healing set above, so those
 * fighters need one of `RCT_WORDS` in their text before they get any card.
 */
const RCT_OUTPUT_CHARACTER_IDS: ReadonlySet<string> = new Set([
  'morvane_heian_or_corlandis',
  'calvenne_thimbrel_volume0_true_ysmeer',
  'calvenne_thimbrel_corlandis',
  'ysmeer_quellard_volume0_full',
  'ysmeer_quellard_modern_full',
  'fennaby_trosslin_support_candidate',
]);
/**
 * Each of these words also satisfies `RCT_WORDS`, so a fighter who has the output by his text can
 * heal as well. A word added only here would break that.
 */
const RCT_OUTPUT_WORDS = /反转输出|反转术式外放|正能量外放|rct_output|reverse_output|healer/i;

export function hasReverseCursedTechniqueAccess(actor: DuelResource, battle: DuelBattle): boolean {
  return readAccess(getActorFeatureSnapshot(actor, battle)).heals;
}

/**
 * This asks for the output alone. `buildReverseCursedTechniqueActions` and `canPurge` ask for
 * healing on top of it.
 */
export function hasReverseCursedTechniqueOutputAccess(actor: DuelResource, battle: DuelBattle): boolean {
  return readAccess(getActorFeatureSnapshot(actor, battle)).putsOut;
}

/** The healing card comes with the first scratch. Whoever cannot heal gets no output card either. */
export function buildReverseCursedTechniqueActions(actor: DuelResource, battle: DuelBattle): DuelAction[] {
  const snapshot = getActorFeatureSnapshot(actor, battle);
  const { heals, putsOut } = readAccess(snapshot);
  // A cursed spirit gets neither card, even with a matching id, and neither does a fighter whose
  // normalized text is empty.
  if (!heals || !snapshot.normalizedText || isCursedSpiritActor(actor, battle)) return [];
  // A maximum of 0 counts as full health, which avoids the division and offers no healing card.
  const health = actor.maxHp ? actor.hp / actor.maxHp : 1;
  // With 200 at most, 197 is exactly 0.985 and brings no healing card, while 196 does. The spread
  // makes a new outer object for each card, but the cost, tags and effects inside `OUTPUT_CARD`
  // stay shared between all fighters and must not be changed in place.
  return [
    ...(health < 0.985 ? [buildHealingCard(actor.maxHp - actor.hp, health)] : []),
    ...(putsOut ? [OUTPUT_CARD] : []),
  ].map((card) => ({ ...card, exclusiveToCharacters: [...snapshot.ids] }));
}

/** Before the duel: whether one could end the other with a single card. Nobody has been lent anything yet. */
export function canPurge(one: DuelCharacterProfile, other: DuelCharacterProfile): boolean {
  // There is no battle to take a snapshot from, so the same three fields are gathered from the
  // profile. Both ways go through `judgeAccess` and so follow the same rules.
  const { heals, putsOut } = judgeAccess({
    ids: [one.id],
    text: [...collectIdentityTexts(one), ...getFeatureHandTags(one)].join(' '),
    hasRctOutputAccess: hasFeatureRctOutputEvidence(collectTechniqueEvidence(one).join(' ')),
  });
  // The other fighter's resources are derived here only to ask whether he can be purged. Run it
  // with the two swapped to learn about the opposite direction.
  return heals && putsOut && canBePurged(deriveDuelResourcesFromProfile(other, null, 'right'));
}

type Evidence = Pick<ActorFeatureSnapshot, 'ids' | 'text' | 'hasRctOutputAccess'>;

/**
 * Any one source is enough for either answer, and the two are judged independently. The patterns
 * have no global flag, so repeated tests carry no position over from one text to the next.
 */
const judgeAccess = ({ ids, text, hasRctOutputAccess }: Evidence) => ({
  heals: ids.some((id) => RCT_CHARACTER_IDS.has(id)) || RCT_WORDS.test(text),
  putsOut:
    hasRctOutputAccess || ids.some((id) => RCT_OUTPUT_CHARACTER_IDS.has(id)) || RCT_OUTPUT_WORDS.test(text),
});
const readAccess = oncePerRecord((snapshot: ActorFeatureSnapshot) => judgeAccess(snapshot));

/**
 * Both cards spread this first, so a field they set themselves wins over the one here.
 */
const BOTH_CARDS = {
  cardType: 'healing',
  normalHandOnly: true,
  requiresCe: true,
  apCost: 1,
  scalingProfile: 'healing',
  accuracyProfile: 'none',
  evasionAllowed: false,
  risk: 'medium',
} as const;

/**
 * Two measures are at work: the missing points choose the amount healed, the share of health
 * chooses the weight. At 80 of 200, 120 are missing, which heals 24, and the share of 0.4 gives
 * the weight 8.4.
 */
function buildHealingCard(missingHp: number, health: number): DuelAction {
  // The bounds are exclusive: 90 missing still heals 20, and 45 missing heals 16.
  const healing = missingHp > 90 ? 24 : missingHp > 45 ? 20 : 16;
  // These numbers stand on the card itself and again in `effect` and `effects`. Taking them from
  // one object keeps the three in step.
  const numbers = { healing, block: 8, stabilityRestore: 20 };
  const effect = { ...numbers, incomingHpScale: 0.9, stabilityDelta: 0.024 };
  return {
    ...BOTH_CARDS,
    ...numbers,
    id: 'reverse_cursed_technique_heal',
    actionId: 'reverse_cursed_technique_heal',
    label: '反转术式疗伤',
    description: '将咒力反转为正向能量修复自身伤势，治疗量按角色咒力操控、效率、术式能力和输出修正。',
    effectSummary: '按基础治疗值与角色属性修正恢复体势。',
    logTemplate: '你使用反转术式疗伤，把咒力转为正向能量修复伤势。',
    type: 'rct_healing',
    rctHealing: true,
    tags: ['反转术式', 'rct', '正能量', '疗伤', '治疗', '支援', 'resource'],
    requirements: { domainActive: 'any', requiresMissingHp: true },
    cost: { ce: 20 },
    ceCost: 20,
    durationRounds: 1,
    damageType: 'none',
    effect,
    effects: {
      ...effect,
      weightDeltas: { sustain: 0.8, support: 0.65, resource: 0.35 },
      selfStatus: { id: 'rctRecovery', label: '反转治疗', rounds: 1, value: 1 },
    },
    rarity: 'uncommon',
    weight: health < 0.45 ? 8.4 : 6.1,
  };
}

const OUTPUT_NUMBERS = { healing: 26, stabilityRestore: 10 };
/**
 * One object serves as both `effect` and `effects` of the output card, so a change in place would
 * show in both.
 */
const OUTPUT_EFFECTS: DuelEffects = {
  ...OUTPUT_NUMBERS,
  rctOutputExternal: true,
  rctOutputHealScale: 0.8,
  rctOutputInstantKillCurses: true,
  weightDeltas: { support: 0.6, sustain: 0.4, exorcism: 1.2 },
};

const OUTPUT_CARD: DuelAction = {
  ...BOTH_CARDS,
  ...OUTPUT_NUMBERS,
  id: 'reverse_cursed_technique_output',
  actionId: 'reverse_cursed_technique_output',
  label: '反转术式外放',
  name: '反转术式外放',
  description: '把反转术式作为正向能量外放。可指定治疗自己或友方召唤物；对敌方咒灵目标会直接祓除。',
  effectSummary: '对人类目标按反转术式基础治疗值 ×0.8×属性加成恢复体势；对咒灵目标判定为必杀。',
  logTemplate: '你将正向能量外放，治疗人类目标或祓除咒灵目标。',
  type: 'rct_output',
  rctOutput: true,
  guaranteedPerTurn: true,
  retainedPermanent: true,
  tags: ['反转术式', '正能量', '治疗', '祓除咒灵', 'reverse_output', 'rct_output'],
  requirements: { domainActive: 'any' },
  cost: { ce: 36 },
  ceCost: 36,
  damage: 0,
  block: 0,
  durationRounds: 0,
  damageType: 'reverse_cursed_technique',
  effect: OUTPUT_EFFECTS,
  effects: OUTPUT_EFFECTS,
  rarity: 'template',
  weight: 5.8,
};
