// 斯特雷沃姆: a tune of three turns. Once the prelude is played, swell and chorus come whether he is ready or not.
import {
  attack,
  defense,
  FINISHER,
  family,
  needsStatus,
  onceIn,
  opponentStatus,
  statusLater,
} from '../form.ts';

/**
 * Lets one card set the next two turns: 前奏 schedules a stronger turn and then the status that 副歌
 * waits for. Nothing else in the family moves or renews these statuses. The walking notes, the
 * flat note and the guard can be played without them.
 */
const SWELL = { statusId: 'strevholmSwell', label: '渐强', outgoingScale: 1.25 };
/**
 * It has no modifier of its own and only opens the gate of 副歌.
 */
const CHORUS = { statusId: 'strevholmChorus', label: '副歌将至' };

/**
 * A prelude in round 1 brings the swell in round 2 and the chorus in round 3, so the 1.25 helps
 * the turn before 副歌, not 副歌 itself. The three-round limit frees the next prelude in round 4, once
 * the tune is over.
 */
export default family('strevholm_music', [
  attack({
    id: 'strevholm_prelude',
    name: '前奏',
    summary: '四个小节，楼下已经在敲暖气管。躲不开；下一回合伤害提高 25%，再下一回合进副歌。每三回合一次。',
    ce: 14,
    damage: 26,
    scaling: 'careful',
    aim: 'area',
    sureHit: true,
    weight: 6,
    atomic: [
      onceIn(3, 'strevholm_tune_runs', '一曲未终'),
      statusLater(SWELL, { from: 1 }),
      statusLater(CHORUS, { from: 2 }),
    ],
  }),
  attack({
    id: 'strevholm_walking_notes',
    name: '音符步行',
    summary: '八分音符两个一排，走过去，上台阶，敲门。躲不开。',
    ce: 20,
    damage: 30,
    scaling: 'careful',
    aim: 'shot',
    sureHit: true,
    weight: 3,
  }),
  attack({
    id: 'strevholm_flat_note',
    name: '差半个音',
    summary: '全曲只错一个音，对方一直在等它再来。命中本人后对方命中降低 12%，到下一回合为止。',
    ce: 14,
    damage: 26,
    scaling: 'careful',
    aim: 'area',
    hitModifier: 0.1,
    risk: 'low',
    tags: ['牵制'],
    effects: [
      opponentStatus({ id: 'strevholmOnEdge', label: '等那个音', rounds: 2, hitRateModifier: -0.12 }),
    ],
  }),
  defense({
    id: 'strevholm_bellows',
    name: '合上风箱',
    summary: '拳头打在风箱上，是个降 B。格挡 48。',
    ce: 14,
    block: 48,
    tags: ['防御', '格挡'],
  }),
  attack({
    id: 'strevholm_chorus',
    name: '副歌',
    summary: '整条街都会唱，整条街的玻璃也会。只在前奏之后的第二个回合可用，躲不开。',
    ce: 40,
    ap: 2,
    damage: 90,
    scaling: 'careful',
    aim: 'area',
    sureHit: true,
    risk: 'high',
    weight: 5,
    atomic: [needsStatus('self', CHORUS.statusId, '还没到副歌', FINISHER)],
  }),
]);
