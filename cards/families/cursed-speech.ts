// 塔奎尔: nobody evades a word, but his throat holds only six points of them. His stock is one to get rid of.
import {
  attack,
  defense,
  family,
  opponentStatus,
  payHp,
  scale,
  strongerAgainst,
  support,
  tacticalStock,
} from '../form.ts';

/**
 * Gains, costs and the dealing condition all go through this one handle, so they cannot come to
 * speak of different stocks.
 */
const THROAT = tacticalStock('throatStrain');
const HALTED = { id: 'speechHalted', label: '停住了', rounds: 2, hitRateModifier: -0.15 };
/**
 * `tarquell_burst` looks for this id, so the two words form a pair: 80 × 1.4 = 112 against someone
 * still lying flat, which lasts until the end of the next round.
 */
const FLATTENED = { id: 'speechFlattened', label: '趴着', rounds: 2, outgoingScale: 0.85 };

/**
 * The flag goes with the gain because here a full stock is a hindrance. A word that does not fit
 * cannot be spoken: at 4 of 6, the burst with its 3 is out, while 1 or 2 still go.
 */
const strains = (amount: number) => ({ ...THROAT.gains(amount), tacticalResourceStrain: true });

/**
 * One of each attack, 1 + 2 + 3, fills the throat exactly. `tarquell_throat_care` takes 3 away and
 * is dealt from 3 upward, so it does not turn up while there is too little to remove.
 */
export default family('cursed_speech', [
  attack({
    id: 'tarquell_halt',
    name: '停下',
    summary: '对方停了，楼上的装修也停了。躲不开；对方命中降低 15%，到下一回合为止。喉咙负担 +1。',
    ce: 16,
    damage: 40,
    scaling: 'careful',
    aim: 'area',
    sureHit: true,
    risk: 'low',
    weight: 4,
    tags: ['控制', '打断'],
    effects: [opponentStatus(HALTED)],
    special: strains(1),
  }),
  attack({
    id: 'tarquell_lie_flat',
    name: '趴下',
    summary: '半条街的狗都照做了。躲不开；对方趴着，到下一回合为止伤害降低 15%。喉咙负担 +2。',
    ce: 24,
    damage: 52,
    scaling: 'careful',
    aim: 'area',
    sureHit: true,
    weight: 3,
    tags: ['控制', '压制'],
    effects: [opponentStatus(FLATTENED)],
    special: strains(2),
  }),
  attack({
    id: 'tarquell_burst',
    name: '爆散令',
    summary: '只有两个字，要哑一个星期。躲不开，对趴着的人伤害提高 40%；付出 10 点体势，喉咙负担 +3。',
    ce: 42,
    ap: 2,
    damage: 80,
    scaling: 'careful',
    aim: 'area',
    sureHit: true,
    risk: 'high',
    weight: 5,
    effects: [payHp({ points: 10 })],
    special: strains(3),
    atomic: [strongerAgainst(FLATTENED.id, 1.4)],
  }),
  support({
    id: 'tarquell_throat_care',
    name: '胖大海',
    summary: '打到一半，他拧开了保温杯。喉咙负担 -3，回复约 20 点体势。负担最多 6 层，装不下的话说不出口。',
    ce: 8,
    healing: 20,
    weight: 4,
    tags: ['支援', '回复'],
    special: THROAT.costs(3),
    atomic: [THROAT.dealtFrom(3)],
  }),
  defense({
    id: 'tarquell_note',
    name: '递纸条',
    summary: '上面写着「等一下」，没有咒力，对方还是看完了。格挡 44，本回合下一次攻击伤害提高 15%。',
    ce: 14,
    block: 44,
    tags: ['防御', '格挡'],
    effects: [scale('outgoing', 1.15)],
  }),
]);
