// What the words on a card say about it. Its numbers are no facts: they are read where they are needed.

import { linear } from '../../base/patterns.ts';
import { createTextMemo, oncePerRecord } from '../../base/remember.ts';
import { getDuelActionEntry } from '../hand-card.ts';
import type { DuelAction, HandCard } from '../types.ts';
import { REMEMBERED_CARDS } from '../vocabulary.ts';
import { gatherTexts } from './reading.ts';
import { readScalingProfile } from './scaling-profile.ts';
import { getDuelCardTemplateIndex } from './template-index.ts';
import { getDuelCardTemplateForAction } from './templates.ts';

export interface CardFacts {
  scalingProfile: string;
  risk: string;
  isTenShadows: boolean;
  isSummonedUnit: boolean;
  /** Costs no cursed energy, whoever plays it. */
  isFreeOfCe: boolean;
}

export function getDuelCardScalingProfile(card: HandCard): string {
  return factsOf(card).scalingProfile;
}

/** A template lends its words to the cards of its action, so other templates mean other facts. */
const getMemoOf = oncePerRecord((_templates: object) => createTextMemo<CardFacts>(REMEMBERED_CARDS));

export function factsOf(card: HandCard): CardFacts {
  const recall = getMemoOf(getDuelCardTemplateIndex());
  const action = getDuelActionEntry(card);
  const handCard = card !== action ? gatherTexts(card, ID_FIELDS) : '';
  return recall(gatherTexts(action, WORD_FIELDS) + handCard, () => readFacts(card, action));
}

const ID_FIELDS = ['id', 'actionId', 'cardId'] as const;
const IDENTITY_FIELDS = [
  'id',
  'cardId',
  'label',
  'name',
  'cardType',
  'scalingProfile',
  'specialHandTags',
  'tags',
] as const;
/** Everything from which facts are read, here and in the making of a template. */
const WORD_FIELDS = [
  ...IDENTITY_FIELDS,
  'actionId',
  'type',
  'costType',
  'risk',
  'domainSpecific',
  'requiresZeroCe',
  'requiresCursedTool',
] as const;

const tenShadowsWords = /ten_shadows|十影|zud|十種影|式神/;
const shikigamiUnitProfile = linear(/blimmerath_(?:tuned|unattuned).*unit/);
const zeroCeWords = /zero_ce|零咒力/;

function readFacts(card: HandCard, action: DuelAction): CardFacts {
  const template = getDuelCardTemplateForAction(card);
  const tags = (gatherTexts(action, ['tags']) + gatherTexts(template, ['tags'])).toLowerCase();
  const identity =
    gatherTexts(action, IDENTITY_FIELDS) + gatherTexts(template, ['cardId', 'name', 'cardType']);
  const pricing = gatherTexts(action, ['costType', 'scalingProfile']);
  return {
    scalingProfile: readScalingProfile(action, template, tags),
    risk: action.risk || template.risk,
    isTenShadows: tenShadowsWords.test(identity.toLowerCase() + tags),
    isSummonedUnit:
      (action.id || action.cardId || template.actionId || template.cardId).startsWith('unit_') ||
      shikigamiUnitProfile.test(action.scalingProfile?.toLowerCase() ?? ''),
    isFreeOfCe: action.requiresZeroCe === true || zeroCeWords.test(pricing.toLowerCase() + tags),
  };
}
