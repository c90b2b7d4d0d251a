// What domains, trials and jackpots write into the battle's log.
import type { JsonRecord } from '../../base/json.ts';
import { type ResourceLogCategory, recordDuelResourceChange } from '../resources/log.ts';
import type { DuelBattle, DuelSide } from '../types.ts';

export interface DomainLogEntry {
  side?: DuelSide;
  title?: string;
  detail?: string;
  type?: ResourceLogCategory;
  delta?: JsonRecord;
}

/**
 * The caller's delta is spread last, so it can add fields and also replace the two standard marks.
 * The defaults stand in for undefined only, not for an empty title; an entry without a side is
 * logged as neutral.
 */
export function appendDuelDomainProfileLog(
  battle: DuelBattle,
  { side, title = '领域资料层', detail = '', type = 'domain', delta }: DomainLogEntry,
): void {
  recordDuelResourceChange(battle, {
    side: side ?? 'neutral',
    title,
    detail,
    type,
    delta: { domainProfile: true, status: 'CANDIDATE', ...delta },
  });
}
