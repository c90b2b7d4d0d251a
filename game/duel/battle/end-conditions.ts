// Whether a duel is over, in whose favour and why. There are three ways: a side's HP is gone, a scenario declares
// a result, or the duel runs into its safety cap. Asking changes nothing.
import { state } from '../../state/state.ts';
import { getDuelSurvivalRoundFloor } from '../fighters/round-estimate.ts';
import { getBlimmerathProxyUnit } from '../resources/battlefield.ts';
import type { DuelBattle, DuelBattleEndResult, DuelEnding, DuelResource } from '../types.ts';
import { type DuelEndRules, getDuelEndRules, getDuelSafetyRoundCap } from './end-rules.ts';

type Field = Pick<DuelBattle, 'round' | 'blimmerathProxy' | 'battlefieldUnits'> & {
  resourceState?: Record<'p1' | 'p2', Pick<DuelResource, 'hp'>>;
};
type Declarations = Pick<
  DuelBattle,
  'specialEndCondition' | 'pendingSpecialEndCondition' | 'preferSpecialEndCondition'
>;
/** All that a verdict reads of a battle. */
export type JudgedBattle = Field & Declarations;

export interface EndTerms {
  rules: DuelEndRules;
  /** Before this round, nobody loses for lack of HP. */
  survivalFloor: number;
  debugMode: boolean;
}

export function resolveDuelBattleEnd(battle: DuelBattle): DuelBattleEndResult {
  const survivalFloor = getDuelBattleSurvivalFloor(battle);
  return judgeDuel(battle, { rules: getDuelEndRules(), survivalFloor, debugMode: state.debugMode });
}

/** One fighter's promise to survive keeps the duel open for both. */
function getDuelBattleSurvivalFloor({ left, right }: DuelBattle): number {
  return Math.max(getDuelSurvivalRoundFloor(left), getDuelSurvivalRoundFloor(right));
}

export function judgeDuel(battle: JudgedBattle, terms: EndTerms): DuelBattleEndResult {
  const byHp = checkDuelHpEndCondition(battle, terms.survivalFloor);
  const declared = checkDuelSpecialEndCondition(battle);
  return (
    (battle.preferSpecialEndCondition === true ? (declared ?? byHp) : (byHp ?? declared)) ??
    checkDuelSafetyCap(battle, terms) ?? {
      ended: false,
      endReason: 'ongoing',
      endReasonLabel: getDuelEndReasonLabel('ongoing'),
    }
  );
}

export function checkDuelHpEndCondition(battle: Field, survivalFloor: number): DuelEnding | undefined {
  const { resourceState, round } = battle;
  if (!resourceState || round < survivalFloor) return undefined;
  const isLeftDown = resourceState.p1.hp <= 0 && !getBlimmerathProxyUnit(battle, 'left');
  const isRightDown = resourceState.p2.hp <= 0 && !getBlimmerathProxyUnit(battle, 'right');
  if (isLeftDown && isRightDown)
    return ending('draw', 'both', 'mutual_collapse', '双方体势同时归零，战斗以共同崩溃收束。');
  if (isLeftDown) return ending('right', 'left', 'hp_depleted', '左侧体势归零，无法继续战斗。');
  if (isRightDown) return ending('left', 'right', 'hp_depleted', '右侧体势归零，无法继续战斗。');
  return undefined;
}

export function checkDuelSpecialEndCondition(battle: Declarations): DuelEnding | undefined {
  const declared = battle.specialEndCondition ?? battle.pendingSpecialEndCondition;
  if (declared?.ended !== true) return undefined;
  return ending(
    declared.winnerSide || 'draw',
    declared.loserSide ?? '',
    declared.endReason || 'special_rule',
    declared.detail || '特殊规则明确收束战斗。',
  );
}

/** Whether either slot holds an end, also one that the other slot hides from the verdict. */
export function hasDeclaredEnd({ specialEndCondition, pendingSpecialEndCondition }: Declarations): boolean {
  return specialEndCondition?.ended === true || pendingSpecialEndCondition?.ended === true;
}

export function checkDuelSafetyCap(
  { round }: Pick<DuelBattle, 'round'>,
  { rules, debugMode }: Omit<EndTerms, 'survivalFloor'>,
): DuelEnding | undefined {
  const safetyRoundCap = getDuelSafetyRoundCap(rules, debugMode);
  if (round < safetyRoundCap) return undefined;
  const detail = '战斗达到技术安全上限，未自然结束；系统判定为长期僵持。';
  // The rules may rename the reason, but not its label.
  return {
    ...ending('draw', '', 'safety_cap_reached', detail),
    endReason: rules.safety.endReason,
    safetyRoundCap,
  };
}

/** A scenario's own reason is its own label. */
export function getDuelEndReasonLabel(reason: string): string {
  return END_REASON_LABELS.get(reason) ?? (reason || '未记录');
}

const END_REASON_LABELS: ReadonlyMap<string, string> = new Map([
  ['hp_depleted', '体势崩溃'],
  ['mutual_collapse', '双方体势崩溃'],
  ['safety_cap_reached', '技术安全上限'],
  ['technical_stalemate', '长期僵持'],
  ['trial_verdict_execution', '审判判决执行'],
  ['domain_meltdown_collapse', '领域熔断崩溃'],
  ['jackpot_overwhelming_sustain', 'jackpot 持续压制'],
  ['manual_forfeit', '手动认输'],
  ['special_rule', '特殊规则'],
  ['ongoing', '进行中'],
]);

function ending(
  winnerSide: DuelEnding['winnerSide'],
  loserSide: DuelEnding['loserSide'],
  endReason: string,
  detail: string,
): DuelEnding {
  return {
    ended: true,
    winnerSide,
    loserSide,
    endReason,
    endReasonLabel: getDuelEndReasonLabel(endReason),
    detail,
  };
}
