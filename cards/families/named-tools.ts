// The four tools of 戈瓦什, each a family of one card, and the curse that hands them to him.
import {
  atLeast,
  attack,
  family,
  HIDDEN,
  needs,
  oncePerBattle,
  opponentStatus,
  payHp,
  playedFirst,
} from '../form.ts';

const BORNE = { requiresCursedTool: true };

const staff = attack({
  id: 'wendrabo_heavy_blow',
  name: '文德博重击',
  summary: '三节棍抡满一圈，虎口裂的是两个人。付出 5% 体势。命中稍低。',
  ce: 0,
  ap: 2,
  damage: 12,
  scaling: 'fist',
  aim: 'melee',
  hitModifier: -0.05,
  stabilityDamage: 10,
  tags: ['咒具', '近身'],
  // The hunt announces it on fixed turns, so no gate may refuse it: it is paid for with the body.
  effects: [payHp({ share: 0.05 })],
  special: BORNE,
});

const spear = attack({
  id: 'obquintar_unmaking_thrust',
  name: '欧佛林',
  summary: '矛尖碰到的术式，像被拔了插头。第三回合起，每场一次：命中本人后对方伤害降低 45%，到下一回合为止。',
  ce: 0,
  ap: 2,
  damage: 12,
  scaling: 'fist',
  aim: 'melee',
  risk: 'high',
  weight: 5,
  tags: ['咒具', '近身', '打断', '封锁'],
  special: BORNE,
  atomic: [
    needs(atLeast('round', 3), '还没到拿出来的时候', HIDDEN),
    oncePerBattle('obquintar_shown', '欧佛林已出手'),
  ],
  effects: [opponentStatus({ id: 'obquintarUnmade', label: '术式中断', rounds: 2, outgoingScale: 0.55 })],
});

const blade = attack({
  id: 'ophirant_soul_cut',
  name: '奥菲兰',
  summary: '外套没有破，衬衫也没有破，破的在更里面。无视 70% 防御。',
  ce: 0,
  damage: 10,
  scaling: 'fist',
  aim: 'melee',
  weight: 4,
  tags: ['咒具', '近身'],
  special: { ...BORNE, blockIgnoreRatio: 0.7 },
});

const chain = attack({
  id: 'vondrecol_long_cast',
  name: '冯德雷',
  summary: '锁链放了两站路，还没有放完。近身时不能用；命中后缠住对方，其伤害降低 15%，到下一回合为止。',
  ce: 0,
  damage: 10,
  scaling: 'fist',
  aim: 'shot',
  weight: 4,
  tags: ['咒具', '束缚'],
  special: BORNE,
  effects: [opponentStatus({ id: 'chainBound', label: '锁链缠身', rounds: 2, outgoingScale: 0.85 })],
});

const keeper = attack({
  id: 'weapon_inventory_curse_cycle',
  name: '武器库咒灵换装',
  summary: '它咳了一声，吐出的兵器先砸到了对方。下一张咒具牌轮流得到：伤害 +18%、无视 25% 防御、命中 +18%。',
  ce: 0,
  damage: 13,
  scaling: 'fist',
  // It is no 咒具 itself, and a shot would count as a technique, which its owner cannot hold.
  aim: 'melee',
  risk: 'low',
  weight: 4,
  atomic: [playedFirst()],
  tags: ['武器库咒灵', '支援'],
});

export default [
  ...family('wendrabo', [staff]),
  ...family('obquintar', [spear]),
  ...family('ophirant', [blade]),
  ...family('vondrecol', [chain]),
  ...family('weapon_inventory_curse', [keeper]),
];
