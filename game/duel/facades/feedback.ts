// The feedback package as the rest of the game finds it. Without a battle it tells of the one that is running.
import { deepFreeze, isRecord, recordOf } from '../../base/json.ts';
import { toSafeText } from '../../base/text.ts';
import { state } from '../../state/state.ts';
import {
  buildDuelBetaFeedbackPackage,
  describeNoBattle,
  type FeedbackOptions,
  getDuelBetaFeedbackFilename,
  serializeDuelBetaFeedbackPackage,
  validateDuelBetaFeedbackPackage,
} from '../reports/feedback.ts';
import {
  summarizeDuelFeedbackCardTemplatesUsed,
  summarizeDuelFeedbackHandState,
  summarizeDuelFeedbackResources,
} from '../reports/feedback-summaries.ts';
import { getDuelBetaCopy } from '../rule-documents.ts';
import { DUEL_SIDES, type DuelBattle } from '../types.ts';
import { createDuelFacade, inCurrentBattle } from './maker.ts';

/**
 * Built once when the module loads and shared by the summaries below for as long as the game runs.
 * It is frozen to its depths because a change made by one caller would otherwise show up in the
 * next answer.
 */
const nothing = deepFreeze(describeNoBattle());

export const duelFeedback = createDuelFacade({
  namespace: 'VeskDuelFeedback',
  metadata: {
    version: '1.387G-beta-feedback-export-package',
    behavior: 'metadata-export',
    ownsBehavior: false,
  },
  manner: 'strict',
  exports: {
    getDuelBetaFeedbackRules: getDuelBetaCopy,
    // Null and a battle left out both mean the running one, which is looked up at each call. While
    // none is running, the builder gets the empty value and has to cope with it.
    buildDuelBetaFeedbackPackage: (battle?: DuelBattle | null, options?: unknown) =>
      buildDuelBetaFeedbackPackage(battle ?? state.duelBattle, readOptions(options)),
    summarizeDuelFeedbackResources: inCurrentBattle(summarizeDuelFeedbackResources, nothing.resources),
    summarizeDuelFeedbackHandState: inCurrentBattle(summarizeDuelFeedbackHandState, nothing.handState),
    summarizeDuelFeedbackCardTemplatesUsed: inCurrentBattle(
      summarizeDuelFeedbackCardTemplatesUsed,
      nothing.cardTemplatesUsed,
    ),
    serializeDuelBetaFeedbackPackage,
    getDuelBetaFeedbackFilename,
    validateDuelBetaFeedbackPackage,
  },
  helpers: {},
  dependencies: [
    'state',
    'getAppBuildVersion',
    'getDuelBetaCopy',
    'getDuelSelectedHandActions',
    'getDuelApState',
    'getDuelHandCardViewModel',
    'getDuelCardTemplateForAction',
    'getDuelCardTemplateIndex',
    'getDuelCardTemplateFallbackStats',
    'getDuelActionTemplateIndex',
    'getDuelMechanicTemplateIndex',
  ],
});

/**
 * Turns whatever the caller wrote into complete options. A `Date` is kept, a text that is not
 * empty is kept as text, and otherwise the moment of the call is used. An estimate that is no
 * record becomes null. A list of sides loses the unknown ones but keeps its order and duplicates,
 * so a list without a known side leaves none; anything but a list means all sides.
 */
function readOptions(options: unknown): FeedbackOptions {
  const { exportedAt, version, notes, aiPromptEstimate, sides } = recordOf(options);
  return {
    exportedAt: exportedAt instanceof Date ? exportedAt : toSafeText(exportedAt) || new Date(),
    version: toSafeText(version),
    notes: toSafeText(notes),
    aiPromptEstimate: isRecord(aiPromptEstimate) ? aiPromptEstimate : null,
    sides: Array.isArray(sides) ? sides.filter((side) => DUEL_SIDES.includes(side)) : DUEL_SIDES,
  };
}
