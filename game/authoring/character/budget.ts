// What a card and a character are worth in points, and how many their risk and their grade allow.
import { readKey } from '../../base/json.ts';
import { roundStored, sum } from '../../base/numbers.ts';
import type { VisibleGradeKey } from '../../base/visible-grades.ts';
import { DUEL_RANKS } from '../../character/ranks.ts';
import { authoredText } from '../../duel/authored.ts';
import { MAX_PENETRATION_RATIO } from './card.ts';
import type {
  CardRisk,
  CardV3Record,
  CharacterBudgetBreakdown,
  CustomCharacterV3Record,
  CustomSummonRecord,
} from './types.ts';

export const CARD_RISK_LIMITS: Readonly<Record<CardRisk, number>> = {
  low: 78,
  medium: 108,
  high: 150,
  critical: 210,
};

export const GRADE_BUDGET_LIMITS: Readonly<Record<VisibleGradeKey, number>> = {
  support: 260,
  grade4: 300,
  grade3: 380,
  grade2: 500,
  semiGrade1: 620,
  grade1: 760,
  semiSpecialGrade1: 860,
  specialGradeLow: 1040,
  specialGrade: 1240,
  specialGradeHigh: 1500,
};

export const MAX_SCALE_TOTAL = 2.4;
/** An ordinary attack deals at least this much. */
export const ATTACK_BASELINE = 30;

export function gradeBudgetLimit(grade: string): number {
  return GRADE_BUDGET_LIMITS[readKey(GRADE_BUDGET_LIMITS, grade) ?? 'grade2'];
}

export function scaleTotal({ scaleWith }: CardV3Record): number {
  return sum(Object.values(scaleWith));
}

/** What the card does, less a credit for what it costs. */
export function cardBudget(card: CardV3Record): number {
  const { power, damage, cost } = card;
  const area = damage.scope === 'aoe' ? 18 : 0;
  const piercing = damage.type === 'real' ? 42 : 45 * damage.penetrationRatio;
  const effects = sum(card.effects.map(({ tool }) => (tool === 'emit_battle_event' ? 1 : 10)));
  const worth = power.attack + 0.82 * power.defense + area + piercing + 18 * scaleTotal(card) + effects;
  return points(Math.max(0, worth - (0.55 * cost.ce.value + 10 * cost.ap)));
}

/** Techniques and the effects of domain and summons cost nothing. */
export function characterBudget(character: CustomCharacterV3Record): CharacterBudgetBreakdown {
  const stats = 7 * sum(Object.values(character.stats).map((rank) => DUEL_RANKS.indexOf(rank)));
  const cards = sum(character.cards.map(cardBudget));
  const summons = sum(character.summons.map(summonBudget));
  const resources = 8 * character.resources.length;
  return {
    stats,
    cards: points(cards),
    summons: points(summons),
    resources,
    total: points(stats + cards + summons + resources),
  };
}

export type NumericBudgetContract = ReturnType<typeof getNumericBudgetContract>;

/** The limits as the AI is told them. The bands are advice: no check holds a card to them. */
export function getNumericBudgetContract(asked?: unknown) {
  const grade = authoredText(asked) || 'grade2';
  return {
    grade,
    totalBudgetLimit: gradeBudgetLimit(grade),
    cardRiskLimits: { ...CARD_RISK_LIMITS },
    attackBands: { normal: [ATTACK_BASELINE, 44], core: [45, 70], finisher: [71, 105] },
    defenseBands: { normal: [24, 45], strong: [46, 75] },
    maximumScaleTotal: MAX_SCALE_TOTAL,
    maximumPenetrationRatio: MAX_PENETRATION_RATIO,
  };
}

function summonBudget({ maxHp, attack, defense, cards }: CustomSummonRecord): number {
  return 0.08 * maxHp + attack + 0.7 * defense + sum(cards.map(cardBudget));
}

const points = (amount: number): number => roundStored(amount, 2);
