// Models answer in the right spirit and the wrong shape. The repair makes a draft of any reply: it renames,
// converts and fills in, but invents no mechanics and hides nothing that the check should see.
import { isRecord, type JsonRecord, recordFor, recordOf } from '../../../base/json.ts';
import { AI_DRAFT_SCHEMA, STAT_KEYS } from '../../character/types.ts';
import { text, uniqueStrings } from '../../character/values.ts';
import { copyDraftRecord } from '../copy.ts';
import { MAX_DRAFT_CARDS, MAX_DRAFT_WARNINGS } from '../limits.ts';
import type {
  AiDraftEnvelope,
  AiDraftRepairEntry,
  AiDraftRepairReport,
  AiDraftSuggestion,
} from '../types.ts';
import { repairAiCard } from './card.ts';
import { listOrSingle } from './effect.ts';
import { noteRepair, reportRepairs } from './report.ts';
import { mergeAiListValues, normalizeAiGrade, rankFromAiValue, readAiList, readAiText } from './values.ts';

export interface RepairOptions {
  /** For a character that has none. */
  defaultName?: string;
}

/** The names that the workbench's form has for the same things, in the order in which they are reported. */
const FORM_ALIASES = [
  'name',
  'grade',
  'stats',
  'technique',
  'techniqueName',
  'techniqueText',
  'tools',
  'traits',
  'mechanismTags',
  'toolTags',
  'selectedMechanisms',
  'selectedToolTags',
  'externalResource',
  'librarySelection',
  'selectedLibrary',
];

/** Each list gathers these fields, and then its shelf of the form's library. */
const LIST_SOURCES = {
  techniques: { fields: ['techniques', 'technique', 'techniqueName', 'techniqueText'], shelf: 'techniques' },
  loadout: { fields: ['loadout', 'tools', 'toolTags', 'selectedToolTags'], shelf: 'tools' },
  innateTraits: {
    fields: ['innateTraits', 'traits', 'mechanismTags', 'selectedMechanisms'],
    shelf: 'advanced',
  },
  resources: { fields: ['resources', 'externalResource'], shelf: 'resources' },
} as const;

export function repairAiDraftEnvelope(
  input: unknown,
  options?: RepairOptions,
): { envelope: AiDraftEnvelope; report: AiDraftRepairReport } {
  const reply = copyDraftRecord(input);
  // Of a reply that does not call itself a draft, only the character is kept.
  const given: JsonRecord =
    reply.schema === AI_DRAFT_SCHEMA ? reply : { suggestion: reply.suggestion || reply };
  // One list is handed down through all the helpers, so its order is the order in which they run.
  // It has to be filled before the notice below counts it.
  const repairs: AiDraftRepairEntry[] = [];
  const suggestion = repairSuggestion(recordOf(given.suggestion), options?.defaultName, repairs);
  const notices =
    repairs.length > 0 ? [`接收器完成 ${repairs.length} 项可追踪格式修复，请在编辑器中复核。`] : [];
  // The model's own warnings are put first, and the notice follows them.
  const warnings = uniqueStrings(
    [...uniqueStrings(given.warnings, MAX_DRAFT_WARNINGS), ...notices],
    MAX_DRAFT_WARNINGS,
  );
  // The repaired suggestion and warnings come after the spread so that they replace the raw ones.
  // Other fields of a reply with the right schema pass through; of any other reply, just the
  // suggestion is there to spread.
  return {
    envelope: { schema: AI_DRAFT_SCHEMA, ...given, suggestion, warnings },
    report: reportRepairs(repairs),
  };
}

function repairSuggestion(
  given: Readonly<JsonRecord>,
  defaultName: string | undefined,
  repairs: AiDraftRepairEntry[],
): AiDraftSuggestion {
  // Both end up in the list of cards further down, so they must not stay among the kept fields.
  // Unknown fields do stay, for the check to see.
  const { specialHands, card, ...kept }: JsonRecord = given;
  // An alias that the reply lacks compares undefined with undefined and leaves no entry. The names
  // are deleted from the kept copy alone, because the lines below still read given.name,
  // given.grade and the lists.
  for (const alias of FORM_ALIASES) {
    noteRepair(repairs, `suggestion.${alias}`, 'legacy-ui-alias', given[alias], undefined);
    delete kept[alias];
  }
  // The two records are not merged: if baseStats is a record, stats is ignored, and a stat missing
  // from it becomes rank B.
  const stats = isRecord(given.baseStats) ? given.baseStats : recordOf(given.stats);
  // The spread comes first, so each repaired field overrides its raw form. An empty displayName
  // gives way to name, then to the caller's default. Cards are cut to the limit before they are
  // repaired, so those beyond it add nothing to the report.
  return {
    ...kept,
    displayName: text(given.displayName || given.name || defaultName || '未命名 AI 角色', 80),
    visibleGrade: normalizeAiGrade(given.visibleGrade || given.grade),
    stage: text(given.stage || 'custom', 60),
    techniquePower: rankFromAiValue(given.techniquePower),
    baseStats: recordFor(STAT_KEYS, (key) => rankFromAiValue(stats[key])),
    techniques: gatherList(given, 'techniques'),
    loadout: gatherList(given, 'loadout'),
    innateTraits: gatherList(given, 'innateTraits'),
    resources: gatherList(given, 'resources'),
    summons: readAiList(given.summons),
    domain: repairDomain(given.domain),
    cards: listOrSingle(findCardList(given.cards, specialHands, repairs), card)
      .slice(0, MAX_DRAFT_CARDS)
      .map((raw, index) => repairAiCard(raw, index, repairs)),
    notes: readAiText(given.notes, 1200),
  };
}

/**
 * The fields are read in the order of the table and the two library shelves last, which decides
 * where an entry stands. Techniques ['甲'] with a technique of "甲、乙" give ['甲', '乙'], since a
 * repeated entry keeps its first place.
 */
function gatherList(given: Readonly<JsonRecord>, list: keyof typeof LIST_SOURCES): unknown[] {
  const { fields, shelf } = LIST_SOURCES[list];
  return mergeAiListValues([
    ...fields.map((field) => given[field]),
    recordOf(given.librarySelection)[shelf],
    recordOf(given.selectedLibrary)[shelf],
  ]);
}

function repairDomain(domain: unknown): unknown {
  // A missing domain becomes null, while a record, or any other value that is no text, is passed
  // on unchanged.
  if (typeof domain !== 'string') return domain ?? null;
  // The pattern has to match the whole trimmed text, in either case: " None " means no domain, but
  // a name that merely begins with 无 is kept as a name.
  return /^(?:无|none|null|否)$/i.test(domain.trim()) ? null : { name: text(domain, 100) };
}

function findCardList(cards: unknown, specialHands: unknown, repairs: AiDraftRepairEntry[]): unknown {
  // A proper list of cards wins. If neither is a list, cards goes back as it came, and the caller
  // falls back on the single card.
  if (Array.isArray(cards) || !Array.isArray(specialHands)) return cards;
  // The entry tells where the cards went and how many there were, instead of listing them a second
  // time.
  const after = { migratedTo: 'suggestion.cards', count: specialHands.length };
  noteRepair(repairs, 'suggestion.specialHands', 'legacy-special-hands', specialHands, after);
  return specialHands;
}
