// Layers that a sentence spends can strengthen its blow, which comes first. For anything that lasts they are gone.
import { roundStored } from '../../../base/numbers.ts';
import type { Draft } from './call.ts';
import type { Frame } from './frames.ts';
import { isForeign } from './statements/row.ts';

/** 消耗所有怒气，每层怒气使自己造成的伤害提高50% means this blow, and would change all but this one. */
export function sayOfBlow(sentence: string, drafts: readonly Draft[]): string {
  const emptied = new Map<string | undefined, Frame>();
  let said = '';
  let end = 0;
  for (const { statement, frame, span } of drafts) {
    if (statement.is === 'clear') emptied.set(statement.label, frame);
    if (statement.is === 'counter') emptied.delete(statement.label);
    if (statement.is !== 'layered' || emptied.get(statement.label) !== frame) continue;
    const { label, figure, change, target } = statement;
    if (isForeign(target) || !/blow|outgoing/.test(figure) || change < 0) continue;
    said += `${sentence.slice(end, span.start)}每层${label}使伤害提高${roundStored(change * 100, 4)}%`;
    end = span.end;
  }
  return said + sentence.slice(end);
}
