// Every action has a complete card face: the one in the document, or one made from what the action says.

import type { JsonRecord } from '../../base/json.ts';
import { ownEntry } from '../../base/json.ts';
import { toNumber } from '../../base/numbers.ts';
import { includesAny } from '../../base/text.ts';
import { authoredText } from '../authored.ts';
import { getActionId, getDuelActionEntry } from '../hand-card.ts';
import type { DuelAction, HandCard } from '../types.ts';
import { distinctTexts, textsOf } from './reading.ts';
import { getDuelCardTemplateByActionId } from './template-index.ts';
import type { DuelCardTemplate } from './types.ts';
import type { CardRarity, CardType } from './vocabulary.ts';

type Stored = Readonly<JsonRecord>;

export function getDuelCardTemplateForAction(card: HandCard): DuelCardTemplate {
  return normalizeDuelCardTemplate(findRawTemplate(card), getDuelActionEntry(card));
}

/** The document's own record, with all its fields. */
export function findRawTemplate(card: HandCard): Stored | undefined {
  // The index behind both lookups lists playable templates only, so a card whose template is
  // marked as a future one comes out undefined here, and its face is then inferred wholly from the
  // action.
  return (
    getDuelCardTemplateByActionId(getTemplateKey(card)) ??
    getDuelCardTemplateByActionId(getDuelActionEntry(card).id)
  );
}

/**
 * The first key that is not empty wins. Whichever it is, it gets matched against the templates'
 * action ids, even when it was read from a card id.
 */
export function getTemplateKey(card: HandCard): string {
  return getActionId(card) || card.cardId || card.action?.cardId || '';
}

/** The thirteen fields of a face and no others; what the template leaves out, the action fills in. */
export function normalizeDuelCardTemplate(
  template: Stored | undefined,
  played: DuelAction,
): DuelCardTemplate {
  const raw = template ?? {};
  // Settled first because the card id and the name fall back on it: residue_reading without a
  // template or a label becomes card_residue_reading, named residue_reading.
  const actionId = authoredText(raw.actionId || played.id || '');
  // Must be known before tags and rarity, since both are inferred from it. A type given by the
  // template steers them too, whatever the action's id suggests.
  const cardType = authoredText(raw.cardType || '') || inferCardType(played);
  const tags = textsOf(raw.tags);
  // With || a zero counts as left out, so an apCost of 0 passes on to the action's cost and at
  // last to 1. The weight uses ??, so a 0 written in the template does not give way to the
  // action's weight.
  return {
    cardId: authoredText(raw.cardId || `card_${actionId}`),
    actionId,
    name: authoredText(raw.name || played.label || actionId || '未命名卡牌'),
    cardType,
    apCost: toNumber(raw.apCost || played.apCost, 1) || 1,
    ceCostMode: authoredText(raw.ceCostMode || 'from_action'),
    tags: tags.length > 0 ? tags : inferTags(played, cardType),
    rarity: authoredText(raw.rarity || '') || inferRarity(played, cardType),
    weight: toNumber(raw.weight ?? played.weight, 1),
    contexts: Array.isArray(raw.contexts) ? textsOf(raw.contexts) : ['normal'],
    effectSummary: authoredText(
      raw.effectSummary || played.description || played.summary || '沿用既有手法效果。',
    ),
    risk: authoredText(raw.risk || played.risk || 'medium'),
    status: authoredText(raw.status || 'CANDIDATE'),
  };
}

/** Moves inside a rule domain; one that is in neither list is special. */
const domainMoves: Readonly<Record<string, CardType>> = {
  defend: 'rule_defense',
  remain_silent: 'rule_defense',
  deny_charge: 'rule_defense',
  challenge_evidence: 'rule_defense',
  delay_trial: 'rule_defense',
  present_evidence: 'rule_trial',
  press_charge: 'rule_trial',
  advance_trial: 'rule_trial',
  rule_pressure: 'rule_trial',
  request_verdict: 'rule_trial',
  advance_jackpot: 'jackpot',
  raise_probability: 'jackpot',
  risk_spin: 'jackpot',
  stabilize_cycle: 'jackpot',
  claim_jackpot: 'jackpot',
};

/**
 * Whole ids, tried before the word search. Without its entry here, domain_expand would match the
 * word domain and be typed domain_response.
 */
const knownActions: Readonly<Record<string, CardType>> = {
  domain_expand: 'domain',
  domain_compress: 'domain_maintenance',
  domain_force_sustain: 'domain_maintenance',
  domain_release: 'domain_maintenance',
  defensive_frame: 'defense',
  ce_compression: 'resource',
  residue_reading: 'support',
};

/** Words in the ids of all other actions; the first row that fits decides. */
const idWords: readonly (readonly [CardType, readonly string[]])[] = [
  ['domain_response', ['domain', 'basket', 'blossom', 'bypass']],
  ['technique', ['technique', 'forced']],
];

/**
 * Activity tactics are told first, by either type field. An action bound to a domain then ends in
 * its own table or as special and never reaches the word search; any other id that fits nowhere is
 * basic.
 */
export function inferCardType(action: DuelAction): CardType {
  const { id } = action;
  if (action.type === 'activity_tactic' || action.cardType === 'activity_tactic') return 'activity_tactic';
  if (action.domainSpecific) return ownEntry(domainMoves, id) ?? 'special';
  return ownEntry(knownActions, id) ?? idWords.find(([, words]) => includesAny(id, words))?.[0] ?? 'basic';
}

const rarityOfType: Readonly<Record<string, CardRarity>> = {
  domain: 'domain',
  domain_maintenance: 'domain',
  domain_response: 'domain',
  rule_trial: 'rule',
  rule_defense: 'rule',
  jackpot: 'rule',
};
const rarityOfRisk: Readonly<Record<string, CardRarity>> = {
  critical: 'special',
  high: 'rare',
  medium: 'uncommon',
};

/**
 * The type outranks the risk: a domain card of critical risk stays domain, while a technique of
 * high risk is rare. A low or absent risk gives common.
 */
function inferRarity(action: DuelAction, cardType: string): CardRarity {
  return rarityOfType[cardType] ?? rarityOfRisk[action.risk ?? ''] ?? 'common';
}

/** By a part of the card type, in the order in which they are shown. */
const tagOfType: readonly (readonly [RegExp, string])[] = [
  [/domain/, '领域'],
  [/rule/, '审判'],
  [/^jackpot$/, '赞德洛'],
  [/^resource$/, '咒力'],
  [/^defense$/, '防御'],
  [/^technique$/, '术式'],
];

/**
 * The anchored patterns keep rule_defense from also being tagged as plain defense: with high risk
 * it gives 审判 and high. An activity tactic puts the action's own tags first.
 */
function inferTags(action: DuelAction, cardType: string): string[] {
  return distinctTexts([
    ...(cardType === 'activity_tactic' ? (action.tags ?? []) : []),
    ...tagOfType.filter(([type]) => type.test(cardType)).map(([, tag]) => tag),
    action.risk ?? '',
  ]);
}
