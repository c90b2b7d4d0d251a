// 布伦沃, 68 years on: what he once swallowed has settled, and the 黑闪 comes when he asks.
import { attack, defense, family, tacticalStock } from '../form.ts';

const SEDIMENT = tacticalStock('cursedObjectSediment');

export default family(
  'tahlix_after68_black_flash',
  [
    attack({
      id: 'ravokai_black_flash',
      name: '洛瓦凯黑闪',
      summary: '他打完揉了揉腰，楼晃了晃。体势越足打得越重，每命中一次再重一点，并回复当前体势和咒力的 4%。',
      // The rule puts its own damage in place of this one, which only the CPU reads.
      ce: 44,
      damage: 46,
      scaling: 'fist',
      aim: 'melee',
      weight: 6,
      only: ['tahlix_brenvoch_after68'],
      hitModifier: 0.15,
      tags: ['体术', '近身', '黑闪'],
      special: {
        effects: {
          ravokaiBlackFlash: true,
          ravokaiBlackFlashBaseHpRatio: 0.06,
          ravokaiBlackFlashGrowthPerHit: 0.01,
          ravokaiBlackFlashMaxHpRatio: 0.12,
          ravokaiBlackFlashHpHealCurrentRatio: 0.04,
        },
      },
    }),
    defense({
      id: 'tahlix_after68_settle',
      name: '坐着沉淀',
      summary: '年轻时吞下去的东西，体检报告上另起了一页。格挡 24，沉淀咒物 +2。',
      ce: 24,
      block: 24,
      weight: 5,
      tags: ['防御', '资源'],
      special: SEDIMENT.gains(2),
    }),
    defense({
      id: 'tahlix_after68_old_remedy',
      name: '反领域偏方',
      summary: '教他这一手的人，孙子也退休了。加重对方的领域负荷，沉淀越多越重；格挡 24，消耗 1 层沉淀咒物。',
      ce: 22,
      block: 24,
      weight: 6,
      domainPressure: 8,
      tags: ['防御', '格挡'],
      special: SEDIMENT.costs(1),
    }),
    attack({
      id: 'tahlix_after68_half_and_half',
      name: '半人半咒的手',
      summary: '指纹锁有时候认得它。命中后沉淀咒物 +1；每层沉淀让这一拳的伤害提高 6.5%。',
      ce: 30,
      damage: 18,
      scaling: 'fist',
      aim: 'melee',
      weight: 4,
      hitModifier: 0.15,
      tags: ['体术', '近身'],
      special: SEDIMENT.gainsOnHit(1),
    }),
    attack({
      id: 'tahlix_after68_cash_out',
      name: '异常兑现',
      summary: '六十八年没舍得用，今天看了一眼保质期。消耗 3 层沉淀咒物，无视 30% 防御。',
      ce: 80,
      ap: 2,
      damage: 44,
      scaling: 'fist',
      aim: 'melee',
      risk: 'high',
      weight: 5,
      hitModifier: 0.2,
      tags: ['体术', '近身', '爆发'],
      requirements: { domainActive: 'any' },
      special: { ...SEDIMENT.costs(3), blockIgnoreRatio: 0.3 },
    }),
  ],
  // With the family's name among its tags, each card would be explained as opening a window for the 黑闪.
  [],
);
