// The story of a finished duel, written by the AI when the player asks for it.
import { normalizeText } from '../../../game/base/text.ts';
import { buildDuelBattleAssistPayload } from '../../../game/duel/reports/battle-assist.ts';
import type { DuelBattle } from '../../../game/duel/types.ts';
import { state } from '../../../game/state/state.ts';
import { neighbours } from './neighbours.ts';
import { view } from './view-port.ts';

/**
 * Asks the AI for a story and keeps it, or the error, on the battle, drawing once when the wait
 * begins and once when it ends.
 */
const LONGEST_STORY = 1200;

/** The story belongs to its battle, also when another has begun before it arrives. */
export async function generateDuelBattleNarrative(): Promise<void> {
  const battle = state.duelBattle;
  // An unfinished battle has no story yet, and the loading flag turns away a second press during
  // the wait.
  if (!battle?.resolved || battle.aiNarrativeLoading) return;
  neighbours().saveAiProviderSettings();
  battle.aiNarrativeLoading = true;
  battle.aiNarrativeError = '';
  try {
    // Drawn inside the try, so that a failing view still gets the loading flag cleared.
    view.render();
    battle.aiNarrative = await askForStory(battle);
  } catch (error) {
    battle.aiNarrativeError = neighbours().buildDuelAiFailureMessage(error, { taskLabel: 'AI战斗总结' });
  } finally {
    battle.aiNarrativeLoading = false;
    view.render();
  }
}

async function askForStory(battle: DuelBattle): Promise<string> {
  const ai = neighbours();
  const request = buildDuelBattleAssistPayload(battle, state.duelSpecialTerms);
  // Only with the provider mode "off" is a text made on this device accepted.
  const reply = await ai.requestDuelAiAssistWithFallback(request, {
    requireRemote: ai.getAiProviderMode() !== 'off',
  });
  const story = normalizeText(reply.markdown || reply.battleText).slice(0, LONGEST_STORY);
  if (!story) throw new Error('AI 没有返回战斗短文。');
  // A story that was cut off is still returned, so text and error can stand side by side.
  if (reply.incompleteReason)
    battle.aiNarrativeError = `短文没有完整生成，可以重试一次（${reply.incompleteReason}）。`;
  return story;
}
