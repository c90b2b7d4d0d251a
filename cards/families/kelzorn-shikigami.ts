// 凯佐恩: he stands still while two 式神 circle him. The screen closes their tracks, and then they meet on the opponent.
import {
  atLeast,
  attack,
  defense,
  FINISHER,
  family,
  HIDDEN,
  needs,
  needsStatus,
  onceIn,
  oncePerBattle,
  opponentStatus,
  strongerAgainst,
  support,
} from '../form.ts';

/** The screen lays it by rule, while both tracks are live. */
const FENCED_IN = 'kelzornOrbitZoneControl';
/**
 * Low pass lays this and high pass looks for its id, so the low one has to come first, in the same
 * round or the one before. The second then does 22 × 1.4 = 30.8 base damage.
 */
const TRIPPED = { id: 'kelzornTripped', label: '绊了一下', rounds: 2, hitRateModifier: -0.08 };

/**
 * The cards lead to `kelzorn_crossing` in a fixed order. The tracks can be laid from round 2, the
 * screen fences the opponent in while both are live, and the crossing asks for that status from
 * round 4. A fence set in round 3 still holds in round 4. With both tracks the screen blocks 30 +
 * 2 × 8 = 46. `onceIn(3, …)` matches the three rounds of the tracks: laid in round 2, they can be
 * laid again in round 5.
 */
export default family('kelzorn_shikigami', [
  support({
    id: 'kelzorn_wendaquist_pordrevik_shikigami_orbit_domain',
    name: '两班倒',
    summary:
      '一只贴地，一只在天上，他负责站着。第二回合起：两只式神每回合攻击，倒下不补；轨迹持续三回合，到期可重铺。',
    ce: 64,
    ap: 2,
    weight: 6,
    tags: ['式神'],
    special: { skinCategory: 'summon' },
    atomic: [needs(atLeast('round', 2), '还没到上班时间', HIDDEN), onceIn(3, 'kelzorn_shift', '还没到换班')],
  }),
  defense({
    id: 'kelzorn_wendaquist_pordrevik_shikigami_tracking_screen',
    name: '请勿跨越',
    summary:
      '式神绕得快了，就成了栏杆。格挡 30，每条轨迹再 +8；两条都在时封锁对方：伤害降低 10%，到下一回合为止。',
    ce: 22,
    block: 30,
    weight: 4,
    tags: ['式神', '防御', '封锁'],
  }),
  attack({
    id: 'kelzorn_low_pass',
    name: '注意脚下',
    summary: '他提醒得很诚恳，只晚了半秒。命中后绊倒对方：命中降低 8%，到下一回合为止。',
    ce: 16,
    damage: 16,
    scaling: 'careful',
    aim: 'area',
    risk: 'low',
    tags: ['牵制'],
    effects: [opponentStatus(TRIPPED)],
  }),
  attack({
    id: 'kelzorn_high_pass',
    name: '高空坠物',
    summary: '刚学会看脚下的人，不看头顶。对被绊了一下的人伤害提高 40%。',
    ce: 24,
    damage: 22,
    scaling: 'careful',
    aim: 'shot',
    hitModifier: 0.1,
    atomic: [strongerAgainst(TRIPPED.id, 1.4)],
  }),
  attack({
    id: 'kelzorn_crossing',
    name: '准点交会',
    summary: '两条轨道每天只交会一次，地点是对方。第四回合起，对被式神轨迹封锁的人，每场一次，躲不开。',
    ce: 50,
    ap: 2,
    damage: 50,
    scaling: 'careful',
    aim: 'area',
    sureHit: true,
    risk: 'high',
    weight: 5,
    atomic: [
      needs(atLeast('round', 4), '还没到点', HIDDEN),
      needsStatus('opponent', FENCED_IN, '先用两条轨迹封锁对方', FINISHER),
      oncePerBattle('kelzorn_crossed', '今日已交会'),
    ],
  }),
]);
