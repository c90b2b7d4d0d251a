// How the memo of the last round ends in a boss battle: what came of the player's answer, and where the fight stands.
import type { DuelBattle } from '../../../game/duel/types.ts';
import { isVelinBattle } from '../../../game/expedition/battle/scene.ts';
import { html, type Markup } from '../../page/markup.ts';

/** A guest answers nothing, and is told the latter alone. */
export function renderBossOutcome(battle: DuelBattle): Markup | undefined {
  if (!isVelinBattle(battle) || !battle.lastRoundMemo) return undefined;
  const { activityContext: context, resourceState } = battle;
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
  // The end of a battle can cut its last round short, and the last entry is then of an earlier one.
  const told = (!battle.resolved && last?.messages) || [];
  // The status of a staged fight begins with its place.
  const outcome = [...told, staged ? standing.replace(/^.*?｜/, '') : standing].join('；');
  return html`<div class="facts"><p class="whole">${outcome}</p></div>`;
}
