// The scripted player at the tower. It says which cards it wants, first things first.
import { getActionId } from '../../game/duel/hand-card.ts';
import type { SelectedHandEntry } from '../../game/duel/types.ts';
import type { VelinBattle } from '../../game/expedition/battle/types.ts';
import { getShownAttack, TOWER_DECK } from '../../game/expedition/bosses/tower/cards.ts';
import { lookAtTower, type PuzzleScene } from '../../game/expedition/bosses/tower/scene.ts';
import { classifyTowerSelections } from '../../game/expedition/bosses/tower/turn.ts';
import type { Way } from './answers.ts';

/** Delaying the ritual only adds turns, so the best way answers whoever strikes; the safe one answers all it is shown. */
export function wishAtTower(battle: VelinBattle, way: Way, planned: SelectedHandEntry[]): string[] {
  const scene = lookAtTower(battle);
  if (!scene) return [];
  if (scene.kind === 'klothwin')
    return [...(way === 'none' ? [] : solvePuzzle(scene, way)), ...planned.map(getActionId)];

  const counters = scene.state.publicIntents.map(({ counterId }) => counterId).reverse();
  const answers = { best: counters.slice(0, 1), safe: counters, none: [] }[way];
  const answersByChance = (card: SelectedHandEntry) =>
    counters.some((id) => classifyTowerSelections(scene, [card]).responses[id]);
  const ordinary = planned.filter((card) => way !== 'none' || !answersByChance(card));
  return [...answers.map(tactic), ...ordinary.map(getActionId)];
}

const tactic = (id: string) => `${TOWER_DECK.idPrefix}${id}`;

/** The safe way waits for both clues before it tries a pair. */
function solvePuzzle({ battle, stage, state }: PuzzleScene, way: Way): string[] {
  if (state.anchorOpenings >= stage.curtainAnchor.requiredOpenings) return [tactic('break_curtain_anchor')];
  const cheapest = (fits: (attack: number) => boolean) =>
    battle.actionChoices
      .filter((card) => card.available !== false && fits(getShownAttack(battle, card)))
      .sort((one, other) => (one.ceCost ?? 0) - (other.ceCost ?? 0))
      .slice(0, 1)
      .map(getActionId);
  const heavy = cheapest((attack) => attack >= stage.intensity.heavyMin);
  const light = cheapest((attack) => attack > 0 && attack <= stage.intensity.lightMax);
  if (state.techniqueRevealed)
    return [...heavy, tactic(way === 'best' ? 'last_moment_pull' : 'toad_weak_pincer')];
  const pair = way === 'best' && heavy.length > 0 && light.length > 0 ? [...heavy, ...light] : [];
  return [...pair, tactic('analyze_inverse')];
}
