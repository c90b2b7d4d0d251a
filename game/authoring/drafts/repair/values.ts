// Numbers, ranks, grades and lists, read the way in which models write them: "30%", "约30点", "一级", "甲、乙".
import { isGiven, isRecord, ownEntry } from '../../../base/json.ts';
import { memberOf } from '../../../base/lists.ts';
import { clamp } from '../../../base/numbers.ts';
import { isVisibleGradeKey, type VisibleGradeKey } from '../../../base/visible-grades.ts';
import { DUEL_RANKS } from '../../../character/ranks.ts';
import { authoredText } from '../../../duel/authored.ts';
import { stableStringify } from '../../character/stable-json.ts';
import type { EffectToolField } from '../../character/tools.ts';
import type { Rank } from '../../character/types.ts';
import { text } from '../../character/values.ts';
import { copyDraft } from '../copy.ts';

/** A field that ends here or below holds a ratio, and "30%" means 0.3 in it. */
const LARGEST_RATIO = 5;
const LIST_LIMIT = 24;

const YES = ['true', '1', 'yes', '是', '启用'];
const NO = ['false', '0', 'no', '否', '禁用'];

/** Where each rank begins on a scale of 0 to 100. */
const RANK_THRESHOLDS: Readonly<Record<Rank, number>> = {
  'E-': 0,
  E: 10,
  D: 20,
  C: 30,
  B: 40,
  A: 55,
  S: 70,
  SS: 82,
  SSS: 90,
  'EX-': 96,
  EX: 100,
};

const GRADE_ALIASES: Readonly<Record<string, VisibleGradeKey>> = {
  四级: 'grade4',
  '4级': 'grade4',
  'grade 4': 'grade4',
  三级: 'grade3',
  '3级': 'grade3',
  'grade 3': 'grade3',
  二级: 'grade2',
  '2级': 'grade2',
  'grade 2': 'grade2',
  准一级: 'semiGrade1',
  一级: 'grade1',
  '1级': 'grade1',
  'grade 1': 'grade1',
  特一级: 'semiSpecialGrade1',
  准特级: 'specialGradeLow',
  特级: 'specialGrade',
  高位特级: 'specialGradeHigh',
};

/** The first number in the value; nothing when it holds none. */
export function parseAiNumericValue(value: unknown, field: { max?: number } = {}): number | undefined {
  if (typeof value === 'number') return Number.isFinite(value) ? value : undefined;
  const written = text(value, 80).replace(/[,，]/g, '');
  const digits = /-?\d+(?:\.\d+)?/.exec(written)?.[0];
  if (digits === undefined) return undefined;
  const isPercent = written === `${digits}%` || written === `${digits} %`;
  const holdsRatio = field.max !== undefined && field.max <= LARGEST_RATIO;
  return isPercent && holdsRatio ? Number(digits) / 100 : Number(digits);
}

/** What cannot be converted stays, and the check will refuse it. */
export function coerceAiEffectFieldValue(value: unknown, field: EffectToolField): unknown {
  switch (field.type) {
    case 'number': {
      const number = parseAiNumericValue(value, field);
      return number === undefined ? value : clamp(number, field.min, field.max);
    }
    case 'checkbox': {
      const word = text(authoredText(value), 20).toLowerCase();
      if (YES.includes(word)) return true;
      return NO.includes(word) ? false : value;
    }
    case 'select': {
      const word = text(value, 80);
      return field.options.some(([option]) => option === word) ? word : value;
    }
    case 'text':
      return readAiText(value, 160);
  }
}

/** Where a text names several things, such as the ids of cards, a model likes to write a list. */
export function readAiText(value: unknown, max: number): string {
  return text(Array.isArray(value) ? value.map(authoredText).join(',') : value, max);
}

export function rankFromAiValue(value: unknown, fallback: Rank = 'B'): Rank {
  const score = parseAiNumericValue(value);
  if (score === undefined) return memberOf(DUEL_RANKS, value) ?? fallback;
  return DUEL_RANKS.findLast((rank) => score >= RANK_THRESHOLDS[rank]) ?? 'E-';
}

export function normalizeAiGrade(value: unknown): VisibleGradeKey {
  const written = text(value, 60);
  if (isVisibleGradeKey(written)) return written;
  return ownEntry(GRADE_ALIASES, written.toLowerCase()) ?? 'grade2';
}

/** Of a list, of one text that names several things, or of one record written without its list. */
export function readAiList(value: unknown, maximum = LIST_LIMIT): unknown[] {
  if (Array.isArray(value)) return value.slice(0, maximum);
  if (isRecord(value)) return Object.keys(value).length > 0 ? [value] : [];
  const pieces = value ? authoredText(value).split(/[、,，;；\r\n]+/) : [];
  return pieces
    .map((piece) => text(piece, 120))
    .filter(Boolean)
    .slice(0, maximum);
}

/** The entries of all the lists, each where it first stood. */
export function mergeAiListValues(values: readonly unknown[], maximum = LIST_LIMIT): unknown[] {
  const entries = values
    .flatMap((value) => readAiList(value, maximum))
    .map((entry) => (typeof entry === 'string' ? text(entry, 120) : copyDraft(entry)))
    .filter((entry) => isGiven(entry) && entry !== '');
  const spellings = entries.map((entry) => stableStringify(entry));
  return entries
    .filter((entry, index) => spellings.indexOf(stableStringify(entry)) === index)
    .slice(0, maximum);
}
