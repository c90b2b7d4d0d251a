// One round of the exorcism: what 摩沃恩 has played, what of it has hurt, and whether that ends the ritual.
import { appendLimited, distinct } from '../../../base/lists.ts';
import { atLeastZero } from '../../../base/numbers.ts';
import { getActionId } from '../../../duel/hand-card.ts';
import type { DuelBattle, HandCardResult, SelectedHandEntry } from '../../../duel/types.ts';
import {
  countRound,
  firstEnemyCard,
  isRoundCounted,
  nameSelection,
  noteSelection,
} from '../contract/guest.ts';
import type { BlimmerathRound, BlimmerathSelection, BlimmerathState } from './mechanic.ts';
import {
  classifyMorvaneBlimmerathPhenomenon,
  isGrounded,
  isMorvaneBlimmerathDomainAction,
  namePhenomena,
  type Phenomenon,
} from './phenomena.ts';
import {
  enforceMorvaneBlimmerathCanonOutcome,
  exorcism,
  settleMorvaneBlimmerathCanonicalOutcome,
} from './scene.ts';
import { turnWheel } from './wheel.ts';

/**
 * From this round on a fire hit may end the ritual; the test is at-least, so a finish missed in
 * round 5 can still come in round 7.
 */
export const FINISHING_ROUND = 5;
/** Neither can fall, so whoever does not finish the ritual would play for ever: then 摩沃恩 does it himself. */
export const LAST_ROUND = 10;
/**
 * Longer than LAST_ROUND, and a round is entered once, so a ritual that ends by round 10 keeps its
 * whole history.
 */
const KEPT_ROUNDS = 12;

/**
 * Both sides are lifted off 0 HP before the turn is played, so a fighter downed in the last
 * exchange can still choose cards. Null means that the battle has no exorcism scene.
 */
export function prepareMorvaneBlimmerathBossInteractionTurn(battle: DuelBattle): BlimmerathState | null {
  const scene = exorcism.prepare(battle);
  if (scene) enforceMorvaneBlimmerathCanonOutcome(battle);
  return scene?.state ?? null;
}

export function resolveMorvaneBlimmerathBossInteractionSelections(
  battle: DuelBattle,
  cards: readonly SelectedHandEntry[],
): BlimmerathSelection | null {
  const state = prepareMorvaneBlimmerathBossInteractionTurn(battle);
  if (!state) return null;
  const phenomena = phenomenaOf(cards);
  // This records what was chosen, not what hurt: usedFire is true for a fire card that is later
  // blocked. The damage is judged after the hands, in
  // completeMorvaneBlimmerathBossInteractionRound.
  noteSelection(state, {
    ...nameSelection(cards),
    phenomena,
    usedDomain: cards.some(isMorvaneBlimmerathDomainAction),
    usedFire: phenomena.includes('fire'),
  });
  return state.pendingSelectionResult;
}

/** 布丽默拉 plays one card a round. */
export function alignMorvaneBlimmerathBossEnemySelections(
  battle: DuelBattle,
  planned: SelectedHandEntry[],
): SelectedHandEntry[] {
  // In a battle without this scene the planner's choice goes through untouched.
  return exorcism.look(battle) ? firstEnemyCard(battle, planned, isGrounded) : planned;
}

