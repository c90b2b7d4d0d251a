// What the repair has changed, written down for the player to look over.
import { isSameJson } from '../../../base/json.ts';
import { copyDraft } from '../copy.ts';
import type { AiDraftRepairEntry, AiDraftRepairReason, AiDraftRepairReport } from '../types.ts';

const LISTED_REPAIRS = 80;

/** A value that has stayed the same is no repair. */
export function noteRepair(
  repairs: AiDraftRepairEntry[],
  path: string,
  reason: AiDraftRepairReason,
  before: unknown,
  after: unknown,
): void {
  if (isSameJson(before, after)) return;
  repairs.push({
    path,
    reason,
    ...(before !== undefined && { before: copyDraft(before) }),
    ...(after !== undefined && { after: copyDraft(after) }),
  });
}

export function reportRepairs(repairs: readonly AiDraftRepairEntry[]): AiDraftRepairReport {
  return {
    schema: 'vesk.ai-draft-repair-report.v1',
    changed: repairs.length > 0,
    repairCount: repairs.length,
    repairs: repairs.slice(0, LISTED_REPAIRS),
    warnings: [],
  };
}
