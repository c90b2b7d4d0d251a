// A player's description, frozen before a model reads it: numbered sentences that an answer must cite, and a hash
// that ties the answer to exactly this text.

import { recordOf } from '../../base/json.ts';
import { hashCodePoints } from '../../base/random.ts';
import { toSafeText } from '../../base/text.ts';

export const OC_SOURCE_DOCUMENT_SCHEMA = 'vesk.oc-source-document.v1';

/** What a sentence looks like. Advice for the model: no check depends on it. */
export type OcSourceHint = 'timeline' | 'profile' | 'heading' | 'flavor' | 'rule-candidate' | 'unknown';

export interface OcSourceSegment {
  /** "s001", "s002" ... */
  id: string;
  text: string;
  /** Where `text` stands in the whole text, in UTF-16 code units; `end` is the first place behind it. */
  range: { start: number; end: number };
  hint: OcSourceHint;
}

export interface OcSourceDocumentRecord {
  schema: typeof OC_SOURCE_DOCUMENT_SCHEMA;
  sourceId: string;
  sourceHash: string;
  sourceText: string;
  segments: OcSourceSegment[];
  /** On a part of a long text. `index` counts from 1; hash, ids and ranges stay those of the whole. */
  batch?: { index: number; count: number };
}

export function buildOcSourceDocument(
  input: unknown,
  options?: { sourceId?: string },
): OcSourceDocumentRecord {
  const sourceText = toSafeText(input);
  return {
    schema: OC_SOURCE_DOCUMENT_SCHEMA,
    sourceId: toSafeText(recordOf(options).sourceId),
    sourceHash: hashCodePoints(sourceText).toString(16).padStart(8, '0'),
    sourceText,
    segments: segmentsOf(sourceText),
  };
}

export function classifyOcSourceSegment(input: unknown): OcSourceHint {
  const text = toSafeText(input).trim();
  return HINTS.find(([, fits]) => fits(text))?.[0] ?? 'unknown';
}

const SENTENCE = /[^。！？!?\r\n]+[。！？!?]?/g;

function segmentsOf(sourceText: string): OcSourceSegment[] {
  const segments: OcSourceSegment[] = [];
  for (const { 0: sentence, index } of sourceText.matchAll(SENTENCE)) {
    const text = sentence.trim();
    if (!text) continue;
    const start = index + sentence.length - sentence.trimStart().length;
    segments.push({
      id: `s${String(segments.length + 1).padStart(3, '0')}`,
      text,
      range: { start, end: start + text.length },
      hint: classifyOcSourceSegment(text),
    });
  }
  return segments;
}

const DATE_OR_LABEL = /^(?:(?:19|20)\d\d年|\d\d?:\d\d|\d\d?日|[【[][^】\]]+[】\]])/;
const PROFILE_LINE = /^(?:性别|身高|身份|出生|评级|等级|咒力总量|咒力操纵|体术|基础体质|咒力效率|天赋)[:：]/;
const HEADING = /^(?:生得术式|术式|领域展开|极之番|虚式|战斗技巧|补充|生平|高级技巧)/;
const LONGEST_HEADING = 36;
const GOSSIP = /外号|人缘|性格|喜欢|很多人嗑|夏日祭|据传闻|并不知情|补充/;
const COMBAT = /效果|发动|命中|消耗|伤害/;
const RULE_WORD =
  /术式|命中|伤害|消耗|代价|限制|冷却|持续|回合|召唤|领域|必中|强化|弱化|恢复|流失|防御|攻击|解锁|状态|咒力|体力|束缚|范围|目标/;

/** The first that fits decides. */
const HINTS: readonly (readonly [OcSourceHint, (text: string) => boolean])[] = [
  ['timeline', (text) => DATE_OR_LABEL.test(text)],
  ['profile', (text) => PROFILE_LINE.test(text)],
  ['heading', (text) => text.length <= LONGEST_HEADING && HEADING.test(text)],
  ['flavor', (text) => GOSSIP.test(text) && !COMBAT.test(text)],
  ['rule-candidate', (text) => RULE_WORD.test(text)],
];
