// The built-in documents that have little or nothing in them.
import { deepFreeze } from '../../base/json.ts';

/** Switched off: no character filters or weights the cards of a hand. */
export const BUILT_IN_CHARACTER_CARD_RULES = deepFreeze({
  schema: 'vesk-battle-runtime-character-card-rules',
  version: '0.1.0',
  status: 'CANDIDATE',
  description: 'Character eligibility and weighting governance for duel hand candidates.',
  defaults: { enabled: false },
  archetypes: {},
  characters: {},
  sourceActionRules: {},
});

/**
 * The lists and label tables are there but empty, so a reader can loop over cards or look up a
 * label without first asking whether the field exists. A lookup in either table finds undefined,
 * and the caller needs its own fallback.
 */
export const BUILT_IN_CARD_TEMPLATE_RULES = deepFreeze({
  schema: 'vesk-battle-runtime-card-templates',
  version: '0.1.0',
  status: 'CANDIDATE',
  description: 'Card-like template metadata layered over existing duel action templates.',
  cardTypeLabels: {},
  rarityLabels: {},
  cards: [],
});

/**
 * With no entries in copy, this document supplies no wording of its own, and whatever text a card
 * shows has to come from elsewhere.
 */
export const BUILT_IN_CARD_COPY_RULES = deepFreeze({
  schema: 'vesk-battle-runtime-card-copy',
  version: '0.1.0',
  status: 'CANDIDATE',
  description: 'Display copy layer for duel hand/card templates. This file does not define combat effects.',
  copy: [],
});

/** The texts of the feedback panel. */
export const BUILT_IN_BETA_COPY = deepFreeze({
  version: '0.1.0',
  status: 'CANDIDATE',
  title: '战斗反馈',
  summary: '记录并导出本场手札体验，便于复查出牌、咒力消耗与结算问题；不会改变战斗结果。',
  buttons: { export: '导出本场反馈', copy: '复制反馈 JSON' },
  notePlaceholder: '可选：记录本场试玩反馈。',
  publicHints: ['反馈包只用于复现与体验反馈，不参与战斗结算。', '导出的记录只用于复查，不会改变当前战斗。'],
});

/**
 * It has no templates, so a search for a mechanic id in it finds nothing.
 */
export const BUILT_IN_MECHANIC_RULES = deepFreeze({
  schema: 'vesk-battle-runtime-mechanic-templates',
  version: '0.1.0-candidate',
  status: 'CANDIDATE',
  mechanics: [],
});
