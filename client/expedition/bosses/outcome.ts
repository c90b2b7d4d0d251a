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
  // A round that was cut short before it was counted leaves the entry of an earlier turn, or of an earlier phase.
  const played = { ...battle, round: memo.round };
  const turn = context.phase < 2 ? getEffectiveBattleRound(played) : getEffectivePhaseRound(played);
  const told = last && ('turn' in last ? last.turn : last.round) === turn ? last.messages : [];
  // The status of a staged fight begins with its place.
  return html`<p class="help">${[...told, staged ? standing.replace(/^.*?｜/, '') : standing].join('；')}</p>`;
}
