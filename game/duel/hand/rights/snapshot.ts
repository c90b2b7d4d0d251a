// A card as the character card rules see it: what its action, its template and its rule say of who may hold it.

import { recordFor } from '../../../base/json.ts';
import { isSameList, unite } from '../../../base/lists.ts';
import { oncePerRecord } from '../../../base/remember.ts';
import { findRawTemplate, getDuelCardTemplateForAction } from '../../cards/templates.ts';
import {
  ACTION_NEEDS,
  type CharacterCardRules,
  OWNER_LISTS,
  readCharacterCardRules,
} from '../../fighters/character-rules.ts';
import { getActionId, getDuelActionEntry } from '../../hand-card.ts';
import type { DuelAction, HandCard } from '../../types.ts';
import { REMEMBERED_CARDS } from '../../vocabulary.ts';
import { getExclusiveArchetypesFromHandTags } from './binding-tags.ts';

export interface CardRuleSnapshot
  extends Readonly<Record<(typeof OWNER_LISTS)[number], readonly string[]>>,
    Readonly<Record<(typeof ACTION_NEEDS)[number], boolean>> {
  readonly actionId: string;
  readonly cardId: string;
  readonly label: string;
  readonly cardType: string;
  readonly tags: readonly string[];
  readonly specialHandTags: readonly string[];
  /** Only those of its family may hold it. */
  readonly specialHandCandidate: boolean;
  readonly sourceTechniqueFamily: string;
  /** Those to which its tags bind it. */
  readonly boundArchetypes: readonly string[];
}

const SPECIAL_WORDS =
  /特殊手札|特色手札|special|feature-hand|fixed-injection|blimmerath-tuning-fixed|karvelt-ten-shadows-fixed/i;
/** Its tag only says what it guards against. */
const SLASH_GUARD_ID = 'karvelt_counter_cursed_energy_guard';

/**
 * Every copy of a card gets the same snapshot, turn after turn, so that whatever follows from one can be
 * remembered under it.
 */
export function getCandidateCardRuleSnapshot(card: HandCard): CardRuleSnapshot {
  const rules = readCharacterCardRules();
  const memory = getMemoryOf(rules);
  const id = getActionId(card);
  const marks = marksOf(card);
  const known = memory.get(id) ?? [];
  const same = known.find((entry) => isSameList(entry.marks, marks));
  if (same) return same.snapshot;

  const snapshot = readSnapshot(card, rules);
  if (memory.size >= REMEMBERED_CARDS) memory.clear();
  memory.set(id, [{ marks, snapshot }, ...known].slice(0, SNAPSHOTS_PER_ID));
  return snapshot;
}

function readSnapshot(card: HandCard, { sourceActionRules }: CharacterCardRules): CardRuleSnapshot {
  const action = getDuelActionEntry(card);
  const actionId = getActionId(card);
  const written = findRawTemplate(card);
  const template = getDuelCardTemplateForAction(card);
  const rule = sourceActionRules.get(actionId) ?? sourceActionRules.get(action.id);
  const cardId = card.cardId || template.cardId;

  // A face that is made up for a domain's move calls every plea "审判", which would bar the accused from pleading.
  const faceTags = written || !action.domainSpecific ? template.tags : [];
  const tags = unite(action.tags, faceTags, rule?.tags, action.characterHints);
  const specialHandTags = unite(action.specialHandTags, action.特殊手札, rule?.specialHandTags);
  const lists = recordFor(OWNER_LISTS, (name) => unite(action[name], rule?.[name]));
  const sourceTechniqueFamily = action.sourceTechniqueFamily || rule?.sourceTechniqueFamily || '';
  // Only what somebody wrote makes a card special: a made-up face calls every critical card so.
  const kinds = [card, action].flatMap(({ handSource, rarity, cardType }) => [handSource, rarity, cardType]);
  const identity = [...kinds, written?.rarity, written?.cardType, ...tags].join(' ');
  const isUnbound =
    isGivenByDomain(action) || actionId === SLASH_GUARD_ID || cardId === `card_${SLASH_GUARD_ID}`;
  const bindingTags = [...tags, ...specialHandTags, ...lists.exclusiveToArchetypes, sourceTechniqueFamily];

  return {
    actionId,
    cardId,
    label: card.label || template.name,
    cardType: card.cardType || template.cardType,
    tags,
    ...lists,
    specialHandTags,
    specialHandCandidate: specialHandTags.length > 0 || SPECIAL_WORDS.test(identity),
    ...recordFor(ACTION_NEEDS, (name) => Boolean(action[name] || rule?.[name])),
    sourceTechniqueFamily,
    boundArchetypes: isUnbound ? [] : getExclusiveArchetypesFromHandTags(bindingTags),
  };
}

/** Whoever has opened a court holds its cards and its sword, whatever his archetype. */
function isGivenByDomain(action: DuelAction): boolean {
  return Boolean(action.domainSpecific || action.executionSword);
}

// Remembering

/** A card is drawn, kept or injected, and each is another hand source. */
const SNAPSHOTS_PER_ID = 8;
const getMemoryOf = oncePerRecord(
  (_rules: CharacterCardRules) => new Map<string, { marks: unknown[]; snapshot: CardRuleSnapshot }[]>(),
);

/** Everything of a card that its snapshot is read from. */
function marksOf(card: HandCard): unknown[] {
  const action = getDuelActionEntry(card);
  return [
    card.handSource,
    card.cardId,
    card.label,
    card.cardType,
    card.rarity,
    findRawTemplate(card),
    action.id,
    action.handSource,
    action.type,
    action.cardType,
    action.rarity,
    action.risk,
    action.domainSpecific,
    action.executionSword,
    action.sourceTechniqueFamily,
    action.tags,
    action.characterHints,
    action.specialHandTags,
    action.特殊手札,
    ...OWNER_LISTS.map((name) => action[name]),
    ...ACTION_NEEDS.map((name) => action[name]),
  ];
}
