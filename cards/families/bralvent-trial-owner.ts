// 布拉文 outside his court: he serves a summons whose judgment falls by itself, and every question brings it nearer.
import {
  AT_OPPONENT,
  attack,
  below,
  defense,
  FINISHER,
  family,
  hurtLater,
  needs,
  ON_HIT,
  onceIn,
  opponentStatus,
  selfStatus,
  strongerAgainst,
  tiltEvents,
  tool,
} from '../form.ts';

const JUDGMENT = { label: '缺席判决', rounds: 3, damage: 28 };
/** A round's event may open his court by chance. Who has just stood before it is not called back like that. */
const COURT_STAYS_SHUT = tiltEvents('domain', -8);
const PINNED = { id: 'bralventPinned', label: '答不上来', rounds: 2, outgoingScale: 0.85 };

export default family(
  'bralvent_trial_owner',
  [
    attack({
      id: 'bralvent_serve_summons',
      name: '当面送达',
      summary: '信封拍在胸口，不签收也算。命中三回合后缺席判决生效，对方失去 28 点体势；每四回合一次。',
      ce: 26,
      damage: 22,
      scaling: 'raw',
      aim: 'area',
      weight: 5,
      tags: ['布拉文', '领域', '压制'],
      effects: [COURT_STAYS_SHUT],
      atomic: [
        // A second summons would restart the wait of the first.
        onceIn(JUDGMENT.rounds + 1, 'bralvent_served', '传票已发出'),
        hurtLater(JUDGMENT),
      ],
    }),
    attack({
      id: 'press_contradiction',
      name: '追问矛盾',
      summary: '他说那晚在家，家说没有。命中后，缺席判决提前一回合。',
      ce: 22,
      damage: 28,
      scaling: 'raw',
      aim: 'shot',
      weight: 3,
      tags: ['领域', '压制'],
      effects: [COURT_STAYS_SHUT],
      atomic: [tool('advance_timer', { timerId: JUDGMENT.label, amount: 1 }, { ...ON_HIT, ...AT_OPPONENT })],
    }),
    attack({
      id: 'lock_charge',
      name: '咬住不放',
      summary:
        '同一个问题问到第七遍，语气和第一遍一样。命中本人后对方答不上来：伤害降低 15%，到下一回合为止。',
      ce: 22,
      damage: 20,
      scaling: 'raw',
      aim: 'shot',
      tags: ['牵制'],
      effects: [opponentStatus(PINNED), COURT_STAYS_SHUT],
    }),
    defense({
      id: 'organize_evidence_chain',
      name: '装订成册',
      summary: '六百页，双面打印，拳头停在第四百页。格挡 46；自己命中提高 10%，到下一回合为止。',
      ce: 22,
      block: 46,
      tags: ['防御', '格挡'],
      effects: [
        selfStatus({ id: 'bralventBriefed', label: '材料齐全', rounds: 2, hitRateModifier: 0.1 }),
        COURT_STAYS_SHUT,
      ],
    }),
    attack({
      id: 'enforce_confiscation',
      name: '没收执行',
      summary:
        '请把口袋里的东西放进托盘，咒力也是。命中后削去对方的咒力；对术式失衡或被没收的人伤害提高 50%。',
      ce: 34,
      damage: 26,
      ceDamage: 22,
      scaling: 'raw',
      aim: 'shot',
      weight: 3,
      tags: ['领域', '压制'],
      effects: [COURT_STAYS_SHUT],
      atomic: [strongerAgainst('techniqueConfiscated', 1.5), strongerAgainst('techniqueImbalance', 1.5)],
    }),
    attack({
      id: 'bralvent_adjourn',
      name: '退庭',
      summary:
        '法槌举起来的时候还是法槌，落下来有一间屋子大。对方体势不到四成才能用；对答不上来的人伤害提高 25%。',
      ce: 70,
      ap: 2,
      damage: 70,
      scaling: 'raw',
      aim: 'area',
      risk: 'high',
      weight: 5,
      tags: ['布拉文', '领域', '法槌'],
      atomic: [
        needs(below('opponent.hpRatio', 0.4), '对方还有话要说', FINISHER),
        strongerAgainst(PINNED.id, 1.25),
      ],
    }),
  ],
  // The family's name among the tags would make them cards of the trial, which are not dealt outside it.
  [],
);
