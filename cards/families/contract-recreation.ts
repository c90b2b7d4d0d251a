// 威克霍维: what was paid for once can be had again on its receipt. Small things at once, or a house for the patient.
// The rules know what the six cards of the family cost and bring in 契约票据.
import {
  attack,
  changeResource,
  defense,
  family,
  hurtLater,
  onceIn,
  oncePerBattle,
  opponentStatus,
  summon,
  support,
} from '../form.ts';

/**
 * No field of these six cards holds a number of tickets. The summaries repeat what the rules
 * charge, so the two must be kept in step by hand. `recontract_excavator` is hired for three
 * rounds but offered once in four, so one hire has ended before the next can begin.
 * `recontract_five_star_resort_week` costs no `ce` and brings 40, which is why it carries
 * `oncePerBattle`. Against an unfinished domain of the named kind the house does 80 × 1.5 = 120
 * and counts as a sure hit.
 */
const receipts = family('contract_recreation', [
  defense({
    id: 'recontract_receipt_stock',
    name: '翻票夹',
    summary: '蓝的是交通，黄的是餐饮，厚得能挡刀。格挡 36，契约票据 +3。',
    ce: 12,
    block: 36,
    weight: 5,
    tags: ['收据', '防御', '支援'],
  }),
  attack({
    id: 'recontract_kitchen_knife',
    name: '菜刀一把',
    summary: '小票上写着买一送一。消耗 1 张票据；命中后赠品下一回合送到，对方再失去 6 点体势。',
    ce: 10,
    damage: 28,
    scaling: 'careful',
    aim: 'shot',
    risk: 'low',
    tags: ['菜刀'],
    atomic: [hurtLater({ label: '赠品', rounds: 1, damage: 6 })],
  }),
  attack({
    id: 'recontract_santana_sedan',
    name: '二手轿车',
    summary: '车主说从没出过事故，到刚才为止是真的。消耗 2 张票据。',
    ce: 20,
    damage: 40,
    scaling: 'careful',
    aim: 'shot',
    stabilityDamage: 8,
    tags: ['轿车'],
  }),
  summon({
    id: 'recontract_excavator',
    name: '挖掘机',
    summary: '租期三回合，不含司机。消耗 3 张票据：它替你挡下攻击，每回合挖对方一铲。每四回合一次。',
    ce: 28,
    unit: { id: 'recontract_excavator_unit', hp: 70, damage: 15, guard: 20, rounds: 3 },
    tags: ['挖掘机', '掩护'],
    atomic: [onceIn(4, 'recontract_digger_hired', '挖掘机已租出')],
  }),
  support({
    id: 'recontract_five_star_resort_week',
    name: '海边七日游',
    summary:
      '他闭了一下眼，再睁开时晒黑了。每场一次，消耗 4 张票据，回复体势和 40 点咒力；被贴身压制时不能用。',
    ce: 0,
    healing: 44,
    tags: ['度假', '治疗', '回复'],
    requirements: { blocksOnHardClosePressure: true },
    effects: [changeResource('ce', 40)],
    atomic: [oncePerBattle('recontract_holiday', '年假用完')],
  }),
  attack({
    id: 'recontract_detached_house',
    name: '独栋带院',
    summary: '两层，朝南，从天上交房，贷款还剩二十九年。消耗 5 张票据；对未完成的十影领域伤害提高 50%。',
    ce: 44,
    ap: 2,
    damage: 80,
    scaling: 'careful',
    aim: 'area',
    risk: 'high',
    weight: 6,
    tags: ['房屋'],
    requirements: { domainActive: 'any' },
    special: {
      specialResolution: {
        unfinishedTenShadowsDomainRule: {
          damageMultiplier: 1.5,
          treatedAsSureHit: true,
          reason: '影子接住了整栋房子，重量算在主人身上',
        },
      },
    },
  }),
]);

/**
 * This card stands in a family of its own and states its ticket itself, in `contractTicketGain`;
 * here the number can be changed on the spot, together with the summary. The lowered hit rate
 * covers the current round and the next.
 */
const invoice = family('recontract_icon', [
  attack({
    id: 'recontract_ask_for_invoice',
    name: '麻烦开票',
    summary: '计算器拍在对方脸上，问抬头写什么。契约票据 +1；命中本人后对方命中降低 8%，到下一回合为止。',
    ce: 14,
    damage: 24,
    scaling: 'careful',
    aim: 'shot',
    risk: 'low',
    weight: 4,
    tags: ['票据', '牵制'],
    special: { contractTicketGain: 1 },
    effects: [
      opponentStatus({ id: 'recontractPuzzled', label: '在想税号', rounds: 2, hitRateModifier: -0.08 }),
    ],
  }),
]);

/**
 * The loader takes one flat list from a file, so both families are spread into it.
 */
export default [...receipts, ...invoice];
