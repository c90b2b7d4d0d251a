// A character read from the keywords of a description. It has no cards: only a model writes those.
import { type CharacterStats, STAT_KEYS } from '../../authoring/character/types.ts';
import { getValidDuelStage } from '../../authoring/pool-card/form.ts';
import { memberOf } from '../../base/lists.ts';
import {
  mergeDuelLocalList,
  normalizeCustomDuelLongText,
  normalizeCustomDuelText,
} from '../../character/custom-texts.ts';
import { DUEL_DEFAULT_CUSTOM_STATS, DUEL_RANKS } from '../../character/ranks.ts';
import { DUEL_GRADE_OPTIONS } from '../../duel/vocabulary.ts';
import { firstWords } from '../replies/reply-text.ts';
import {
  DOMAIN_WORDS,
  GRADE_WORDS,
  POWER_WORDS,
  RESOURCE_WORDS,
  STAGE_WORDS,
  STAT_WORDS,
  TECHNIQUE_WORDS,
  TOOL_WORDS,
  TRAIT_WORDS,
  type WordTable,
} from './character-words.ts';
import type { CustomDuelDraft } from './draft-form.ts';
import { describeLineFailures, LOCAL_ASSIST } from './local-assist.ts';

/**
 * The description is free text; the draft holds what the form already says. Both are searched for
 * keywords.
 */
interface DescribedCharacter {
  description: string;
  /** The form, or its seed for a prompt, which has few of these fields and a record for a domain. */
  draft: Partial<Omit<CustomDuelDraft, 'domain'>> & { domain?: unknown };
  /**
   * Terms the player has defined; one whose name occurs literally in the text is added to the
   * innate traits.
   */
  customSpecialTerms: readonly { name: string }[];
}

/** Nothing when there is nothing to read. */
export function buildLocalDuelCharacterAssist(
  { description, draft, customSpecialTerms }: DescribedCharacter,
  failures: readonly string[] = [],
) {
  const { name, visibleGrade, techniquePower, technique, domain, externalResource, notes } = draft;
  const { tools = [], traits = [] } = draft;
  // The form's values join the searched text, so a keyword typed into a form field counts like one
  // in the description. The domain passes through firstWords because it may be a record here.
  const written = [name, visibleGrade, techniquePower, technique, firstWords(domain), ...tools, ...traits];
  // Array.join writes an undefined field as an empty string, so absent fields add blanks and not
  // the word "undefined".
  const text = normalizeCustomDuelLongText([description, ...written, externalResource, notes].join(' '));
  // The caller must handle null: a blank description with a blank form gives no suggestion at all,
  // not a default character.
  if (text === '') return null;

  // Binds the search to this one text. Where [0] is taken below, the earliest matching row of the
  // table wins, not the word that stands first in the text, so the order of the rows is a ranking.
  const all = <Found>(table: WordTable<Found>) => findAll(table, text);
  const namedTools = all(TOOL_WORDS);
  // The generic tool is added when the text speaks of 咒具 but no row of TOOL_WORDS matched; a
  // recognised tool makes it needless.
  const foundTools = namedTools.length === 0 && text.includes('咒具') ? ['自定义咒具'] : namedTools;
  const namedTerms = customSpecialTerms.map((term) => term.name).filter((term) => text.includes(term));
  const remarks = [notes, LOCAL_NOTE, ...describeLineFailures(failures)];
  // Precedence differs by field. For name, stage, technique, domain and resource the form's own
  // value wins and keywords fill a gap. For grade and technique power a keyword wins, then a valid
  // form value, then grade2 or B. Tools and traits are merged from both sources.
  const suggestion = {
    name: normalizeCustomDuelText(name) || inferLocalDuelName(normalizeCustomDuelText(description)),
    visibleGrade:
      all(GRADE_WORDS)[0] ??
      DUEL_GRADE_OPTIONS.find(({ value }) => value === visibleGrade)?.value ??
      'grade2',
    stage: getValidDuelStage(draft.stage || all(STAGE_WORDS)[0]),
    techniquePower: all(POWER_WORDS)[0] ?? memberOf(DUEL_RANKS, techniquePower) ?? 'B',
    technique: technique || (all(TECHNIQUE_WORDS)[0] ?? ''),
    domainProfile: domain || (all(DOMAIN_WORDS)[0] ?? ''),
    loadout: mergeDuelLocalList(tools, foundTools),
    innateTraits: mergeDuelLocalList(traits, [...all(TRAIT_WORDS), ...namedTerms]),
    externalResource: externalResource || (all(RESOURCE_WORDS)[0] ?? ''),
    notes: normalizeCustomDuelText(remarks.join(' ')),
    generatedTerms: inferLocalDuelGeneratedTerms(text),
    specialHands: [],
    baseStats: inferLocalDuelBaseStats(text, draft.stats),
  };
  return { ...LOCAL_ASSIST, suggestion, analysis: LOCAL_ANALYSIS };
}

