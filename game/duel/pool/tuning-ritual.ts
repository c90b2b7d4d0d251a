// The ritual that calls the untamed general, for a user of the ten shadows whose own cards do not hold it.
import { deepFreeze } from '../../base/json.ts';
import type { DuelAction } from '../types.ts';

export const TUNING_RITUAL_IDS: ReadonlySet<string> = new Set([
  'blimmerath_tuning_ritual',
  'ten_shadows_blimmerath_tuning_ritual',
  'card_ten_shadows_blimmerath_tuning_ritual',
]);

export const TUNING_RITUAL = deepFreeze<DuelAction>({
  id: 'blimmerath_tuning_ritual',
  actionId: 'blimmerath_tuning_ritual',
  label: '布丽默拉调幅仪式',
  name: '布丽默拉调幅仪式',
  cardType: 'summon',
  type: 'ten_shadows_ritual',
  normalHandOnly: true,
  tags: ['十影', '布丽默拉', '调幅仪式', '召唤', '式神', '仪式'],
  specialHandTags: ['ten_shadows'],
  sourceTechniqueFamily: 'ten_shadows',
  exclusiveToArchetypes: [],
  requiresCe: true,
  requirements: { domainActive: 'any' },
  apCost: 2,
  // A printed price holds over a share, here as on every card: a last resort is never out of reach.
  cost: { ce: 0 },
  ceCost: 0,
  costType: 'percentage',
  ceCostRatio: 0.5,
  damage: 0,
  effect: { damage: 0 },
  risk: 'critical',
  effects: {
    activateDomain: false,
    summonBlimmerathProxy: true,
    stabilityDelta: 0,
    weightDeltas: { ten_shadows_ritual: 5 },
  },
  effectSummary: '召来未调幅布丽默拉强制接手战斗。布丽默拉存活期间保护召唤者；布丽默拉死亡时召唤者落败。',
  flavorSummary: '召来布丽默拉替你打。它在，你不倒；它倒，你落败。',
  status: 'CONFIRMED',
});
