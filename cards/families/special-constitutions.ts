// What a body brings by itself. These come on top of a fighter's own cards, so they weigh little.
import {
  attack,
  below,
  defense,
  FINISHER,
  family,
  needs,
  needsStatus,
  onceIn,
  oncePerBattle,
  payHp,
  selfStatus,
  slowRecovery,
  support,
} from '../form.ts';

/**
 * Groups cards by the body that brings them: cursed flesh, the awakening, the lent vessel and the
 * half curse. The groups share no state with each other. Within them, gates on health, cooldowns
 * and once-per-battle keys decide when a card may be played. Only the half curse forms a
 * combination, through this status and its counterpart.
 */
const HUMAN_HALF = { id: 'halfCurseHuman', label: '人的一半', rounds: 3 };
/**
 * The halves carry no modifiers and serve as marks for 意见一致. Three rounds let them be played on
 * different turns: the human half in round 1 and the cursed half in round 3 still overlap.
 */
const CURSED_HALF = { id: 'halfCurseCursed', label: '咒的一半', rounds: 3 };

/**
 * 再长一只 depends on the share of health, not the amount: at 150 of 200 the ratio is 0.75 and the
 * gate is open. 残秽扭曲 promises to ignore 25% of defence without a blockIgnoreRatio; it carries the
 * source 穿透攻击, like other cards with that promise, so the source and the text belong together.
 * 纸钱开路 is limited to one fighter, though the rest of the family is not.
 */
const curseBody = family('special_constitution_curse_body', [
  support({
    id: 'curse_positive_energy_shell',
    name: '正能量外壳',
    summary: '别人的好意，它隔着壳收。每层外壳挡下一次正能量祓除，最多两层。花费咒力上限的 20%，加一层。',
    // The rule puts its own price in place of this one.
    ce: 80,
    tags: ['咒灵'],
    guaranteed: true,
    special: { specialConstitutionEffect: 'curse_positive_energy_shell' },
  }),
  support({
    id: 'curse_regen_candidate',
    name: '再长一只',
    summary: '掉在地上的那只手，它没有捡。回复约 24 点体势。体势不到八成时可用，每四回合一次。',
    ce: 34,
    healing: 24,
    tags: ['咒灵', '回复'],
    atomic: [
      needs(below('self.hpRatio', 0.8), '手还都在', FINISHER),
      onceIn(4, 'curse_regen_rest', '新长的还软'),
    ],
  }),
  attack({
    id: 'curse_miasma',
    name: '咒力瘴气',
    summary: '花店里的花没有枯，只是都转过去了。命中本人后对方本回合的咒力回流减少约三成。',
    ce: 22,
    damage: 22,
    scaling: 'careful',
    aim: 'area',
    risk: 'low',
    hitModifier: 0.06,
    tags: ['咒灵', '瘴气'],
    effects: [slowRecovery(0.75)],
  }),
  attack({
    id: 'residue_distortion',
    name: '残秽扭曲',
    summary: '脚印走到墙边，从背后走了出来。很难躲开，无视 25% 防御。',
    ce: 26,
    damage: 26,
    scaling: 'careful',
    aim: 'shot',
    source: '穿透攻击',
    risk: 'low',
    hitModifier: 0.18,
    tags: ['咒灵', '残秽'],
  }),
  attack({
    id: 'smallpox_paper_money',
    name: '纸钱开路',
    summary: '纸钱先撒到对方脚边，人还没有走。格挡 42，不开领域也能用。',
    ce: 24,
    damage: 52,
    block: 42,
    scaling: 'careful',
    aim: 'area',
    weight: 4,
    tags: ['咒灵', '防御', '格挡'],
    only: ['smallpox_deity_velin'],
  }),
  defense({
    id: 'domain_instinct_resistance',
    name: '领域本能反抗',
    summary: '它不懂什么是结界，只是不喜欢这里。格挡 14；往外顶，加重对方的领域负荷。',
    ce: 18,
    block: 14,
    domainPressure: 6,
    tags: ['咒灵', '防御'],
  }),
]);

