// 戈瓦什 with bare hands: no cursed energy, so no price and no technique.
import { attack, evade, family, opponentStatus } from '../form.ts';

/**
 * zeroCePursuit carries no scale or rate, only an id, a label and its 2 rounds. It is a bare
 * marker that can be told apart by its id, so that id should not be renamed here alone.
 */
export default family('zero_ce_heavenly_restriction', [
  attack({
    id: 'zero_ce_entry',
    name: '零咒力突入',
    summary: '没有咒力可以察觉。对方看见你的时候，你已经到了：本回合闪避提高 8%。',
    ce: 0,
    damage: 22,
    scaling: 'fist',
    aim: 'melee',
    risk: 'low',
    tags: ['体术', '近身', '移动'],
    effects: [evade(0.08)],
  }),
  attack({
    id: 'zero_ce_rampage_follow_up',
    name: '追上去',
    summary: '对方退一步，你进两步。打中以后，对方两回合内被贴身压制，打不出需要架势的招式。',
    ce: 0,
    damage: 24,
    scaling: 'fist',
    aim: 'melee',
    tags: ['体术', '近身', '压制'],
    effects: [opponentStatus({ id: 'zeroCePursuit', label: '贴身追击', rounds: 2 })],
  }),
]);
