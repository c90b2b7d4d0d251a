// Whoever carries a 咒具. The tag makes a card free.
import { attack, family } from '../form.ts';

export default family('cursed_tool_user', [
  attack({
    id: 'cursed_tool_combo',
    name: '咒具连击',
    summary: '换手，换刀，不换人。用咒具连续攻击，不花咒力。',
    ce: 0,
    damage: 24,
    scaling: 'fist',
    aim: 'melee',
    risk: 'low',
    tags: ['咒具', '近身'],
    special: { requiresCursedTool: true },
  }),
]);