/**
 * The condition is written out with <= because exactly half must count: 100 of 200 gives 0.5 and
 * opens the gate. The lasting changes in the text hang on the specialConstitutionEffect name,
 * while the block of 30 is ordinary card data.
 */
const physicalTyrant = family('special_constitution_physical_tyrant', [
  defense({
    id: 'physical_tyrant_awakening',
    name: '二次觉醒',
    summary:
      '流到一半的血，让他想起来可以认真。格挡 30；此后受伤减少 10%，对体术闪避提高 15%。体势降到一半时可用一次。',
    ce: 0,
    block: 30,
    weight: 5,
    tags: ['防御', '增益'],
    special: { specialConstitutionEffect: 'physical_tyrant_awakening' },
    // The rule refuses it by itself; these gates keep it out of the hand meanwhile.
    atomic: [
      needs(
        { source: 'self.hpRatio', operator: '<=', threshold: 0.5 },
        '体势降至50%或以下时才能觉醒',
        FINISHER,
      ),
      oncePerBattle('physical_tyrant_awake', '认真了'),
    ],
  }),
]);

/**
 * It costs no ce, so the once-per-battle gate is what limits it here, not the price. The slash is
 * ordinary attack data; the rest of the text, from the borrowed technique to the collapse, hangs
 * on the specialConstitutionEffect name.
 */
const superVessel = family('special_constitution_super_vessel', [
  // It strikes as well, or the CPU would never call him.
  attack({
    id: 'super_vessel_morvane_appeal',
    name: '换他来',
    summary:
      '他说只借一会儿。每场一次：一记躲不开的斩击，咒力总量升三级，得到他的术式和领域；五回合后肉体崩坏，伤害只剩两成，受伤四倍。',
    ce: 0,
    damage: 34,
    scaling: 'raw',
    aim: 'shot',
    sureHit: true,
    risk: 'high',
    tags: ['增益', '斩击', '受肉'],
    special: { specialConstitutionEffect: 'super_vessel_morvane_appeal' },
    atomic: [oncePerBattle('super_vessel_lent', '身体已借出')],
  }),
]);

/**
 * The halves may come in either order, since each sets its own status and 意见一致 checks them
 * separately; the separate reasons tell the player which one is missing. The human half heals
 * about 8 and the cursed half takes 6, so playing both roughly pays for itself in health.
 */
const halfCurse = family('special_constitution_half_curse', [
  defense({
    id: 'half_curse_human_half',
    name: '随母亲',
    summary: '怕疼，会躲，记得带创可贴。格挡 30，回复约 8 点体势；三回合内算作用过人的一半。',
    ce: 20,
    block: 30,
    healing: 8,
    tags: ['防御', '回复'],
    effects: [selfStatus(HUMAN_HALF)],
  }),
  attack({
    id: 'half_curse_cursed_half',
    name: '随另一位',
    summary: '户口本上那一栏空着，手肘多一个关节。付出 6 点体势；三回合内算作用过咒的一半。',
    ce: 16,
    damage: 36,
    scaling: 'careful',
    aim: 'shot',
    effects: [payHp({ points: 6 }), selfStatus(CURSED_HALF)],
  }),
  attack({
    id: 'half_curse_both_halves',
    name: '意见一致',
    summary: '两半从小吵到大，今天都讨厌同一个人。躲不开。人的一半和咒的一半都用过，才能打出。',
    ce: 46,
    damage: 50,
    scaling: 'careful',
    aim: 'shot',
    sureHit: true,
    risk: 'high',
    atomic: [
      needsStatus('self', HUMAN_HALF.id, '人的一半还没有表态', FINISHER),
      needsStatus('self', CURSED_HALF.id, '咒的一半还没有表态', FINISHER),
    ],
  }),
]);

/**
 * This is the module's only export, so a new family must be spread in here to be seen by the rest
 * of the program.
 */
export default [...curseBody, ...physicalTyrant, ...superVessel, ...halfCurse];
