// What the start-up asks of the AI. Its code comes with the full application, so that the first wheel does not
// wait for it.
import type { JsonRecord } from '../../game/base/json.ts';

export const aiService = {
  registerAiPromptAssets: (
    _rules: JsonRecord,
    _templates: JsonRecord,
    _cardPrompt: JsonRecord,
  ): JsonRecord => ({}),
  initializeAiNarrativePanel(): void {},
};

export function connectAiService(connected: typeof aiService): void {
  Object.assign(aiService, connected);
}
