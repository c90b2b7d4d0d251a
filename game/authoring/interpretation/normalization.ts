// Sets right what models commonly get wrong in an answer, always towards caution: nothing becomes playable here,
// and no sentence of the player's is lost.

import { recordFor } from '../../base/json.ts';
import { isSameList } from '../../base/lists.ts';
import type { ValidationIssue } from '../character/types.ts';
import {
  COVERAGE_LISTS,
  type CoverageList,
  type OcEffectInterpretationDocument,
  type OcInterpretationCoverage,
  type OcInterpretationGroup,
  type SegmentTexts,
} from './answer.ts';

/** Changes the answer in place and tells what it changed. */
export function normalizeInterpretation(
  answer: OcEffectInterpretationDocument,
  segments: SegmentTexts,
): ValidationIssue[] {
  return [...answer.groups.flatMap(settleDispositions), ...rebuildCoverage(answer, segments)];
}

/** The coverage with these segments taken from wherever they stood and left for the player to confirm. */
export function withNeedOfConfirmation(
  coverage: OcInterpretationCoverage,
  ids: readonly string[],
): OcInterpretationCoverage {
  const ledger = ledgerOf(coverage);
  claim(ledger, 'needsConfirmationRefs', ids);
  return coverageOf(ledger);
}

function settleDispositions(group: OcInterpretationGroup): ValidationIssue[] {
  const warnings: ValidationIssue[] = [];
  for (const clause of group.clauses) {
    const path = `groups.${group.id || 'unknown'}.clauses.${clause.id || 'unknown'}.disposition`;
    if (clause.disposition === 'ignored') {
      clause.disposition = 'descriptive';
      warnings.push({
        path,
        code: 'ignored-disposition-normalized',
        message: '非规则 ignored 已保守归一为不可执行的 descriptive',
      });
    } else if (clause.disposition === 'direct' && clause.dsl.length + clause.cardRefs.length === 0) {
      clause.disposition = 'needs-confirmation';
      warnings.push({
        path,
        code: 'empty-direct-downgraded',
        message: '缺少 DSL 与候选卡引用的 direct 已保守降级为 needs-confirmation',
      });
    }
  }
  return warnings;
}

function rebuildCoverage(answer: OcEffectInterpretationDocument, segments: SegmentTexts): ValidationIssue[] {
  const warnings: ValidationIssue[] = [];
  const warn = (code: string, message: string) => warnings.push({ path: 'coverage', code, message });
  const given = answer.coverage;
  const ledger = ledgerOf(given);

  const cited = coverageByCitations(answer.groups, segments);
  claim(ledger, 'needsConfirmationRefs', cited.needsConfirmationRefs);
  claim(ledger, 'ignoredSegmentRefs', cited.ignoredSegmentRefs);
  if (cited.ruleSegmentRefs.some((id) => !ledger.has(id)))
    warn('coverage-derived-from-source-refs', '遗漏的 coverage 已仅依据模型现有 sourceRefs 补齐');
  claim(ledger, 'ruleSegmentRefs', cited.ruleSegmentRefs);

  const forgotten = [...segments.keys()].filter((id) => !ledger.has(id));
  if (forgotten.length > 0) {
    answer.groups.push(fallbackGroup(forgotten, segments));
    claim(ledger, 'needsConfirmationRefs', forgotten);
    warn('uncovered-source-preserved', `AI 漏掉的 ${forgotten.length} 个原文片段已原样保留为待确认`);
  }

  answer.coverage = coverageOf(ledger);
  if (COVERAGE_LISTS.some((list) => !isSameList(given[list], answer.coverage[list])))
    warn('coverage-overlap-normalized', '重复覆盖已按待确认 > 非规则 > 已理解规则的保守顺序去重');
  return warnings;
}

/** Where the segments belong, going by what cites them. A segment may stand in several of these lists. */
function coverageByCitations(
  groups: readonly OcInterpretationGroup[],
  segments: SegmentTexts,
): OcInterpretationCoverage {
  const cited = recordFor(COVERAGE_LISTS, (): string[] => []);
  const note = (list: CoverageList, ids: readonly string[]) => {
    for (const id of ids) if (segments.has(id)) cited[list].push(id);
  };
  for (const group of groups) {
    const list = group.kind === 'non-rule' ? 'ignoredSegmentRefs' : 'ruleSegmentRefs';
    note(list, group.sourceRefs);
    for (const clause of group.clauses)
      note(clause.disposition === 'needs-confirmation' ? 'needsConfirmationRefs' : list, clause.sourceRefs);
  }
  return cited;
}

function fallbackGroup(ids: string[], segments: SegmentTexts): OcInterpretationGroup {
  return {
    id: 'uncovered_source_fallback',
    name: 'AI 未覆盖原文',
    sourceRefs: ids,
    kind: 'ability',
    clauses: ids.map((id, index) => ({
      id: `uncovered_${String(index + 1).padStart(3, '0')}`,
      sourceRefs: [id],
      meaning: segments.get(id) ?? '',
      disposition: 'needs-confirmation',
      dsl: [],
      cardRefs: [],
      reason: 'AI 未覆盖此片段，已保守保留为待确认，未生成可执行效果。',
    })),
  };
}

/** The one list that holds each segment, in the order in which the segments entered their lists. */
type Ledger = Map<string, CoverageList>;

const CAUTION: Readonly<Record<CoverageList, number>> = {
  ruleSegmentRefs: 1,
  ignoredSegmentRefs: 2,
  needsConfirmationRefs: 3,
};

/** A segment only ever moves to a more cautious list, and there to the end. */
function claim(ledger: Ledger, list: CoverageList, ids: readonly string[]): void {
  for (const id of ids) {
    const holder = ledger.get(id);
    if (holder && CAUTION[holder] >= CAUTION[list]) continue;
    ledger.delete(id);
    ledger.set(id, list);
  }
}

function ledgerOf(coverage: OcInterpretationCoverage): Ledger {
  const ledger: Ledger = new Map();
  for (const list of COVERAGE_LISTS) claim(ledger, list, coverage[list]);
  return ledger;
}

function coverageOf(ledger: Ledger): OcInterpretationCoverage {
  return recordFor(COVERAGE_LISTS, (list) => [...ledger.keys()].filter((id) => ledger.get(id) === list));
}
