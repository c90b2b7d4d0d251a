// Joins the AI to the subjects that ask it: each of them declares as a port what it needs.
import { mergeGeneratedTerms } from '../../game/ai/duel/generated-terms.ts';
import { buildAiFreeAnalysisFailureMessage } from '../../game/ai/life/free-action-reply.ts';
import { AI_LOGIN_REQUIRED_MESSAGE } from '../../game/ai/replies/error.ts';
import { refreshAiCredits } from '../ai/credits/account.ts';
import { requestDuelAiAssistWithFallback } from '../ai/duel/assist.ts';
import {
  analyzeCustomDuelWithAi,
  applyDuelManualDataInput,
  type DesignerDialog,
} from '../ai/duel/designer.ts';
import {
  priceOcEffectInterpretation,
  requestCustomDuelAtomicResolution,
  requestCustomDuelOcEffectInterpretation,
} from '../ai/duel/effects.ts';
import { requestAiFreeInfluenceForTask } from '../ai/life/free-action.ts';
import { generateAiNarrative } from '../ai/life/story.ts';
import '../ai/index.ts';
import { formatAiProviderFailureMessage } from '../ai/service/failure-messages.ts';
import { hasLoginCardForAi } from '../ai/service/identity.ts';
import { getAiProviderMode } from '../ai/service/provider-settings.ts';
import { syncDuelAiAssistPanel } from '../ai/settings/assist-switch.ts';
import { saveAiProviderSettings } from '../ai/settings/saving.ts';
import { connectDuelNeighbours } from '../duel/runtime/neighbours.ts';
import { roomNeighbours } from '../online/battle/index.ts';
import { els } from '../page/elements.ts';
import { onClick } from '../page/handlers.ts';
import { writeStatus } from '../page/status-line.ts';
import { connectAiFreeAnalyst } from '../wheel/page/tasks/free-action-analysis.ts';
import { buildDuelAiFailureMessage, connectWorkbenchAi } from '../workbench/ai-port.ts';
import { readFields } from '../workbench/character/fields.ts';
import { showChangedTerms } from '../workbench/character/special-terms.ts';
import { stageDuelAiSuggestion } from '../workbench/designer/preview.ts';
import {
  renderDuelAiOutput,
  startDuelAiProgress,
  stopDuelAiProgress,
  updateDuelAiStatus,
} from '../workbench/designer/status.ts';

// These connections are made while the module loads, so importing it is enough; there is no
// function to call.
connectAiFreeAnalyst({ requestAiFreeInfluenceForTask, buildAiFreeAnalysisFailureMessage, getAiProviderMode });

connectWorkbenchAi({
  // Three answers: a text tells why the AI cannot be asked, an empty text means it is switched off
  // and there is nothing to explain, and undefined means the way is free. Whoever asks must tell
  // '' from undefined, since both are falsy.
  getObstacle() {
    // The login comes before the mode, so a guest whose AI is off is still told to log in.
    if (!hasLoginCardForAi()) return AI_LOGIN_REQUIRED_MESSAGE;
    return getAiProviderMode() === 'off' ? '' : undefined;
  },
  requestCustomDuelAtomicResolution,
  priceOcEffectInterpretation,
  requestCustomDuelOcEffectInterpretation,
  // The terms are merged before the display is refreshed, or it would show the list without them.
  // An empty list is still handed to the merge but causes no redraw.
  addGeneratedDuelSpecialTerms(terms) {
    // The time is passed in from here, so the merge gets its clock from the caller.
    mergeGeneratedTerms(terms, Date.now());
    if (terms.length > 0) showChangedTerms();
  },
  refreshCredits: refreshAiCredits,
  // The port hands over a bare label, while the service takes it inside an options object.
  formatAiProviderFailureMessage: (error, taskLabel) => formatAiProviderFailureMessage(error, { taskLabel }),
  syncDuelAiAssistPanel,
});

// The room's operations are spread first, so one named below would replace a namesake among them.
connectDuelNeighbours({
  ...roomNeighbours,
  saveAiProviderSettings,
  getAiProviderMode,
  requestDuelAiAssistWithFallback,
  buildDuelAiFailureMessage,
});

/**
 * The designer declares what it needs of its dialog as a type, and the workbench's functions fill
 * it here. Analysis and pasted data share this one object, so both read the same fields and stage
 * their suggestions the same way.
 */
const designer: DesignerDialog = {
  readFields,
  // One result object comes in, and the preview takes its two parts as separate arguments.
  stage: ({ suggestion, standardization }) => stageDuelAiSuggestion(suggestion, standardization),
  showStatus: updateDuelAiStatus,
  // Pasted data reports on a line of its own, apart from the status of the analysis.
  showPasteStatus: (message, isError) => writeStatus(els.duelManualDataStatus, message, isError),
  showOutput: renderDuelAiOutput,
  startProgress: startDuelAiProgress,
  stopProgress: stopDuelAiProgress,
};

onClick(els.generateAiNarrativeBtn, generateAiNarrative);
// Wrapped, as is the next one, because the handler needs the dialog. Handed over bare like the
// story's, it would be given whatever onClick passes to its handlers.
onClick(els.duelAiAnalyzeBtn, () => analyzeCustomDuelWithAi(designer));
onClick(els.duelManualDataApplyBtn, () => applyDuelManualDataInput(designer));
