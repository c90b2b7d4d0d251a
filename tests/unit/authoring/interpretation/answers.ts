// Answers as a model might write them.

import type { OcSourceDocumentRecord } from '../../../../game/authoring/interpretation/source-document.ts';

export const BURN = '命中后｜敌方｜添加状态〔状态 ID=burn；中文名称=灼烧；持续回合=2〕';

/** A direct clause on the first sentence, unless told otherwise. */
export function clause(fields: object = {}) {
  return { id: 'c', sourceRefs: ['s001'], meaning: '灼烧', disposition: 'direct', dsl: [BURN], ...fields };
}

export function group(clauses: unknown[], fields: object = {}) {
  return { id: 'g', name: '火', kind: 'ability', sourceRefs: ['s001'], clauses, ...fields };
}

export function answerTo(source: OcSourceDocumentRecord, groups: unknown[], fields: object = {}) {
  return { schema: 'vesk.oc-effect-interpretation.v1', sourceHash: source.sourceHash, groups, ...fields };
}
