// 约维尔: whoever he looks at stands still. The longer he keeps from blinking, the more happens when he does.
import {
  AT_OPPONENT,
  atLeast,
  attack,
  counter,
  damagePerPoint,
  defense,
  empty,
  FINISHER,
  family,
  gain,
  needs,
  opponentStatus,
  payHp,
  strongerAgainst,
  tool,
} from '../form.ts';

/**
 * 眨眼 opens at 3 and gains from each point above that, so the maximum of 5 also caps its bonus at
 * 20.
 */
const UNBLINKING = counter('yorvell_unblinking', '没眨眼', 5);
/**
 * 请不要动 applies this status, 走过去 looks for its id and 眨眼 removes it by the same id. The 2 rounds
 * include the turn of play, so the follow-up may come in that turn or the next.
 */
const HELD = { id: 'yorvellHeld', label: '定身', rounds: 2, outgoingScale: 0.8 };

/**
 * 眨眼 prints its damage at the gate, so damagePerPoint subtracts the first 3 points: 10 × 3 - 30
 * adds 0, and 5 points add 20, for 115. Its priority of 1 puts it after cards with 0; otherwise it
 * would remove the hold before 走过去, played in the same turn, could turn 42 into 58.8.
 */
const stare = family('yorvell_eye_bind', [
  attack({
    id: 'yorvell_stare',
    name: '请不要动',
    summary:
      '他说得很轻，对方抬起的那只脚就留在了半空。躲不开；对方定身：伤害降低 20%，到下一回合为止。没眨眼 +1，付出 4 点体势。',
    ce: 20,
    damage: 30,
    scaling: 'careful',
    aim: 'shot',
    sureHit: true,
    weight: 5,
    tags: ['控制', '束缚'],
    effects: [opponentStatus(HELD), payHp({ points: 4 })],
    atomic: [gain(UNBLINKING, 1)],
  }),
  attack({
    id: 'yorvell_walk_over',
    name: '走过去',
    summary: '十二步，不用跑，路上还扶正了一辆自行车。对定身的人伤害提高 40%。',
    ce: 24,
    damage: 42,
    scaling: 'careful',
    aim: 'melee',
    hitModifier: 0.1,
    weight: 3,
    tags: ['体术', '近身'],
    atomic: [strongerAgainst(HELD.id, 1.4)],
  }),
  defense({
    id: 'yorvell_eye_drops',
    name: '眼药水',
    summary: '先滴左眼，右眼值班。格挡 46，没眨眼 +1。',
    ce: 18,
    block: 46,
    tags: ['防御'],
    atomic: [gain(UNBLINKING, 1)],
  }),
  attack({
    id: 'yorvell_blink',
    name: '眨眼',
    summary:
      '对方攒了半天的步子一次迈完，前面是墙。没眨眼 3 层起可用，躲不开；每多一层基础伤害 +10，用后清零，定身结束。',
    ce: 50,
    ap: 2,
    damage: 95,
    scaling: 'careful',
    aim: 'shot',
    sureHit: true,
    risk: 'high',
    weight: 5,
    atomic: [
      needs(atLeast(UNBLINKING, 3), '还撑得住', FINISHER),
      damagePerPoint(UNBLINKING, 10, 3),
      empty(UNBLINKING),
      tool('remove_status', { statusId: HELD.id }, AT_OPPONENT),
      // The other cards of the turn still find the opponent standing still.
      tool('set_action_order', { priority: 1 }),
    ],
  }),
]);

/**
 * This card stands outside the staring cycle: it neither feeds the counter nor touches the hold,
 * and takes cursed energy and stability along with HP.
 */
const household = family('ostrevin_yorvell', [
  attack({
    id: 'ostrevin_yorvell_once_over',
    name: '长辈的眼神',
    summary: '从鞋看到头发，又看回鞋，什么也没说。命中后削去对方的咒力。',
    ce: 20,
    damage: 40,
    ceDamage: 12,
    stabilityDamage: 8,
    scaling: 'careful',
    aim: 'shot',
    risk: 'low',
    tags: ['压制'],
  }),
]);

export default [...stare, ...household];
