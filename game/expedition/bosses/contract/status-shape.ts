// A boss who carries his statuses into the next battle gets them back from storage, and the duel reckons with them.
import { dictionary, number, oneOf, optional, record, text, truth } from '../../../base/shape.ts';
import { DUEL_SIDES, type DuelStatusEffect } from '../../../duel/types.ts';

/**
 * Nearly every field below may be absent, so the three common kinds are made optional once and
 * shared.
 */
const words = optional(text);
const amount = optional(number);
const mark = optional(truth);

/**
 * Only `id` is required. A response window's status, for one, fills in just a few of the others,
 * such as `rounds` 1, `stacks` 1 and `incomingHpScale`. Two fields take a single value when
 * present: `statusType` only 'abnormal', and `karveltCounterDefenseWindow` only true, unlike the
 * marks around it. `responseTier` is any text here, not one of the three tiers.
 */
export const statusShape = record<DuelStatusEffect>({
  id: text,
  label: words,
  category: words,
  source: words,
  actionId: words,
  statusType: optional(oneOf('abnormal')),
  value: amount,
  stacks: amount,
  max: amount,

  rounds: amount,
  appliedTurn: amount,
  triggerRound: amount,
  expiresRound: amount,
  expiresAfterRound: amount,

  outgoingScale: amount,
  incomingHpScale: amount,
  incomingCeScale: amount,
  domainLoadScale: amount,
  techniqueWeightScale: amount,
  evasionBonus: amount,
  hitRateModifier: amount,
  regenScaleBonus: amount,
  remainingReduction: amount,
  blockIgnoreRatio: amount,
  frameGainPerDamage: amount,
  maxFrameGain: amount,
  gainedFrame: amount,
  reflectTrueDamageRatio: amount,

  displayOnly: mark,
  duelShield: mark,
  miracleFollowupWindow: mark,
  mythicalBeastAmberAoeFullDodge: mark,
  karveltCounterDefenseWindow: optional(oneOf(true)),
  sourceDomainName: words,
  sourceSide: optional(oneOf(...DUEL_SIDES)),
  sourceActionId: words,

  permanentForActivity: mark,
  temporaryForEncounter: mark,
  rankDeltas: optional(dictionary(number)),
  responseTier: words,
  pressureScalePenalty: amount,
  unconscious: mark,
});
