// The first duel of a visit would open twice as slowly as the next, because every rule runs and every card is read for
// the first time. So while the player still chooses his fighters, the opening of one is gone through unseen, in steps
// so short that even a slow phone answers in between.
import { updateDuelActionAvailability } from '../../game/duel/battle/availability.ts';
import { openDuelBattle } from '../../game/duel/battle/start.ts';
import { openActionPool } from '../../game/duel/hand/cards/offers.ts';
import { getDuelSideResources } from '../../game/duel/sides.ts';
import { state } from '../../game/state/state.ts';
import { listen } from '../platform/page-events.ts';
import { pause } from '../platform/pause.ts';
import { areDuelsHeld } from './runtime/start.ts';
import { renderDuelActionChoices } from './view/hand/area.ts';
import { renderDuelMode } from './view/schedule.ts';
import { getCurrentDuelProfiles } from './view/set-up/fighters.ts';
import { beginToWeighHands } from './view/set-up/status-lines.ts';
import { renderDuelBattleStage } from './view/stage/stage.ts';

const BETWEEN_STEPS_MS = 50;

/** Once a visit, when the player comes to the first battle page. */
export function rehearseBeforeFirstDuel(): void {
  const stopListening = listen('vesk-battle-page-state', () => {
    stopListening();
    void rehearse();
  });
}

/** A real duel needs no rehearsal any more, and one without its documents would teach the rules wrong answers. */
async function rehearse(): Promise<void> {
  const steps = openUnseenDuel();
  do await pause(BETWEEN_STEPS_MS);
  while (!state.duelBattle && !areDuelsHeld() && !steps.next().done);
  if (areDuelsHeld()) return;
  beginToWeighHands();
  renderDuelMode();
}

function* openUnseenDuel(): Generator<void> {
  const fighters = getCurrentDuelProfiles();
  if (!fighters) return;
  const battle = openDuelBattle({
    ...fighters,
    cpuDifficulty: 'normal',
    cpuComputeMode: 'local',
    now: Date.now,
  });
  yield;
  const { actor, opponent } = getDuelSideResources(battle);
  openActionPool(actor, opponent, battle);
  yield;
  updateDuelActionAvailability(battle);
  yield;
  renderDuelActionChoices(battle);
  yield;
  renderDuelBattleStage(battle);
}
