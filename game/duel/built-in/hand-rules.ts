// The same values as the shipped hand rules, for a page that has not loaded them yet.
import { deepFreeze } from '../../base/json.ts';

/**
 * These numbers hang together, so change them with an eye on each other. The default choice count
 * of 8 lies within 3 to 8, the base of 2 AP stays under the maximum of 3, and the default
 * difficulty must be a key of options. With a draw of 5 and a limit of 8, a hand of 4 would come
 * to 9, one too many.
 */
export const BUILT_IN_HAND_RULES = deepFreeze({
  schema: 'vesk-battle-runtime-hand-rules',
  version: '0.1.0',
  status: 'CANDIDATE',
  notes: 'Hand-like candidates wrap existing duel actions only.',
  hand: {
    defaultChoiceCount: 8,
    minChoiceCount: 3,
    maxChoiceCount: 8,
    maxHandSize: 8,
    drawPerTurn: 5,
    overflowDiscardMode: 'auto_low_priority_candidate',
    discardFromRemainingAndNew: true,
    selectionMode: 'multi_action_ap_beta',
    allowMultipleSelectionsPerTurn: true,
    maxSelectionsPerTurn: 3,
    disableSelectedCandidate: true,
    requireManualResolve: true,
  },
  domainHand: {
    enabled: true,
    maxHandSize: 3,
    refreshEachRound: true,
    excludeFromNormalHandLimit: true,
    specialDomainWeightBonus: 2,
    domainAccessWeightBonus: 1,
  },
  ap: { basePerTurn: 2, maxPerTurn: 3, carryOver: false },
  cpuDifficulty: {
    default: 'normal',
    options: {
      easy: { label: '简单：陪练', beamWidth: 1, scoreNoise: 0.2, mistakeRate: 0.2 },
      normal: { label: '普通：稳定', beamWidth: 3, scoreNoise: 0, mistakeRate: 0 },
      hard: { label: '困难：强规划', beamWidth: 5, scoreNoise: 0, mistakeRate: 0 },
    },
  },
  cardLikeDisplay: { enabled: true, showApCost: true, showCeCost: true, showRisk: true, showTags: true },
});
