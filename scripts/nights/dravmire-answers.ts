// Against 德拉米 there are no grades. The best way answers both intents, the safe way his alone, and the third neither.
import { getActionId } from '../../game/duel/hand-card.ts';
import type { SelectedHandEntry } from '../../game/duel/types.ts';
import type { VelinBattle } from '../../game/expedition/battle/types.ts';
import { classifyDravmireInteractionResponses } from '../../game/expedition/bosses/dravmire/responses.ts';
import { openHunt } from '../../game/expedition/bosses/dravmire/state.ts';
import type { Way } from './answers.ts';
import { listGuards } from './care.ts';

/** Of the ratio intercept nothing is said: it has no button, so no player can press it. */
export function wishAtHunt(battle: VelinBattle, way: Way, planned: SelectedHandEntry[]): string[] {
  const hunt = openHunt(battle);
  if (!hunt) return planned.map(getActionId);
  const { dravmireIntent, toolIntent, availableTactics } = hunt.state;
  const wanted = { best: [dravmireIntent, toolIntent], safe: [dravmireIntent], none: [] }[way];
  const answers = wanted.flatMap((intent) =>
    availableTactics.filter(({ id }) => intent?.counterIds.includes(id)),
  );
  const answersByChance = (card: SelectedHandEntry) =>
    Object.values(classifyDravmireInteractionResponses(hunt, [card]).responses).includes(true);
  const ordinary = planned.filter((card) => way !== 'none' || !answersByChance(card));
  // No blow wins this fight, so whoever has understood it spends the rest of the turn on guards.
  const guards = way === 'best' ? listGuards(battle) : [];
  return [...answers.map(({ sourceId }) => sourceId), ...guards, ...ordinary.map(getActionId)];
}
