// The seven tactics under which a side can fight, in the order of their buttons. A tactic says only where it
// differs: a missing factor is 1, a missing bonus 0.
import { memberOf } from '../../base/lists.ts';

const TACTIC_IDS = ['balanced', 'assault', 'technique', 'domain', 'counter', 'delay', 'finish'] as const;
export type DuelTacticId = (typeof TACTIC_IDS)[number];

export interface DuelTactic {
  id: DuelTacticId;
  label: string;
  /** Stands on the button. */
  description: string;

  /** What the events of a round lean towards; a risk above 0 can backfire. */
  initiative: number;
  technique: number;
  melee: number;
  domain: number;
  counter: number;
  sustain: number;
  finisher: number;
  risk: number;

  action: {
    damageScale?: number;
    ceCostScale?: number;
    healingScale?: number;
    blockScale?: number;
    hitRateBonus?: number;
  };
  defense: { incomingDamageScale?: number; evasionBonus?: number };
  /** Factors for some actions only. */
  category?: {
    /** For techniques and domains. */
    techniqueDamageScale?: number;
    techniqueHitRateBonus?: number;
    meleeDamageScale?: number;
    /** For domains, and for everything else. */
    domainDamageScale?: number;
    otherDamageScale?: number;
    domainLoadScale?: number;
    domainPressureScale?: number;
    /** Stands in place of the tactic's own factor. */
    counterDamageScale?: number;
    /** Before the finish window opens, and once it is open. */
    earlyDamageScale?: number;
    lateDamageScale?: number;
  };
}

const balanced: DuelTactic = {
  id: 'balanced',
  label: '稳扎稳打',
  description: '伤害-3%，承伤-8%，命中/闪避+4%，CE消耗-5%，治疗/格挡+8%',
  ...leanings(0, 0, 0, 0, 0, 0, 0, 0),
  action: { damageScale: 0.97, ceCostScale: 0.95, healingScale: 1.08, blockScale: 1.08, hitRateBonus: 0.04 },
  defense: { incomingDamageScale: 0.92, evasionBonus: 0.04 },
};

export const DUEL_TACTICS: readonly Readonly<DuelTactic>[] = Object.freeze([
  balanced,
  {
    id: 'assault',
    label: '抢攻压制',
    description: '伤害+25%，命中+6%，承伤+20%，闪避-4%，CE消耗+10%',
    ...leanings(2.1, 0.2, 1.1, 0, -0.3, -0.4, 0.4, 1.2),
    action: { damageScale: 1.25, ceCostScale: 1.1, hitRateBonus: 0.06 },
    defense: { incomingDamageScale: 1.2, evasionBonus: -0.04 },
  },
  {
    id: 'technique',
    label: '术式主导',
    description: '术式/领域牌伤害+28%、命中+6%，近战伤害-15%，CE消耗+12%',
    ...leanings(0.2, 2.1, -0.4, 0.5, 0, 0, 0.2, 0.5),
    action: { ceCostScale: 1.12 },
    defense: {},
    category: { techniqueDamageScale: 1.28, techniqueHitRateBonus: 0.06, meleeDamageScale: 0.85 },
  },
  {
    id: 'domain',
    label: '抢领域',
    description: '领域牌伤害+32%，领域负荷-18%，领域压力+32%，非领域伤害-12%，CE消耗+12%',
    ...leanings(-0.2, 0.8, -0.7, 3, -0.2, 0, 0.4, 0.8),
    action: { ceCostScale: 1.12 },
    defense: {},
    category: {
      domainDamageScale: 1.32,
      otherDamageScale: 0.88,
      domainLoadScale: 0.82,
      domainPressureScale: 1.32,
    },
  },
  {
    id: 'counter',
    label: '反制拆招',
    description: '承伤-30%，闪避+10%，反制牌伤害+22%，其他伤害-12%，命中-3%',
    ...leanings(-0.4, 0.2, 0, 0.2, 2.2, 0.4, -0.2, -0.2),
    action: { damageScale: 0.88, hitRateBonus: -0.03 },
    defense: { incomingDamageScale: 0.7, evasionBonus: 0.1 },
    category: { counterDamageScale: 1.22 },
  },
  {
    id: 'delay',
    label: '拖入消耗',
    description: 'CE消耗-12%，承伤-18%，治疗+30%，格挡+25%，伤害-15%',
    ...leanings(-0.9, 0, -0.2, 0.1, 0.4, 2.3, -0.5, -0.4),
    action: { damageScale: 0.85, ceCostScale: 0.88, healingScale: 1.3, blockScale: 1.25 },
    defense: { incomingDamageScale: 0.82 },
  },
  {
    id: 'finish',
    label: '赌命收割',
    description: '前期伤害-10%；R3起或敌方体势≤40%时伤害+40%；承伤+25%，CE消耗+18%，命中-5%',
    ...leanings(0.4, 0.6, 0.5, 0.2, -0.5, -0.7, 3, 1.8),
    action: { ceCostScale: 1.18, hitRateBonus: -0.05 },
    defense: { incomingDamageScale: 1.25 },
    category: { earlyDamageScale: 0.9, lateDamageScale: 1.4 },
  },
]);

/** For an id from a form, a store or a peer: an unknown one fights steadily. */
export function readTacticId(value: unknown): DuelTacticId {
  return memberOf(TACTIC_IDS, value) ?? 'balanced';
}

export function getDuelTacticDefinition(id: DuelTacticId): Readonly<DuelTactic> {
  return DUEL_TACTICS.find((tactic) => tactic.id === id) ?? balanced;
}

function leanings(
  initiative: number,
  technique: number,
  melee: number,
  domain: number,
  counter: number,
  sustain: number,
  finisher: number,
  risk: number,
) {
  return { initiative, technique, melee, domain, counter, sustain, finisher, risk };
}
