// What the form of a domain means in numbers, and in a sentence for the player.
import { roundStored } from '../../base/numbers.ts';
import type { DomainBarrier, DomainBarrierModifiers } from '../types.ts';
import {
  DUEL_DOMAIN_BARRIER_LABELS,
  DUEL_DOMAIN_COMPLETION_LABELS,
  DUEL_DOMAIN_SWITCH_LABELS,
} from '../vocabulary.ts';
import { type BarrierKind, getBarrierKind, isIncomplete } from './barrier.ts';

/**
 * Every form that holds multiplies in, so the scales stack where getBarrierKind would settle on a
 * single kind. A rule barrier that is also incomplete, with the usual behaviour, starts from 'low'
 * at 0.42 and a load of 1.25: its sure hit becomes 0.42 × 0.55 × 0.25 = 0.05775 and its load 1.25
 * × 1.08 = 1.35, before rounding. Escape, break risk and yields pass through unscaled.
 */
export function getDuelDomainBarrierModifiers(barrier: DomainBarrier): DomainBarrierModifiers {
  const { barrierType, domainCompletion, domainSwitchability, barrierBehavior: behavior } = barrier;
  const forms = FORM_FACTORS.filter(({ holds }) => holds(barrier));
  // A form that lacks the key counts as 1 and leaves the product alone; when no form holds, the
  // start itself is rounded and returned. Rounding waits until the product is whole, so stacked
  // factors do not gather rounding errors.
  const scale = (start: number, key: keyof Factors): number =>
    roundStored(
      forms.reduce((product, form) => product * (form[key] ?? 1), start),
      3,
    );
  return {
    barrierType,
    domainCompletion,
    domainSwitchability,
    escapeDifficulty: behavior.escapeDifficulty,
    externalBreakRisk: behavior.externalBreakRisk,
    physicalBreakScale: behavior.counterplayModifier.physicalBreak,
    counterplayScale: { ...behavior.counterplayModifier },
    domainLoadScale: scale(behavior.domainLoadModifier || 1, 'load'),
    sureHitScale: scale(SURE_HIT_SCALES.get(behavior.sureHitStability) ?? 0.82, 'sureHit'),
    pressureScale: scale(1, 'pressure'),
    manualAttackScale: scale(1, 'manualAttack'),
  };
}

export type DomainBarrierSummary = Record<'shape' | 'completion' | 'switchability' | 'risk' | 'hint', string>;

export function getDuelDomainBarrierSummary(barrier: DomainBarrier): DomainBarrierSummary {
  const { escapeDifficulty, externalBreakRisk } = barrier.barrierBehavior;
  return {
    shape: DUEL_DOMAIN_BARRIER_LABELS[barrier.barrierType],
    completion: DUEL_DOMAIN_COMPLETION_LABELS[barrier.domainCompletion],
    switchability: DUEL_DOMAIN_SWITCH_LABELS[barrier.domainSwitchability],
    risk: `${escapeDifficulty} escape / ${externalBreakRisk} break`,
    hint: getDuelDomainBarrierRiskHint(barrier),
  };
}

/**
 * Only one sentence can show, so here the kind decides: an open domain that is also incomplete
 * gets the open hint, although its numbers take the factors of both rows.
 */
export function getDuelDomainBarrierRiskHint(barrier: DomainBarrier): string {
  return RISK_HINTS[getBarrierKind(barrier)];
}

/**
 * A profile may write its own word for stability, so the keys are plain strings, and a word
 * outside these four scales like 'medium', at 0.82.
 */
const SURE_HIT_SCALES: ReadonlyMap<string, number> = new Map([
  ['low', 0.42],
  ['medium', 0.82],
  ['high', 1],
  ['extreme', 1.12],
]);

type Factors = Partial<Record<'sureHit' | 'pressure' | 'manualAttack' | 'load', number>>;

/** Every row that holds counts. */
const FORM_FACTORS: readonly (Factors & { holds(barrier: DomainBarrier): boolean })[] = [
  { holds: ({ barrierType }) => barrierType === 'open_barrier', pressure: 1.18, manualAttack: 1.08 },
  { holds: isIncomplete, sureHit: 0.55, pressure: 0.9, load: 1.08 },
  {
    holds: ({ barrierType }) => barrierType === 'rule_barrier',
    sureHit: 0.25,
    pressure: 0.55,
    manualAttack: 0.65,
  },
  { holds: ({ domainCompletion }) => domainCompletion === 'unstable', load: 1.12 },
];

const RISK_HINTS: Readonly<Record<BarrierKind, string>> = {
  open: '开放领域不能简单依靠破坏结界壳解除压制；反必中手段只能削弱必中组件。',
  incomplete: '未完成领域的必中稳定度较低，但领域负荷更不稳定，也更容易被反制撬动。',
  rule: '规则型领域重点不是直接伤害，而是规则子阶段是否成立。',
  closed: '封闭领域可通过领域对抗、简易领域、萦霜匣等标准防线削弱。',
  other: '领域形态信息不足，按通用候选规则处理。',
};
