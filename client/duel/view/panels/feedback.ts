// A battle and a note about it as a JSON document, to be saved or copied. Nothing is sent anywhere.
import { APP_BUILD_VERSION } from '../../../../game/base/build.ts';
import { listOf, recordOf } from '../../../../game/base/json.ts';
import { toSafeText } from '../../../../game/base/text.ts';
import {
  buildDuelBetaFeedbackPackage,
  getDuelBetaFeedbackFilename,
  serializeDuelBetaFeedbackPackage,
} from '../../../../game/duel/reports/feedback.ts';
import { getDuelBetaCopy } from '../../../../game/duel/rule-documents.ts';
import type { DuelBattle } from '../../../../game/duel/types.ts';
import { state } from '../../../../game/state/state.ts';
import { html, type Markup } from '../../../page/markup.ts';
import { offerDownload } from '../../../platform/download.ts';

/** What stands below the buttons, so that the next render leaves it there. */
const shownFeedback = new WeakMap<DuelBattle, { json: string; message: string }>();

export function renderDuelBetaFeedbackPanel(): Markup {
  // Looked up by the battle object itself, so another battle starts with a clean panel. The weak
  // key lets the text go together with its battle.
  const shown = state.duelBattle ? shownFeedback.get(state.duelBattle) : undefined;
  // The wording comes from the rule documents and each text passes through toSafeText. An empty
  // result gives way to the built-in sentence, so a gap in the document leaves no blank button or
  // heading.
  const { title, summary, publicHints, notePlaceholder, buttons } = getDuelBetaCopy();
  // Three hints at most; with none the list element is left out altogether.
  const hints = listOf(publicHints).slice(0, 3);
  const labels = recordOf(buttons);
  return html`<details class="fold duel-beta-feedback-panel" id="duelFeedbackPanel">
    <summary>${toSafeText(title) || '战斗反馈'} <small>可选</small></summary>
    <div>
      <p>${toSafeText(summary) || '可记录并导出本场手札体验，便于复查问题；不会改变战斗结果。'}</p>
      ${hints.length > 0 && html`<ul class="help">${hints.map((hint) => html`<li>${toSafeText(hint)}</li>`)}</ul>`}
      <label class="field">反馈备注<textarea id="duelBetaFeedbackNotes" rows="3" placeholder="${toSafeText(notePlaceholder) || '可选：记录本场试玩反馈。'}"></textarea></label>
      <button type="button" class="plate" data-duel-feedback-export>${toSafeText(labels.export) || '导出本场反馈'}</button>
      <button type="button" class="plate" data-duel-feedback-copy>${toSafeText(labels.copy) || '复制反馈 JSON'}</button>
      <p class="help" role="status" data-duel-feedback-status>${shown?.message ?? '反馈包不会改变战斗结果。'}</p>
      <pre tabindex="0" data-duel-feedback-output ${!shown && 'hidden'}>${shown?.json}</pre>
    </div>
  </details>`;
}

/** Either way the document also stands on the page, for a player whose browser refuses both. */
export async function exportDuelBetaFeedbackPackage({ copy = false } = {}): Promise<void> {
  // Held in a constant because the copy path waits for the clipboard. The result is then filed
  // under the battle that was exported, even if the state has moved on to another one meanwhile.
  const battle = state.duelBattle;
  if (!battle) {
    window.alert('当前没有可导出的对局反馈。');
    return;
  }
  // The note is read from the text field at this moment. If the panel is not on the page the note
  // is an empty string and the export still goes through.
  const feedback = buildDuelBetaFeedbackPackage(battle, {
    exportedAt: new Date(),
    version: APP_BUILD_VERSION,
    notes: document.querySelector<HTMLTextAreaElement>('#duelBetaFeedbackNotes')?.value ?? '',
    aiPromptEstimate: state.lastAiPromptEstimate,
  });
  // Serialized once, so the page, the clipboard and the saved file hold exactly the same text.
  const json = serializeDuelBetaFeedbackPackage(feedback);
  const show = (message: string) => writeDuelBetaFeedbackOutput(battle, json, message);
  // Comes before the copy or the download is tried, so the document is already on the page if
  // either one fails. When copying, the second call replaces this message with the outcome.
  show(copy ? '反馈 JSON 已生成，正在尝试复制。' : '反馈 JSON 已生成并下载。');
  if (copy) show(await copyToClipboard(json));
  else offerDownload(getDuelBetaFeedbackFilename(feedback), json);
}

/** Answers what the player is told. */
async function copyToClipboard(json: string): Promise<string> {
  // Browsers leave navigator.clipboard undefined outside a secure context, so its presence is
  // tested before the call.
  if (!navigator.clipboard?.writeText) return '当前浏览器不支持自动复制，已在下方显示 JSON。';
  // A refusal, such as a denied permission, rejects the promise. It is turned into a message here,
  // so the caller has a text to show in either case.
  try {
    await navigator.clipboard.writeText(json);
    return '反馈 JSON 已复制。';
  } catch {
    return '复制失败，已在下方显示 JSON。';
  }
}

function writeDuelBetaFeedbackOutput(battle: DuelBattle, json: string, message: string): void {
  // Stored before the page is touched. If the elements below are not there, the next render of the
  // panel still finds the text and shows it.
  shownFeedback.set(battle, { json, message });
  const output = document.querySelector('[data-duel-feedback-output]');
  // A string given to replaceChildren becomes a text node, so markup characters inside the JSON
  // are shown and not parsed.
  output?.replaceChildren(json);
  // The panel renders the output hidden as long as nothing has been exported, so the first export
  // has to uncover it.
  output?.removeAttribute('hidden');
  document.querySelector('[data-duel-feedback-status]')?.replaceChildren(message);
}