const LOCAL_NOTE = '本地规则解析：远程 AI 线路不可用时的保底回填，建议人工复核复杂设定。';
/**
 * Goes out beside the suggestion, while LOCAL_NOTE is written into the character's notes, after
 * any notes the player had.
 */
const LOCAL_ANALYSIS =
  '远程 AI 解析线路不可用，已按本地关键词规则回填。该结果可参与战力计算，但复杂原创设定仍建议人工复核。';
/**
 * Takes 2 to 16 name characters after an introducing word. In 名字：林川，二级术师 the comma is outside the
 * permitted set, so the capture ends at 林川.
 */
const INTRODUCTION = /(?:名字|姓名|角色|名为|叫做)[:：]?\s*([\u4e00-\u9fa5A-Za-z0-9·（）()]{2,16})/;
/**
 * Openings that point to somebody without naming them. The empty string is among them because
 * splitting an empty description yields one.
 */
const NO_NAMES = ['', '他', '她', '它', '这个', '该', '一名', '一个', '某个'];

/**
 * Returns the finds in the order of the table's rows; callers that take the first element rely on
 * this.
 */
function findAll<Found>(table: WordTable<Found>, text: string): Found[] {
  return table.filter(([words]) => words.test(text)).map(([, found]) => found);
}

/**
 * An explicit introduction wins. Failing that, the words before the first comma, full stop,
 * semicolon or space serve as the name if they number at most 12 characters and are no mere
 * pronoun. Thus 林川，擅长近战 gives 林川, while 他，擅长近战 gives 本地解析角色.
 */
function inferLocalDuelName(description: string): string {
  const [opening = ''] = description.split(/[，,。；; ]/);
  const isName = opening.length <= 12 && !NO_NAMES.includes(opening);
  return INTRODUCTION.exec(description)?.[1] ?? (isName ? opening : '本地解析角色');
}

/**
 * Layers the stats: defaults first, then what the form holds, then the matching keyword rows in
 * table order.
 */
function inferLocalDuelBaseStats(text: string, written?: Partial<CharacterStats>): CharacterStats {
  const stats: CharacterStats = { ...DUEL_DEFAULT_CUSTOM_STATS, ...written };
  for (const { set, raise } of findAll(STAT_WORDS, text)) {
    // A set overwrites unconditionally, even a stat from the form or one that an earlier row
    // raised, so the order of the rows matters.
    Object.assign(stats, set);
    for (const stat of STAT_KEYS) {
      const rank = raise[stat];
      // A raise works one way. With the current rank at index 2 of DUEL_RANKS, a raise to index 4
      // is taken and one to index 1 is ignored.
      if (rank && DUEL_RANKS.indexOf(rank) > DUEL_RANKS.indexOf(stats[stat])) stats[stat] = rank;
    }
  }
  return stats;
}

/**
 * Tests three independent patterns, so a text can yield none, one or several terms. A pattern that
 * fails leaves false in the list, which the final filter removes.
 */
function inferLocalDuelGeneratedTerms(text: string) {
  return [
    /耐活|锁血|不会死|不结算死亡/.test(text) && {
      name: '耐活',
      category: 'survival',
      rounds: 3,
      params: { rounds: 3 },
      calculationTemplate: 'survivalWindow',
      definition: '在标注回合数内，即使承受足以结束战斗的攻击，也先表现为狼狈和重创，不直接结算死亡。',
    },
    /僵尸|尸体|尸群/.test(text) && {
      name: '僵尸军团',
      category: 'resourceStock',
      params: {},
      calculationTemplate: 'resourceStock',
      definition:
        '以可消耗尸体或僵尸群承担进攻、干扰和换命消耗，提供资源型扰动，但单体质量仍受角色操控能力限制。',
    },
    /千年|百年|古老咒灵|长期存活|越活越强|(实力|咒力).*增长/.test(text) && {
      name: '长期存活成长',
      category: 'curseAgeGrowth',
      params: inferDuelAgeGrowthParams(text),
      calculationTemplate: 'curseAgeGrowthScaling',
      definition: '长期存活带来咒力沉淀、战斗经验和资源积累；作为稳定成长补正，不直接替代显性等级。',
    },
  ].filter((term) => term !== false);
}

/**
 * Digits win over the word: 千年咒灵，沉睡 300 年 gives 300, and 千年咒灵 alone gives 1000. A text with
 * neither returns an empty object, so no age is made up.
 */
function inferDuelAgeGrowthParams(text: string): { ageYears?: number } {
  // Needs at least two digits before 年, so 3年 is not read as an age.
  const years = /(\d{2,4})\s*年/.exec(text)?.[1];
  if (years) return { ageYears: Number(years) };
  return text.includes('千年') ? { ageYears: 1000 } : {};
}
