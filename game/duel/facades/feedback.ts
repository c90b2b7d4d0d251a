// The feedback package as the rest of the game finds it. Without a battle it tells of the one that is running.
import { deepFreeze } from '../../base/json.ts';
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
import type { DuelBattle } from '../types.ts';
import { createDuelFacade, inCurrentBattle } from './maker.ts';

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
    buildDuelBetaFeedbackPackage: (battle?: DuelBattle | null, options?: Partial<FeedbackOptions> | null) =>
      buildDuelBetaFeedbackPackage(battle ?? state.duelBattle, {
        ...options,
        exportedAt: options?.exportedAt ?? new Date(),
      }),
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
