// The slashes of the gauntlet's boss. They are made for the moment: those of his shrine follow the challenger's HP,
// the round and his own HP, and the world slash is always enough to kill.
import { clamp } from '../../base/numbers.ts';
import type { DuelAction, DuelBattle, DuelEffects, DuelResource, EffectNumbers } from '../types.ts';

interface ShrineSlash {
  /** Its share of the challenger's HP at full scale, the bounds of that, and a last factor. */
  size: { share: number; least: number; most: number; factor: number };
  numbers: EffectNumbers;
  card: DuelAction & { label: string; ceCost: number; tags: string[] };
}

const CUT = {
  apCost: 1,
  damageType: 'technique',
  scalingProfile: 'burst',
  accuracyProfile: 'technique_projectile',
} as const;

const summaryOfCut = (label: string): string =>
  `卡维特第一命汀瑞坎「${label}」：前6回合伤害至少减半，随后逐步回升；伤害仍随摩沃恩血量呈中段较高、开局与残血较低的分布，CE消耗进一步提高以避免连续复读。`;

const SHRINE_SLASHES: readonly ShrineSlash[] = [
  {
    size: { share: 0.16, least: 22, most: 96, factor: 1.2 },
    numbers: { stabilityDamage: 8 },
    card: {
      ...CUT,
      id: 'karvelt_first_life_dismantle',
      actionId: 'dismantle_pressure',
      label: '解',
      tags: ['解', '斩击', 'shrine', 'dismantle'],
      ceCost: 64,
      baseHitRate: 0.84,
      risk: 'medium',
      weight: 760,
      effectSummary: summaryOfCut('解'),
      logTemplate: '摩沃恩以「解」切开挑战者的防线。',
    },
  },
  {
    size: { share: 0.21, least: 30, most: 120, factor: 1.2 },
    numbers: { stabilityDamage: 12 },
    card: {
      ...CUT,
      id: 'karvelt_first_life_cleave',
      actionId: 'cleave_adaptation',
      label: '捌',
      tags: ['捌', '斩击', 'shrine', 'cleave'],
      ceCost: 82,
      baseHitRate: 0.78,
      risk: 'high',
      weight: 735,
      effectSummary: summaryOfCut('捌'),
      logTemplate: '摩沃恩以「捌」贴合咒力强度落下斩击。',
    },
  },
  {
    size: { share: 0.28, least: 42, most: 170, factor: 2 },
    numbers: { stabilityDamage: 16, domainPressure: 10 },
    card: {
      id: 'karvelt_first_life_furnace',
      actionId: 'feature_shrine_119',
      label: '灶·开',
      tags: ['灶·开', '灶开', '火炎', 'shrine', 'furnace'],
      apCost: 2,
      ceCost: 82,
      damageType: 'domain',
      scalingProfile: 'techniquePower + control',
      accuracyProfile: 'technique_area',
      baseHitRate: 0.58,
      hitRateModifier: -0.08,
      risk: 'critical',
      weight: 780,
      effectSummary:
        '卡维特第一命汀瑞坎「灶·开」：前6回合伤害至少减半，随后逐步回升；一阶段高热爆发仍在中段博弈期更强，开局与残血阶段更低。',
      logTemplate: '摩沃恩开炉，火炎吞向挑战者。',
    },
  },
];

/** He holds back at first, and less with every few rounds. */
const ROUND_SCALES = [
  { upTo: 3, scale: 0.42 },
  { upTo: 6, scale: 0.5 },
  { upTo: 8, scale: 0.58 },
  { upTo: 10, scale: 0.66 },
  { upTo: 12, scale: 0.74 },
];
const LATE_ROUND_SCALE = 0.82;

/** He is at his strongest in the middle of his life. */
const HP_SCALES = [
  { from: 0.82, scale: 0.72 },
  { from: 0.58, scale: 0.88 },
  { from: 0.32, scale: 1 },
  { from: 0.18, scale: 0.74 },
];
const DYING_HP_SCALE = 0.55;

/** The family of all its forms, and whoever may hold them has it. */
export const WORLD_SLASH = 'World Slash';

/** The first falls at once. Later ones are bound: announced a turn ahead in his first life, at once in the second. */
export type WorldSlashForm = 'immediate' | 'announced' | 'bound';

const BOUND = {
  id: 'karvelt_bound_world_slash',
  label: '束缚世界斩',
  baseHitRate: 0.7,
  weight: 980,
} as const;
const KILLS_NOW: DuelEffects = { instantKillOnHit: true, karveltImmediateWorldSlash: true };

