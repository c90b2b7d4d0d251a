// 皮芙蕾娜: she lights the incense and waits behind her grandson. When it has burnt down, somebody else sits in him.
import {
  attack,
  defense,
  FINISHER,
  family,
  needsNoUnit,
  onceIn,
  opponentStatus,
  summon,
  tool,
} from '../form.ts';

/**
 * Plays out in three steps: a grandson stands guard, incense burns down and leaves a status, and
 * 请坐 consumes that status, recalls the grandson and brings in the stronger guest. The cards are
 * tied together only by shared ids for the units, the timer and the status, so each id is a
 * constant.
 */
const GRANDSON = 'seance_host';
const GUEST = 'seance_guest';
/**
 * 念小名 finds the burning incense by this id. Lit with a delay of 3 rounds, it has 2 left to run
 * after one chant, on top of the rounds that pass.
 */
const INCENSE = '一炷香';
/**
 * The scheduled add_status receives this as resource, while require_status asks for it as
 * statusId. Both must be the same string, or 请坐 would stay locked after the incense has burnt out.
 */
const AT_THE_DOOR = 'seanceAtTheDoor';

/**
 * 叫孙子来 is refused while either unit is present, and 请坐 recalls him as the guest arrives, so these
 * cards do not keep the two side by side. The incense rests for five rounds against a delay of
 * three, so one stick burns out before the next can be lit.
 */
export default family('seance_technique', [
  summon({
    id: 'seance_grandson',
    name: '叫孙子来',
    summary: '他三十四了，还是一叫就到。孙子替你挡下攻击，每回合还一下手；每三回合一次，客人在座时叫不来。',
    ce: 30,
    unit: { id: GRANDSON, name: '孙子', hp: 56, damage: 8, guard: 20 },
    weight: 4,
    tags: ['掩护'],
    atomic: [
      needsNoUnit(GRANDSON, '孙子已经在了'),
      needsNoUnit(GUEST, '客人还坐着'),
      onceIn(3, 'seance_grandson_rests', '孙子在揉腰'),
    ],
  }),
  defense({
    id: 'seance_incense',
    name: '点一炷香',
    summary:
      '屋里没有风，烟往门口去了。格挡 46；三回合后香烧完，再下一回合客人到门口，过时不候。每五回合一次。',
    ce: 12,
    block: 46,
    weight: 6,
    tags: ['防御'],
    atomic: [
      tool('schedule_effect', {
        timerId: INCENSE,
        label: '客人到门口',
        delayRounds: 3,
        scheduledTool: 'add_status',
        resource: AT_THE_DOOR,
        amount: 1,
      }),
      onceIn(5, 'seance_incense_lit', '香炉还烫'),
    ],
  }),
  attack({
    id: 'seance_chant',
    name: '念小名',
    summary: '她念的是亡者的小名，对方却差点答应。点着的香提早一回合烧完。',
    ce: 16,
    damage: 20,
    scaling: 'careful',
    aim: 'area',
    risk: 'low',
    weight: 3,
    atomic: [tool('advance_timer', { timerId: INCENSE, amount: 1 })],
  }),
  attack({
    id: 'seance_extra_bowl',
    name: '多摆一副碗筷',
    summary: '她问对方有没有忌口，说以后用得上。命中本人后对方伤害降低 12%，到下一回合为止。',
    ce: 18,
    damage: 18,
    scaling: 'careful',
    aim: 'area',
    risk: 'low',
    tags: ['压制'],
    effects: [opponentStatus({ id: 'seanceChill', label: '后颈发凉', rounds: 2, outgoingScale: 0.88 })],
  }),
  summon({
    id: 'seance_be_seated',
    name: '请坐',
    summary:
      '孙子抬起头，叫了她一声小姑娘。客人到门口时：换下孙子，登场一击，三回合内替你挡下攻击，每回合重击。',
    ce: 44,
    ap: 2,
    damage: 28,
    scaling: 'careful',
    aim: 'area',
    unit: { id: GUEST, name: '客人', hp: 90, damage: 26, block: 8, guard: 30, rounds: 3 },
    risk: 'high',
    weight: 6,
    tags: ['掩护'],
    atomic: [
      tool('require_status', {
        statusId: AT_THE_DOOR,
        consumeAfterUse: true,
        reason: '香还没有烧完',
        ...FINISHER,
      }),
      tool('recall_summon', { summonId: GRANDSON }),
    ],
  }),
]);
