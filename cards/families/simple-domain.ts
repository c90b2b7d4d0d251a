// The small circle that anybody can learn: draw it, and cut whoever steps in.
import { attack, defense, FINISHER, family, scale, selfStatus, tool } from '../form.ts';

/**
 * Links a guard and a counterattack through one status: 一米线 puts the circle on its player, and 踩线了
 * requires it and rubs it out. The status carries no modifiers and only opens that gate.
 */
const IN_THE_CIRCLE = { id: 'smallCircleDrawn', label: '站在圈里', rounds: 2 };

/**
 * The sure-hit cut comes from scale, not from the circle, so it covers just the turn of the guard.
 * A circle drawn in round 2 still serves in round 3, for one strike.
 */
export default family('simple_domain', [
  defense({
    id: 'small_circle_draw',
    name: '一米线',
    summary: '脚尖画一个圈，请其他人在线外等候。格挡 44，本回合受到的必中伤害降低 40%；圈留到下一回合。',
    ce: 16,
    block: 44,
    weight: 3,
    tags: ['防御', '格挡'],
    effects: [scale('sureHit', 0.6), selfStatus(IN_THE_CIRCLE)],
  }),
  attack({
    id: 'small_circle_trespass',
    name: '踩线了',
    summary: '手比人先知道，人是听见声音才睁眼的。站在圈里才能用，躲不开；出刀后圈消失。',
    ce: 24,
    damage: 54,
    scaling: 'careful',
    aim: 'melee',
    sureHit: true,
    weight: 4,
    tags: ['近身', '反击'],
    atomic: [
      tool('require_status', {
        statusId: IN_THE_CIRCLE.id,
        consumeAfterUse: true,
        reason: '还没有画圈',
        ...FINISHER,
      }),
    ],
  }),
]);