const WORLD_SLASHES: Record<WorldSlashForm, DuelAction & { label: string; effects: DuelEffects }> = {
  immediate: {
    id: 'karvelt_world_slash',
    label: '世界斩',
    tags: [WORLD_SLASH, '斩击', '终结'],
    instantKillOnHit: true,
    effects: KILLS_NOW,
    weight: 999,
    effectSummary: '强制击杀当前挑战者。',
    logTemplate: '摩沃恩挥出世界斩。',
  },
  announced: {
    ...BOUND,
    tags: [WORLD_SLASH, '束缚', '延迟终结'],
    instantKillOnHit: false,
    effects: { karveltBoundWorldSlash: true },
    effectSummary: '本回合摆出世界斩手势；下一回合以 70% 命中率强制击杀当前挑战者。',
    logTemplate: '摩沃恩摆出了世界斩的手势。',
  },
  bound: {
    ...BOUND,
    tags: [WORLD_SLASH, '束缚', '即时终结'],
    instantKillOnHit: true,
    effects: { ...KILLS_NOW, karveltSecondLifeBoundWorldSlash: true },
    effectSummary: '第二命束缚世界斩：本回合立即结算，至少间隔一回合才能再次使用。',
    logTemplate: '摩沃恩以束缚世界斩斩断目标。',
  },
};

const EVERY_SLASH = {
  cardType: 'technique',
  costType: 'flat',
  evasionAllowed: true,
  status: 'CONFIRMED',
} as const;

export function buildShrineSlashes(
  boss: DuelResource,
  challenger: DuelResource,
  battle: DuelBattle,
): DuelAction[] {
  const scale = getKarveltFirstLifeShrineDamageScale(boss, battle);
  return SHRINE_SLASHES.map(({ size: { share, least, most, factor }, numbers, card }) => {
    const damage = Math.round(clamp(Math.round(hpToCut(challenger) * share * scale), least, most) * factor);
    const printed = { ...numbers, damage };
    return {
      ...EVERY_SLASH,
      ...card,
      ...printed,
      name: card.label,
      type: 'karvelt_first_life_shrine',
      tags: ['汀瑞坎', '凯维斯坦', '摩沃恩', ...card.tags],
      specialHandTags: ['shrine'],
      cost: { ce: card.ceCost },
      effect: printed,
      effects: { ...printed },
    };
  });
}

export function buildWorldSlash(form: WorldSlashForm, challenger: DuelResource): DuelAction {
  const card = WORLD_SLASHES[form];
  const damage = Math.max(0, challenger.hp) + 999;
  return {
    ...EVERY_SLASH,
    ...card,
    actionId: card.id,
    type: card.id,
    name: card.label,
    specialHandTags: [WORLD_SLASH],
    apCost: 1,
    cost: { ce: 0 },
    ceCost: 0,
    damage,
    effect: { damage },
    effects: { ...card.effects, damage },
    damageType: 'hp',
    scalingProfile: 'none',
    accuracyProfile: 'world_slash',
    killTemplate: '世界斩抹杀',
    risk: 'critical',
    rarity: 'legendary',
  };
}

/** No block stops it. So he keeps it for those who have lost half of their 体势, and whoever guards in time is spared. */
export function isRipeForWorldSlash({ hp, maxHp }: DuelResource): boolean {
  return hp < maxHp / 2;
}

export const isWorldSlash = ({ specialHandTags = [] }: DuelAction): boolean =>
  specialHandTags.includes(WORLD_SLASH);

/** Played cards stay in the hand. Of these the boss holds only the one that is offered now, if any. */
export function isSpentWorldSlash(card: DuelAction, offered?: WorldSlashForm): boolean {
  return isWorldSlash(card) && (!offered || WORLD_SLASHES[offered].id !== card.id);
}

function getKarveltFirstLifeShrineDamageScale({ hp, maxHp }: DuelResource, { round }: DuelBattle): number {
  const hpRatio = hp / Math.max(1, maxHp);
  const byRound = ROUND_SCALES.find(({ upTo }) => round <= upTo)?.scale ?? LATE_ROUND_SCALE;
  const byHp = HP_SCALES.find(({ from }) => hpRatio >= from)?.scale ?? DYING_HP_SCALE;
  return byRound * byHp;
}

const hpToCut = ({ hp, maxHp }: DuelResource): number => Math.max(1, hp || maxHp);
