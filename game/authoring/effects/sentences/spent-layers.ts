// Layers that a sentence spends can strengthen its blow, which comes first. For anything that lasts they are gone.
import { roundStored } from '../../../base/numbers.ts';
import type { Draft } from './call.ts';
import { type Refusal, refuse } from './limits.ts';
import { isForeign } from './statements/row.ts';
import type { Statement } from './statements/types.ts';

/** 消耗所有怒气，每层怒气使自己造成的伤害提高50% means this blow, and would change all but this one. */
export function askAboutSpentLayers(sentence: string, drafts: readonly Draft[]): Refusal | undefined {
  for (const { statement, span } of drafts) {
    if (statement.is !== 'layered' || !drafts.some((price) => takesAway(price.statement, statement)))
      continue;
    const share = roundStored(Math.abs(statement.change) * 100, 4);
    const blow = `每层${statement.label}使伤害提高${share}%`;
    return refuse(
      '消耗掉的层数只能加强这一击',
      sentence.slice(0, span.start) + blow + sentence.slice(span.end),
    );
  }
  return undefined;
}

function takesAway(
  price: Statement,
  { label, figure, target }: Extract<Statement, { is: 'layered' }>,
): boolean {
  if (price.is === 'clear') return price.label === label;
  // 消耗1层残影，每层残影使闪避提高10% can speak of those that are left.
  const canBeLeft = !isForeign(target) && !/blow|outgoing/.test(figure);
  return price.is === 'spend' && price.label === label && !canBeLeft;
}
