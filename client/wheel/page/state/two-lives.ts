// Two tabs, two lives, and room for one: the player says which of them a reload brings back.
import type { LifeProgress } from '../../../../game/life-wheel/ports.ts';
import { ask } from '../../../page/question.ts';

export const askWhichLifeStays = (
  here: LifeProgress,
  there: LifeProgress,
): Promise<'here' | 'there' | null> =>
  ask({
    title: '另一个标签页也在转这一生',
    text: `那边有 ${there.answers} 个结果，最后是“${there.last}”。这里有 ${here.answers} 个${
      here.last && `，最后是“${here.last}”`
    }。浏览器只存得下一份，另一份刷新后就没有了。`,
    answers: { here: '留下这里的', there: '接着那边的' },
  });
