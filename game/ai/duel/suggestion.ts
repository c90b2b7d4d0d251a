// A checked draft as the values of the character form.
import { splitDomainEffects } from '../../authoring/character/domain-effects.ts';
import type { CustomDomainRecord } from '../../authoring/character/types.ts';
import type { DesignedDraft, DuelAiSuggestion } from '../../authoring/drafts/candidate.ts';
import { rankFromAiValue } from '../../authoring/drafts/repair/values.ts';
import { getValidDuelStage } from '../../authoring/pool-card/form.ts';
import { type JsonRecord, recordOf } from '../../base/json.ts';
import { mergeDuelLocalList, nameOfDomain, normalizeCustomDuelText } from '../../character/custom-texts.ts';
import type { DomainScript } from '../../duel/types.ts';
import { DUEL_GRADE_OPTIONS } from '../../duel/vocabulary.ts';
import { cutNames } from './draft-form.ts';
import { normalizeDuelGeneratedTerms } from './generated-terms.ts';
import { normalizeDuelAiSpecialHands } from './special-hands.ts';

/** Two things are read from the model's own answer, since a draft has no place for them: terms and technique power. */
export function normalizeDuelAiSuggestion(draft: DesignedDraft, answer: JsonRecord): DuelAiSuggestion {
  const { character } = draft;
  // The domain may be absent, hence the optional chaining on its name and the guard before its
  // script is made.
  const { displayName, identity, techniques, domain, resources } = character;
  // An unknown grade becomes grade2, and an empty list of techniques leaves the name blank. The
  // stats are copied, so a change to a stat in the form leaves canonicalV3 as it was. canonicalV3
  // and aiDraft.character are one shared object, so a change made through either shows in both.
  return {
    ...cutNames({
      name: normalizeCustomDuelText(displayName),
      technique: joinNames(techniques),
      domain: normalizeCustomDuelText(domain?.name),
    }),
    visibleGrade: DUEL_GRADE_OPTIONS.find(({ value }) => value === identity.grade)?.value ?? 'grade2',
    stage: getValidDuelStage(identity.stage),
    techniquePower: rankFromAiValue(recordOf(answer.suggestion).techniquePower, techniques[0]?.power),
    tools: mergeDuelLocalList(character.loadout),
    traits: mergeDuelLocalList(character.traits),
    externalResource: joinNames(resources),
    notes: normalizeCustomDuelText(character.notes),
    generatedTerms: normalizeDuelGeneratedTerms(answer.generatedTerms),
    domainScript: domain && normalizeDuelAiDomainScript(domain),
    specialHands: normalizeDuelAiSpecialHands(character.cards, displayName),
    stats: { ...character.stats },
    canonicalV3: character,
    aiDraft: draft,
  };
}

const LOOKS_LIKE_CODE = /\b(function|eval|=>|<script)\b/i;

/** A designed domain names no script of its own, so it opens with the plainest one that holds its effects. */
function normalizeDuelAiDomainScript(domain: CustomDomainRecord): DomainScript | null {
  if (LOOKS_LIKE_CODE.test(JSON.stringify(domain))) return null;
  // The name and effects come from the designed domain; language, script type, activation and the
  // three guards that block it are the same for each one made here.
  return {
    id: domain.id,
    domainName: nameOfDomain(domain.name),
    language: 'json-rule-v1',
    scriptType: 'placeholder_damage',
    activation: 'onDomainResolved',
    blockedBy: ['domain_clash', 'simple_domain_guard', 'hollow_wicker_basket_guard'],
    effects: splitDomainEffects(domain.effects).effects,
    source: 'ai',
  };
}

/**
 * The id stands in for a blank name, so no entry vanishes: { id: 't1', name: '火' } and { id: 't2',
 * name: '' } give 火、t2. An empty list gives an empty text.
 */
function joinNames(entries: readonly { id: string; name: string }[]): string {
  return normalizeCustomDuelText(entries.map(({ id, name }) => name || id).join('、'));
}
