// What stands between 〔 and 〕 in an effect line: names and values, read by the fields of the line's tool.
import { type JsonRecord, ownEntry } from '../../base/json.ts';
import { isSafeKey } from '../../duel/authored.ts';
import type { EffectToolDefinition, EffectToolField } from '../character/tools.ts';

/** Neither ranges nor options are checked here. Of two entries for one key the later holds. */
export function readFieldList(text: string, { fields }: EffectToolDefinition): JsonRecord {
  const params: JsonRecord = {};
  for (const entry of splitTrimmed(text, /[；;]/)) {
    const divide = findDividingSign(entry);
    if (divide < 0) continue;
    const key = normalizeParamLabel(entry.slice(0, divide), fields);
    const field = fields.find((candidate) => candidate.key === key);
    if (isSafeKey(key)) params[key] = coerceParamValue(entry.slice(divide + 1).trim(), field);
  }
  return params;
}

/** "50%" is 0.5, and no text at all is 0. */
export function readDecimal(text: string): number | undefined {
  const isPercent = text.endsWith('%');
  const digits = (isPercent ? text.slice(0, -1) : text).trim();
  const number = Number(digits);
  if (!/^[\d.e+-]*$/i.test(digits) || !Number.isFinite(number)) return undefined;
  return isPercent ? number / 100 : number;
}

/** The pieces that hold something. */
export function splitTrimmed(text: string, separator: string | RegExp): string[] {
  return text
    .split(separator)
    .map((piece) => piece.trim())
    .filter(Boolean);
}

const PARAM_LABEL_ALIASES: Readonly<Record<string, string>> = {
  命名空间: 'namespace',
  计数器: 'counterId',
  计数器ID: 'counterId',
  名称: 'label',
  变化: 'amount',
  变化量: 'amount',
  层数: 'amount',
  固定值: 'amount',
  上限: 'max',
  数值: 'value',
  持续: 'rounds',
  持续回合: 'rounds',
  状态: 'statusId',
  状态ID: 'statusId',
  资源: 'resource',
  比例: 'ratio',
};

const WORDS_FOR_YES = ['是', 'true', '1', '开启'];

/** The first "=" outside parentheses, since a label may hold one: 持续回合（0=永久）=3. */
function findDividingSign(entry: string): number {
  let depth = 0;
  for (const { 0: sign, index } of entry.matchAll(/[（(=)）]/g)) {
    if (sign !== '=') depth = Math.max(0, depth + ('（('.includes(sign) ? 1 : -1));
    else if (depth === 0) return index;
  }
  return entry.indexOf('=');
}

/** The tool's own labels come before the aliases, so that what was written reads back under the same key. */
function normalizeParamLabel(written: string, fields: readonly EffectToolField[]): string {
  const name = bare(written);
  const own = fields.find(
    ({ key, label }) => isLabel(written, label) || key.toLowerCase() === name.toLowerCase(),
  );
  return own?.key ?? ownEntry(PARAM_LABEL_ALIASES, name) ?? name;
}

const bare = (label: string): string => label.replace(/[\s（）()]/g, '');

function coerceParamValue(text: string, field: EffectToolField | undefined): string | number | boolean {
  if (field?.type === 'checkbox') return WORDS_FOR_YES.includes(text);
  if (field?.type === 'number') return readDecimal(text) ?? text;
  // 资源=体力 says the same as 资源=hp.
  const option = field?.type === 'select' && field.options.find(([, label]) => isLabel(text, label));
  return option ? option[0] : text;
}

/** A remark in parentheses may be left out. */
const isLabel = (text: string, label: string): boolean =>
  [bare(label), bare(label.replace(/（.*/, ''))].includes(bare(text));