export function completeMorvaneBlimmerathBossInteractionRound(
  battle: DuelBattle,
  cards: readonly SelectedHandEntry[],
  handResults: readonly HandCardResult[] = [],
) {
  const scene = exorcism.openUnended(battle);
  if (!scene) return null;
  const { state, stage, round, key } = scene;
  // A second call for the same round must stop here, before the wheel turns again and a second
  // history entry is added.
  if (isRoundCounted(state)) return { duplicate: true, key: state.roundResolvedKey, interaction: state };
  // Normally the selection was noted before the hands were played. Without one it is worked out
  // now from the same cards.
  const selection =
    state.pendingSelectionResult ?? resolveMorvaneBlimmerathBossInteractionSelections(battle, cards);
  if (!selection) return null;

  const { usedDomain, usedFire } = selection;
  // Cards that took no HP are dropped before they are classified. The result is distinct, so two
  // fire cards that both hit turn the wheel once for fire, not twice.
  const successfulPhenomena = phenomenaOf(
    cards.filter((card, place) => getMorvaneBlimmerathHandResultDamage(card, handResults, place) > 0),
  );
  // The wheel turns before the entry is built, so wheelTurns and analysisProgress in the history
  // already include this round.
  for (const phenomenon of successfulPhenomena) turnWheel(state, phenomenon);
  // Playing the domain is enough here, whether or not it hurt. Once set, both flags stay set, so a
  // domain from round 2 still counts in round 6.
  state.domainDeployed ||= usedDomain;
  state.domainCostRecorded ||= usedDomain;
  // Fire has to hurt in this very round, while the domain may be from an earlier one. Domain in
  // round 2 and a fire hit in round 5 finish the ritual; the same hit in round 4 does not, and
  // neither does a blocked fire card in round 5.
  const canFinish = round >= FINISHING_ROUND && state.domainDeployed && successfulPhenomena.includes('fire');

  countRound(scene);
  const entry: BlimmerathRound = {
    key,
    round,
    stageId: stage.id,
    selectedIds: selection.ids,
    selectedLabels: selection.labels,
    successfulPhenomena: [...successfulPhenomena],
    usedDomain,
    usedFire,
    wheelTurns: state.wheelTurns,
    analysisProgress: state.analysisProgress,
  };
  state.history = appendLimited(state.history, entry, KEPT_ROUNDS);
  // In round 10 the ritual ends whatever was played.
  const isOver = canFinish || round >= LAST_ROUND;
  // A proper finish is told first, so a fire hit that qualifies in round 10 reads as FINISHED and
  // not as CUT_SHORT.
  battle.actionUiMessage = canFinish ? FINISHED : isOver ? CUT_SHORT : tellRound(entry);
  // Both endings settle in the same way; only the message and canFinish tell them apart.
  if (isOver) settleMorvaneBlimmerathCanonicalOutcome(battle);
  else enforceMorvaneBlimmerathCanonOutcome(battle);
  return { key, stage, round, interaction: state, selection, successfulPhenomena, canFinish, handResults };
}

/**
 * A card without a phenomenon becomes an empty list, which flatMap removes.
 */
function phenomenaOf(cards: readonly SelectedHandEntry[]): Phenomenon[] {
  return distinct(cards.flatMap((card) => classifyMorvaneBlimmerathPhenomenon(card) || []));
}

/** The HP that this card took from 布丽默拉 itself. */
function getMorvaneBlimmerathHandResultDamage(
  card: SelectedHandEntry,
  results: readonly HandCardResult[],
  place: number,
): number {
  // The result is matched by action id first and by position second. The position has to be the
  // index in the full list of played cards, which the filter callback supplies.
  const played = results.find(({ action }) => getActionId(action) === getActionId(card)) ?? results[place];
  if (!played?.applied || !played.result || played.result.blocked) return 0;
  const { damageTarget: target, damageApplied } = played.result;
  // Damage to a summoned unit, or to anything not on the right side, counts as 0. A result that
  // names no target is taken at its damageApplied.
  return target && (target.type === 'unit' || target.side !== 'right') ? 0 : atLeastZero(damageApplied);
}

const CUT_SHORT = '摩沃恩看够了。他抬起手，火焰自己找到了布丽默拉，调伏仪式到此为止。';
const FINISHED = '斩击适应已经确认。火焰在布丽默拉完成下一次恢复前收束了调伏仪式。';

/**
 * The first case that fits is told, so a domain that also hurt is reported by its phenomena. The
 * hint about fire appears from round 5, when nothing hit and no domain was played.
 */
function tellRound({ successfulPhenomena, usedDomain, round }: BlimmerathRound): string {
  if (successfulPhenomena.length > 0)
    return `法阵已经对${namePhenomena(successfulPhenomena)}作出响应。下一轮重复同类现象会明显减伤。`;
  if (usedDomain) return '凯维斯坦已经展开；斩击扫过街区，破坏与伤亡一并留下。';
  if (round >= FINISHING_ROUND) return '斩击仍无法结束调伏。火焰已经进入可用手牌。';
  return '这一轮没有实际命中，转轮不会推进。';
}
