// The special terms that a model may propose beside a character, and how they join the player's own.
import {
  inferDuelSpecialTermTags,
  normalizeDuelCalculationTemplate,
} from '../../authoring/pool-card/special-terms.ts';
import { firstLine, firstText } from '../../authoring/pool-card/written.ts';
import { type JsonRecord, keysOf, ownEntry, readKey, recordOf, recordsOf } from '../../base/json.ts';
import { distinct } from '../../base/lists.ts';
import { normalizeCustomDuelLongText, parseOptionalDuelNumber } from '../../character/custom-texts.ts';
import type { DuelSpecialTermForAi } from '../../duel/types.ts';
import { DUEL_SPECIAL_TERM_MAX_ROUNDS } from '../../duel/vocabulary.ts';
import { state } from '../../state/state.ts';

/** Each category, with the parameters that its terms may carry. */
const CATEGORIES = {
  survival: ['rounds'],
  growth: [],
  curseAgeGrowth: ['ageYears'],
  domainSpecialty: [],
  techniqueDisruption: [],
  bodyBoost: [],
  resourceStock: ['stock'],
  burstWindow: ['rounds'],
  recovery: [],
  specialWeakness: [],
} as const;

/**
 * Shorter names for four of the categories, tried only when the written word is not itself a
 * category.
 */
const CATEGORY_ALIASES: Readonly<Record<string, keyof typeof CATEGORIES>> = {
  domain: 'domainSpecialty',
  disruption: 'techniqueDisruption',
  weakness: 'specialWeakness',
  burst: 'burstWindow',
};

const MOST_TERMS = 6;
const USUAL_SURVIVAL_ROUNDS = 3;

export function getDuelGeneratedTermTemplatesForAi() {
  // The template is asked for with empty text, so it depends on the category alone. The parameter
  // lists are copied, which keeps the shared table out of the caller's hands.
  return keysOf(CATEGORIES).map((category) => ({
    category,
    calculationTemplate: normalizeDuelCalculationTemplate('', category),
    params: [...CATEGORIES[category]],
  }));
}

export function normalizeDuelGeneratedTerms(written: unknown): DuelSpecialTermForAi[] {
  const terms = new Map<string, DuelSpecialTermForAi>();
  // The first term of a name wins, and one without name or definition is dropped. Names are
  // compared after being cut to 30 characters. The limit comes last, so eight terms with two
  // repeats still yield six.
  for (const term of recordsOf(written).map(readTerm))
    if (term.name && term.definition && !terms.has(term.name)) terms.set(term.name, term);
  return [...terms.values()].slice(0, MOST_TERMS);
}

/** A term whose name the player already has is brought up to date, and stays theirs. */
export function mergeGeneratedTerms(terms: readonly DuelSpecialTermForAi[], now: number): void {
  for (const term of terms) {
    const known = state.duelSpecialTerms.find(({ name }) => name === term.name);
    if (!known) {
      // `now` is the same for the whole batch; the counter keeps the ids apart. With `now` at
      // 1000000 and the counter at 4, the id ends in `lfls_5`.
      const id = `duel_ai_term_${now.toString(36)}_${++state.duelSpecialTermSeq}`;
      state.duelSpecialTerms.push({ ...term, id });
      continue;
    }
    // Changes the player's term in place. The definition is replaced, rounds only if the new term
    // has some, tags are joined, and an existing source is kept. Category, parameters and template
    // stay as they were.
    known.definition = term.definition;
    if (term.rounds) known.rounds = term.rounds;
    known.tags = distinct([...(known.tags ?? []), ...term.tags]);
    known.source ??= 'ai';
  }
}

export function formatDuelGeneratedTermLine({ name, category, rounds }: DuelSpecialTermForAi): string {
  return [name, category, rounds && `${rounds}回合`].filter(Boolean).join('/');
}

function readTerm(term: JsonRecord): DuelSpecialTermForAi {
  const name = firstLine(term.name, term.title).slice(0, 30);
  const kind = firstLine(term.category, term.type);
  // For example 'burst' becomes burstWindow through the alias, and an unknown or empty word
  // becomes growth.
  const category = readKey(CATEGORIES, kind) ?? ownEntry(CATEGORY_ALIASES, kind) ?? 'growth';
  const template = normalizeDuelCalculationTemplate(term.calculationTemplate || term.template, category);
  const definition = normalizeCustomDuelLongText(firstText(term.definition, term.description), 360);
  const params = readParams(term);
  const tags = inferDuelSpecialTermTags(name, `${category} ${template} ${definition}`);
  // Written rounds come first. Without them a term tagged survivalRounds gets 3, and others get
  // none. The default goes into `rounds` only; `params` keeps what was written.
  const rounds = params.rounds ?? (tags.includes('survivalRounds') ? USUAL_SURVIVAL_ROUNDS : undefined);
  return {
    name,
    category,
    definition,
    ...(rounds && { rounds }),
    params,
    calculationTemplate: template,
    source: 'ai',
    tags,
  };
}

function readParams(term: JsonRecord) {
  const params = recordOf(term.params);
  // The nested value goes before the one on the term itself. Only null or undefined passes the
  // search on, so an empty string in `params.rounds` still hides `term.rounds`.
  const rounds = countUpTo(DUEL_SPECIAL_TERM_MAX_ROUNDS, params.rounds ?? term.rounds ?? term.roundCount);
  const ageYears = countUpTo(10_000, params.ageYears ?? term.ageYears);
  const stock = countUpTo(9999, params.stock ?? params.count ?? term.stock);
  return { ...(rounds && { rounds }), ...(ageYears && { ageYears }), ...(stock && { stock }) };
}

function countUpTo(most: number, written: unknown): number | undefined {
  const count = parseOptionalDuelNumber(written, 1, most);
  // Undefined passes through, and the caller then omits the key. Both bounds are whole numbers, so
  // rounding a value between them cannot leave the range: 2.5 becomes 3.
  return count && Math.round(count);
}
