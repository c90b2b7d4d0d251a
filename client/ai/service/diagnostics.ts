// How the last requests ended, for a player to hand to the site's keeper. No key, prompt or reply is among it.
import { readAiServerBudget } from '../../../game/ai/replies/error.ts';
import { redactAiSecrets } from '../../../game/ai/replies/redaction.ts';
import { firstWords } from '../../../game/ai/replies/reply-text.ts';
import { recordFor, recordsOf } from '../../../game/base/json.ts';
import { appendLimited } from '../../../game/base/lists.ts';
import { toNumber } from '../../../game/base/numbers.ts';
import { els } from '../../page/elements.ts';
import { onClick } from '../../page/handlers.ts';
import { html, show } from '../../page/markup.ts';
import { writeStatus } from '../../page/status-line.ts';
import { persistentStore } from '../../platform/storage.ts';
import { AI_DIAGNOSTICS_STORAGE_KEY } from '../../platform/storage-keys.ts';
import { clipboardApi } from '../../registries/api/clipboard.ts';

/**
 * Keeps a short local record of how AI requests ended, draws it as a list and copies the latest
 * entries as text. Each outcome is redacted, shortened and given defaults before it is stored, and
 * goes through the same steps again when it is read back. Storage holds the only copy: recording
 * and clearing change it first and then draw the list from it.
 */
const KEPT = 20;
const COPIED = 5;
/**
 * One list for both the type of the budget and the loop that fills it, so a figure added here
 * appears in both.
 */
const FIGURES = [
  'systemTokens',
  'userTokens',
  'contractTokens',
  'contextTokens',
  'totalPromptTokens',
  'totalPromptLimit',
  'bodyBytes',
  'bodyBytesLimit',
] as const;

export interface LocalAiDiagnostic {
  at: string;
  task: string;
  ok: boolean;
  requestId: string;
  stage: string;
  reasonCode: string;
  status: number;
  provider: string;
  model: string;
  budget: Record<(typeof FIGURES)[number], number>;
}

/**
 * Values are unknown because they may come from a caller or from stored JSON; the sanitizer turns
 * them into a full entry.
 */
type Outcome = Partial<Record<keyof LocalAiDiagnostic, unknown>>;

export function bindAiDiagnostics(): void {
  onClick(els.copyAiDiagnosticBtn, copyLatestAiDiagnostic);
  onClick(els.clearAiDiagnosticsBtn, clearLocalAiDiagnostics);
  renderLocalAiDiagnostics();
}

/** Oldest first. */
export const readLocalAiDiagnostics = (): LocalAiDiagnostic[] =>
  recordsOf(persistentStore.readJson(AI_DIAGNOSTICS_STORAGE_KEY)).slice(-KEPT).map(sanitizeLocalAiDiagnostic);

/**
 * The list is limited to 20 on writing and again on reading: of 25 stored entries, the last 20
 * would be used.
 */
export function recordLocalAiDiagnostic(outcome: Outcome): void {
  const entries = appendLimited(readLocalAiDiagnostics(), sanitizeLocalAiDiagnostic(outcome), KEPT);
  persistentStore.writeJson(AI_DIAGNOSTICS_STORAGE_KEY, entries);
  renderLocalAiDiagnostics();
}

function sanitizeLocalAiDiagnostic(outcome: Outcome): LocalAiDiagnostic {
  // Redacted before it is cut. The other way round, a key could be cut in two and the remaining
  // piece no longer be recognised.
  const text = (value: unknown, longest: number): string =>
    redactAiSecrets(firstWords(value)).slice(0, longest);
  // Figures that the budget lacks become 0 below, which the report treats as not returned.
  const budget = readAiServerBudget(outcome.budget);
  return {
    at: firstWords(outcome.at) || new Date().toISOString(),
    task: text(outcome.task, 48) || 'AI请求',
    ok: outcome.ok === true,
    requestId: text(outcome.requestId, 80),
    stage: text(outcome.stage, 80),
    reasonCode: text(outcome.reasonCode, 80),
    status: toNumber(outcome.status),
    provider: text(outcome.provider, 80),
    model: text(outcome.model, 120),
    budget: recordFor(FIGURES, (figure) => budget[figure] ?? 0),
  };
}

function renderLocalAiDiagnostics(): void {
  // Newest first on the page. The array was made by this read, so reversing it in place leaves the
  // stored order alone.
  const entries = readLocalAiDiagnostics().reverse();
  writeStatus(
    els.aiDiagnosticsStatus,
    entries.length ? `本机保留 ${entries.length} 条去敏诊断。` : '暂无 AI 诊断记录。',
  );
  const articles = entries.map(
    (entry) =>
      html`<article class="ai-diagnostic-entry${entry.ok ? '' : ' is-error'}"><strong>${entry.task} · ${verdictOf(entry)}</strong><p>${formatLocalAiDiagnostic(entry)}</p></article>`,
  );
  show(els.aiDiagnosticsList, html`${articles}`);
}

/** Without a clipboard the text is shown, to be copied by hand. */
async function copyLatestAiDiagnostic(): Promise<void> {
  // Takes the five latest and puts the newest on top, one line each. With no entries the text is
  // empty, and the clipboard is left alone.
  const text = readLocalAiDiagnostics().slice(-COPIED).reverse().map(formatLocalAiDiagnostic).join('\n');
  if (!text) return writeStatus(els.aiDiagnosticsStatus, '暂无可复制的 AI 诊断。');
  const { ok } = await clipboardApi.writeText(text);
  writeStatus(els.aiDiagnosticsStatus, ok ? `最近 ${COPIED} 条去敏诊断已复制。` : text);
}

function clearLocalAiDiagnostics(): void {
  persistentStore.remove(AI_DIAGNOSTICS_STORAGE_KEY);
  renderLocalAiDiagnostics();
}

/**
 * Empty values are written as a dash, so the fields keep their places in the line; a status of 0
 * also becomes "HTTP -".
 */
function formatLocalAiDiagnostic(entry: LocalAiDiagnostic): string {
  const { at, task, status, stage, reasonCode, requestId, budget } = entry;
  const circumstances = [
    `HTTP ${status || '-'}`,
    stage || '-',
    reasonCode || '-',
    `请求 ID ${requestId || '-'}`,
  ];
  return [at, task, verdictOf(entry), ...circumstances, describeBudget(budget)].join('｜');
}

function describeBudget(budget: LocalAiDiagnostic['budget']): string {
  const { systemTokens, userTokens, contractTokens, contextTokens, totalPromptTokens, totalPromptLimit } =
    budget;
  // A total of 0 is what the sanitizer leaves when no figures came, so it is reported as no
  // budget.
  if (!totalPromptTokens) return '未返回预算';
  const parts = `system ${systemTokens} / 玩家 ${userTokens} / 合同 ${contractTokens} / 上下文 ${contextTokens}`;
  // The limit is added only if there is one: a total of 900 with a limit of 1200 ends in "900 /
  // 1200", without it in "900".
  return `${parts} / 总计 ${totalPromptTokens}${totalPromptLimit ? ` / ${totalPromptLimit}` : ''}`;
}

const verdictOf = ({ ok }: LocalAiDiagnostic): string => (ok ? '成功' : '失败');
