// 文德博, the three-section staff of 戈瓦什.
import { attack, family, payHp } from '../form.ts';

export default family('wendrabo', [
  attack({
    id: 'wendrabo_heavy_blow',
    name: '文德博重击',
    summary: '三节棍抡满一圈，落点只有一个。震的是两个人：自己失去 5% 体势。命中稍低，动摇对方的咒力稳定。',
    ce: 0,
    ap: 2,
    damage: 42,
    scaling: 'fist',
    aim: 'melee',
    hitModifier: -0.05,
    stabilityDamage: 10,
    tags: ['咒具', '近身'],
    // The hunt announces it on fixed turns, so no gate may refuse it: it is paid for with the body.
    effects: [payHp({ share: 0.05 })],
    special: { requiresCursedTool: true },
  }),
]);
