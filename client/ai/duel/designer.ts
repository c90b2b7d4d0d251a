// The designer's two ways to a candidate: a description that a model reads, and a draft that the player pastes.
// Neither touches the character form.
import { buildDuelCharacterAssistPayload } from '../../../game/ai/duel/assist-context.ts';
import {
  describeDesign,
  describeDesignStatus,
  describeFailedDesign,
} from '../../../game/ai/duel/designer-report.ts';
import {
  type CustomDuelDraft,
  describeDraft,
  isBlankDraft,
  readCustomDuelDraftForm,
} from '../../../game/ai/duel/draft-form.ts';
import {
  type DesignedCharacter,
  designCharacter,
  readPastedCharacter,
} from '../../../game/ai/duel/strict-draft.ts';
import { AI_LOGIN_REQUIRED_MESSAGE, asAiProviderError } from '../../../game/ai/replies/error.ts';
import { firstWords } from '../../../game/ai/replies/reply-text.ts';
import { buildOcSourceDocument } from '../../../game/authoring/interpretation/source-document.ts';
import type { CustomDuelFields } from '../../../game/authoring/pool-card/types.ts';
import { messageOf } from '../../../game/base/errors.ts';
import { normalizeText } from '../../../game/base/text.ts';
import { holdButton, releaseButton } from '../../page/busy-button.ts';
import { els } from '../../page/elements.ts';
import { DUEL_AI_DESCRIPTION_MAX_CHARS } from '../limits.ts';
import { formatAiProviderFailureMessage } from '../service/failure-messages.ts';
import { hasLoginCardForAi } from '../service/identity.ts';
import { isDuelAiAssistEnabled } from '../settings/assist-switch.ts';
import { logDuelAiRawResponse, requestDuelAiAssistWithFallback } from './assist.ts';

/** The workbench's side of the dialog. */
export interface DesignerDialog {
  /**
   * Read afresh at each analysis; the fields become the draft that goes with the description.
   */
  readFields(): CustomDuelFields;
  /**
   * Takes the candidate from either way. Both call it only after the character has been read
   * without error, so a failure leaves the staged one as it was.
   */
  stage(character: DesignedCharacter): void;
  showStatus(message: string, isError?: boolean): void;
  /**
   * A line of its own beside the paste field; a pasted draft reports to this one and to the
   * general status.
   */
  showPasteStatus(message: string, isError?: boolean): void;
  showOutput(text: string): void;
  startProgress(): void;
  stopProgress(): void;
}

/**
 * Login, switch and input are checked before the button is held, so these early returns have
 * nothing to release. From there on the outcome is either a staged candidate or a failure message,
 * and the finally block ends the progress in both cases.
 */
export async function analyzeCustomDuelWithAi(dialog: DesignerDialog): Promise<void> {
  if (!hasLoginCardForAi()) {
    dialog.showOutput(AI_LOGIN_REQUIRED_MESSAGE);
    return dialog.showStatus(AI_LOGIN_REQUIRED_MESSAGE, true);
  }
  if (!isDuelAiAssistEnabled()) return dialog.showStatus('请先开启 AI辅助。', true);
  const written = els.duelAiDescription?.value.trim() ?? '';
  const draft = readCustomDuelDraftForm(dialog.readFields());
  const objection = findObjection(written, draft);
  if (objection) {
    els.duelAiDescription?.focus();
    return dialog.showStatus(objection, true);
  }

  holdButton(els.duelAiAnalyzeBtn);
  dialog.startProgress();
  dialog.showStatus('正在解析角色设定并回填角色卡...');
  dialog.showOutput('烧脑中。');
  try {
    await design(dialog, normalizeText(written), draft);
  } catch (error) {
    const message = formatAiProviderFailureMessage(error, { taskLabel: 'AI自定义角色解析' });
    // The output also carries the request ID, by which a failure can be traced; the status line
    // has the message alone.
    dialog.showOutput(describeFailedDesign(message, asAiProviderError(error).requestId));
    dialog.showStatus(message, true);
  } finally {
    dialog.stopProgress();
    // Worked out after the wait, so the button follows login and switch as they are now, not as
    // they were at the click.
    releaseButton(els.duelAiAnalyzeBtn, hasLoginCardForAi() && isDuelAiAssistEnabled());
  }
}

/** Needs no login card, no switch and no request. */
export function applyDuelManualDataInput(dialog: DesignerDialog): void {
  const text = els.duelManualDataInput?.value.trim() ?? '';
  if (text === '') {
    dialog.showPasteStatus('先粘贴 JSON 或 AI 原文。', true);
    return;
  }
  // Logged before parsing, so a paste that cannot be read still shows up in the console.
  logDuelAiRawResponse('duel-manual-input', { text, provider: 'manual', model: 'manual' });
  try {
    const character = readPastedCharacter(text, new Date().toISOString());
    dialog.stage(character);
    dialog.showOutput(`已读取严格 JSON，并完成原子效果编译。\n\n${character.suggestion.notes}`.trim());
    dialog.showStatus('严格 JSON 已进入独立候选预览；确认后才会应用到工作台。');
    dialog.showPasteStatus('已读取。');
  } catch (error) {
    const message = messageOf(error, '手动数据解析失败。');
    dialog.showStatus(message, true);
    dialog.showPasteStatus(message, true);
  }
}

/**
 * Returns the message to show, or an empty string when the analysis may go ahead.
 */
function findObjection(description: string, draft: CustomDuelDraft): string {
  // Spreading counts code points: an emoji that has length 2 as a string can count as 1 here.
  // Exactly 10,000 pass, 10,001 do not.
  if ([...description].length > DUEL_AI_DESCRIPTION_MAX_CHARS)
    return `AI辅助自定义角色最多 ${DUEL_AI_DESCRIPTION_MAX_CHARS} 字，请压缩设定后再解析。`;
  // Either source is enough: an empty description passes as long as the draft has something in it.
  return description === '' && isBlankDraft(draft)
    ? '先写一段角色设定，或至少填写部分术式、咒具、特质。'
    : '';
}

async function design(dialog: DesignerDialog, description: string, draft: CustomDuelDraft): Promise<void> {
  const sourceId = draft.name || 'ai-character';
  // Without a description, the draft put into words serves as the source text, so the model still
  // has segments to refer to.
  const sourceDocument = buildOcSourceDocument(description || describeDraft(draft), { sourceId });
  // Thrown before the request is built, so a text without segments causes no call to a model.
  if (sourceDocument.segments.length === 0) throw new Error('无法从当前设定建立可追溯原文片段。');
  const request = buildDuelCharacterAssistPayload(description, draft, sourceDocument);
  // With the AI on, a remote failure is thrown to the caller's catch. With the mode off, the local
  // builder may still supply the answer.
  const answer = await requestDuelAiAssistWithFallback(request, { requireRemote: true });
  logDuelAiRawResponse('duel-character-assist', answer);
  // Works from the same source document that was sent. If it throws, the stage call below is not
  // reached.
  const character = designCharacter(answer, {
    provider: firstWords(answer.provider),
    model: firstWords(answer.model),
    generatedAt: new Date().toISOString(),
    sourceDocument,
  });
  dialog.stage(character);
  dialog.showOutput(describeDesign(character, firstWords(answer.battleText)));
  dialog.showStatus(describeDesignStatus(character));
}
