// How the memo of the last round ends in a boss battle: what came of the player's answer, and where the fight stands.
import type { DuelBattle } from '../../../game/duel/types.ts';
import {
  getEffectiveBattleRound,
  getEffectivePhaseRound,
  isVelinBattle,
} from '../../../game/expedition/battle/scene.ts';
import { html, type Markup } from '../../page/markup.ts';

/** A guest answers nothing, and is told the latter alone. */
export function renderBossOutcome(battle: DuelBattle): Markup | undefined {
  if (!isVelinBattle(battle) || !battle.lastRoundMemo) return undefined;
  const { activityContext: context, lastRoundMemo: memo, resourceState } = battle;
  const labelOf = (wanted: string) =>
    resourceState.p2.statusEffects.find(({ category }) => category === wanted)?.label;
  const standing = labelOf('场景目标') ?? labelOf('机制状态');
  if (!standing) return undefined;

  const staged =
    context.abrevothInteraction ??
    context.pholbriInteraction ??
    context.selviqueInteraction ??
    context.ysquellGorvashInteraction;
  const last = (staged ?? context.dravmireInteraction ?? context.towerInteraction)?.history.at(-1);
  // The battle's end can cut a round short before it is counted, and the last entry is then an older one.
  const played = { ...battle, round: memo.round };
  const turn = context.phase < 2 ? getEffectiveBattleRound(played) : getEffectivePhaseRound(played);
  const isCounted = !battle.resolved || (last && ('turn' in last ? last.turn : last.round) === turn);
  const told = (isCounted && last?.messages) || [];
  // The status of a staged fight begins with its place.
  const outcome = [...told, staged ? standing.replace(/^.*?｜/, '') : standing].join('；');
  return html`<div class="facts"><p class="whole">${outcome}</p></div>`;
}
