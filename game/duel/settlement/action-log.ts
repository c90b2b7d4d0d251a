// The entry that a played card leaves in the battle's log: one long sentence, and its whole result beneath it.
import { formatNumber, formatPercent } from '../../base/format.ts';
import { getActionLabel } from '../actions/words.ts';
import { hasMissed } from '../damage/miss.ts';
import {
  DUEL_DOMAIN_RESPONSE_ACTION_IDS,
  getDuelResourceSideLabel,
  type ResourceLogCategory,
  recordDuelResourceChange,
  formatSignedDuelDelta as signed,
} from '../resources/log.ts';
import { retellForViewer } from '../sides.ts';
import type { DuelAction, DuelActionResult, DuelBattle, DuelResource } from '../types.ts';

/**
 * Builds one log entry from a card that has been settled, and changes neither the fighters nor the
 * result. Small tellers each turn a part of the result into a clause, or into a falsy value when
 * there is nothing to tell. `joinClauses` drops the falsy ones and makes a single sentence of the
 * rest, which is filed together with a category and the result itself. Call it once the result is
 * complete and the HP is taken, because the kill clause reads the victim's present HP.
 */
export function appendDuelActionLog(
  action: DuelAction,
  actor: DuelResource,
  opponent: DuelResource,
  result: DuelActionResult,
  battle: DuelBattle,
): void {
  const side = getDuelResourceSideLabel(actor.side);
  const label = getActionLabel(action);
  // The default turns a missing template into an empty sentence, so that the `||` after a call can
  // fall back to the standard wording or the mechanic's label.
  const retold = (sentence = ''): string => retellForViewer(sentence, actor.side, battle);
  // The order here is the order in the sentence.
  const clauses = [
    retold(action.logTemplate) || `${side}${actor.name} 选择${label}。`,
    ...tellChanges(result, actor, opponent),
    tellDefence(result, opponent),
    result.domainActivated && '领域进入维持状态',
    result.domainReleased && '主动解除领域，未触发领域崩解',
    tellEvasion(result, opponent),
    result.instantKillOnHit && tellKill(action, opponent),
    result.blackFlashTriggered && retold(tellBlackFlash(result)),
    ...result.mechanicsApplied.map(
      (mechanic) => retold(mechanic.logTemplate) || mechanic.label || mechanic.id,
    ),
    action.id === 'residue_reading' && '下一回合咒力回流提高15%',
  ];
  // The spread is shallow: records nested in the result are shared with this `delta`, not copied.
  recordDuelResourceChange(battle, {
    side: actor.side,
    title: `${side}手法：${label}`, // by 手法 the AI's report finds the moves: `reports/battle-assist.ts`
    detail: `${side}${actor.name}：${joinClauses(clauses)}`,
    type: categorize(action),
    delta: { actionId: action.id, ...result },
  });
}

/** False where there is nothing to say. */
type Clause = string | false | undefined;

/** Some clauses are sentences with an end of their own. */
function joinClauses(clauses: readonly Clause[]): string {
  // `flatMap` drops false, undefined and empty clauses alike. One closing 。 is cut from each of
  // the others, so "A。", false and "B" become "A；B。".
  return `${clauses
    .flatMap((clause) => clause || [])
    .map((clause) => clause.replace(/。$/, ''))
    .join('；')}。`;
}

function categorize({ id, effects, domainSpecific }: DuelAction): ResourceLogCategory {
  // The order decides: an id in the response set is a response even if it begins with `domain_` or
  // its effects open a domain.
  if (DUEL_DOMAIN_RESPONSE_ACTION_IDS.has(id)) return 'response';
  if (effects?.activateDomain || effects?.releaseDomain || id.startsWith('domain_')) return 'domain';
  return domainSpecific ? 'subphase' : 'action';
}

function tellChanges(result: DuelActionResult, actor: DuelResource, opponent: DuelResource): Clause[] {
  const { costCe, actorHp, actorHealing = 0 } = result;
  // When the HP change is just the healing, the HP clause would tell it twice. With `actorHp` 12
  // and healing 12 only the healing is told; with 5 and 12 both are, since HP was also lost. The
  // 0.1 absorbs rounding.
  const isOnlyHealing = actorHealing !== 0 && Math.abs(actorHp - actorHealing) <= 0.1;
  // A zero change gives false and vanishes. Only the first clause below replaces it with words, so
  // a free card still says that it cost nothing extra.
  const change = (what: string, by: number, unit = ''): Clause => by !== 0 && `${what} ${signed(by)}${unit}`;
  return [
    change('咒力', -costCe) || '无额外咒力消耗',
    change('稳定', result.actorStability * 100, '%'),
    !isOnlyHealing && change(`${actor.name} 体势`, actorHp),
    change('实际治疗', actorHealing),
    change(`${opponent.name} 体势`, result.opponentHp),
    change(`${opponent.name} 稳定`, result.opponentStability * 100, '%'),
    change('领域负荷', result.actorDomainLoad),
    change(`${opponent.name} 领域负荷`, result.opponentDomainLoad),
  ];
}

/**
 * Each pair is a field of the mitigation account and its name in the log; the order is that of the
 * brackets.
 */
const DEFENCES = [
  ['panelDefensePrevented', '面板抗性'],
  ['scalePrevented', '减伤'],
  ['blocked', '格挡'],
  ['reduced', '单位减伤'],
  ['shieldAbsorbed', '护盾'],
] as const;

function tellDefence(
  { damageMitigation: account, evasion, opponentHp }: DuelActionResult,
  opponent: DuelResource,
): Clause {
  // A blow that missed has no defence to tell, whatever the account holds.
  if (!account || account.totalPrevented <= 0 || hasMissed(evasion, opponentHp)) return false;
  const parts = DEFENCES.filter(([part]) => account[part] > 0).map(
    ([part, name]) => `${name} ${formatNumber(account[part])}`,
  );
  // The total can be positive while no listed part is; then the brackets are left out.
  const listed = parts.length > 0 ? `（${parts.join('、')}）` : '';
  // Of an area, the target is the blow itself.
  const defender = (account.targetType !== 'aoe' && account.targetName) || opponent.name;
  return `${defender}防御抵消伤害 ${formatNumber(account.totalPrevented)}${listed}`;
}

function tellEvasion({ evasion }: DuelActionResult, { name }: DuelResource): Clause {
  // Comes before the ordinary evasion, so that no hit rate or roll is quoted for it.
  if (evasion?.canonicalNoHit) return `${name} 在真正接触前避开；本场不结算命中或体势伤害`;
  if (!evasion?.evaded) return false;
  return `未命中！${name} 完成闪避（命中率 ${formatPercent(evasion.hitRate)}，判定 ${formatPercent(evasion.roll)}）`;
}

function tellKill({ killTemplate }: DuelAction, victim: DuelResource): string {
  // The result says that the killing blow landed, but only the HP shows whether the victim fell.
  if (victim.hp > 0) return `这一击本应致命，${victim.name} 没有倒下`;
  return killTemplate || '处刑人之剑命中，死刑判决兑现为一击必杀';
}

function tellBlackFlash({ blackFlashLabel }: DuelActionResult): string {
  // Compared with the literal text that `flash` in blow.ts sets for a fighter without cursed
  // energy; any other label gets the black flash sentence.
  return blackFlashLabel === '极限打击窗口'
    ? '【极限打击窗口】触发！对手体势剧烈崩坏。'
    : '【黑闪】触发！打击与冲击在临界点重合，对手体势剧烈崩坏。';
}
