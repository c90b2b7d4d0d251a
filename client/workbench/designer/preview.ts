// 候选预览: a candidate card by card, for the player to choose from. Nothing here touches the workbench.
import { splitDomainEffects } from '../../../game/authoring/character/domain-effects.ts';
import {
  canApplyCandidate,
  createDuelAiCandidate,
  type DesignedDraft,
  type DraftStandardization,
  type DuelAiCandidate,
  type DuelAiSuggestion,
  hasHand,
  includeCandidateCard,
} from '../../../game/authoring/drafts/candidate.ts';
import type { CardStandardizationReport } from '../../../game/authoring/drafts/standardizer.ts';
import { OC_SEMANTIC_STATE_LABELS } from '../../../game/authoring/interpretation/answer.ts';
import type { OcClauseReport } from '../../../game/authoring/interpretation/validation.ts';
import { ownEntry } from '../../../game/base/json.ts';
import { distinct } from '../../../game/base/lists.ts';
import { state } from '../../../game/state/state.ts';
import { els } from '../../page/elements.ts';
import { html, type Markup, show } from '../../page/markup.ts';
import { bringIntoSight } from '../hand-card/status.ts';

/**
 * Turns a suggestion into a candidate, keeps it in state and shows it with one checkbox per card
 * report. A row's place among the reports is written into its checkbox and comes back as a number
 * when the box changes, so that number must keep meaning the same card. A change updates the
 * candidate and the apply button but does not redraw the preview. Remarks on the domain, on
 * uncovered wording and on the source's clauses only inform the player.
 */
export function stageDuelAiSuggestion(
  suggestion: DuelAiSuggestion,
  standardization: DraftStandardization,
): void {
  const candidate = createDuelAiCandidate(suggestion, standardization);
  state.pendingDuelAiCandidate = candidate;
  show(els.duelAiCandidatePreview, candidatePreview(candidate));
  syncDuelAiCandidateApplyState(candidate);
  bringIntoSight(els.duelAiCandidatePreview);
}

export function handleDuelAiCandidateSelection({ target }: Event): void {
  const candidate = state.pendingDuelAiCandidate;
  // The listener sits on the whole preview, so changes may come from something other than an
  // input, or when no candidate is pending.
  if (!candidate || !(target instanceof HTMLInputElement)) return;
  includeCandidateCard(candidate, Number(target.dataset.duelAiCardInclude), target.checked);
  syncDuelAiCandidateApplyState(candidate);
}

function syncDuelAiCandidateApplyState(candidate: DuelAiCandidate): void {
  const button = els.duelAiCandidateApplyBtn;
  const count = candidate.includedCardIndexes.length;
  if (!button) return;
  // Whether the button works is decided by canApplyCandidate, the same test that applying repeats;
  // the count only shapes the label.
  button.disabled = !canApplyCandidate(candidate);
  button.textContent = count > 0 ? `应用 ${count} 张候选到工作台` : '请先选择要加入的牌';
}

function candidatePreview(candidate: DuelAiCandidate): Markup {
  // The heading counts the suggestion's hands while the rows come from the card reports. These are
  // two lists, and hasHand tells for each row whether a hand belongs to it.
  const { suggestion, standardization } = candidate;
  const { cards, unresolvedCount } = standardization;
  // Unresolved fragments change only this sentence; they do not by themselves block applying.
  const coverage =
    unresolvedCount > 0
      ? `有 ${unresolvedCount} 条自然语言片段未被本地规则完全覆盖；结构化原子效果已独立校验。`
      : '全部卡牌已通过结构化原子效果编译，文案未发现未覆盖片段。';
  return html`<header>
      <h4>${suggestion.name || '未命名角色'} · ${suggestion.specialHands.length} 张卡牌</h4>
      <p class="help">${coverage}</p>
      ${domainRemark(suggestion)}
    </header>
    ${renderDuelAiSourceInterpretation(suggestion)}
    ${
      cards.length > 0
        ? html`<ol class="proposed">${cards.map((report, place) => cardRow(report, place, candidate))}</ol>`
        : html`<p class="help">候选没有卡牌报告。</p>`
    }`;
}

function domainRemark({ domain, canonicalV3 }: DuelAiSuggestion): Markup {
  // What is left over are the effects without a place in the duel. A suggestion without a
  // structured domain has none and gets no remark, and repeated entries are named once.
  const { left } = splitDomainEffects(canonicalV3?.domain?.effects ?? []);
  return html`${left.length > 0 && html`<p class="help">领域“${domain}”的这些效果在对战中没有位置，不会发生：${distinct(left).join('、')}。</p>`}`;
}

/**
 * Places count from zero and are shown from one, so an unnamed card at place 0 is called 卡牌 1. A
 * row without a hand has its box disabled, and of a dsl with several lines only the first is
 * shown.
 */
function cardRow(report: CardStandardizationReport, place: number, candidate: DuelAiCandidate): Markup {
  const { cardName, compiledEffects, dsl, unresolved } = report;
  return html`<li>
    <label class="setting">
      <span>${cardName || `卡牌 ${place + 1}`}<small>${unresolved.length > 0 ? '需进一步处置，可明确选择是否保留' : '加入工作台'}</small></span>
      <input type="checkbox" data-duel-ai-card-include="${place}" ${candidate.includedCardIndexes.includes(place) && 'checked'} ${!hasHand(candidate.suggestion, place) && 'disabled'}>
    </label>
    <p class="help">${compiledEffects.length} 个原子效果${dsl && ` · ${dsl.split('\n')[0]}`}</p>
    ${unresolved.length > 0 ? coverageHints(unresolved) : html`<p class="help">结构化效果与文案检查均已完成。</p>`}
  </li>`;
}

/**
 * Called only when there is at least one fragment. The details element starts closed, so the
 * number in its summary is what the player sees first.
 */
function coverageHints(fragments: readonly string[]): Markup {
  return html`<details class="bench-drawer">
    <summary>${fragments.length} 条文案覆盖提示</summary>
    <p class="help">下面的文案没有对应的预设效果，不会自行生效。勾选这张牌会保留原始描述和已编译的效果，之后可在图形化编辑里继续处理。至少编译出一个效果的牌默认已勾选。</p>
    <ul>${fragments.map((fragment) => html`<li>${fragment}</li>`)}</ul>
  </details>`;
}

function renderDuelAiSourceInterpretation({ aiDraft }: DuelAiSuggestion): Markup {
  const clauses = aiDraft?.semanticValidation?.clauseReports ?? [];
  // Without a draft or without clauses the whole section is left out, heading included. The check
  // also assures clauseEntry of a draft to look ids up in.
  if (!aiDraft || clauses.length === 0) return html``;
  return html`<section>
    <h5>原文语义整理</h5>
    <p class="help">逐条显示哪些设定已编译，哪些只保留说明或仍需确认。</p>
    <div class="clauses" tabindex="0">${clauses.map((clause) => clauseEntry(clause, aiDraft))}</div>
  </section>`;
}

/** A clause cites sentences and cards by id. The player knows them by their words, so those follow. */
function clauseEntry(clause: OcClauseReport, { sourceDocument, character }: DesignedDraft): Markup {
  const { id, disposition, meaning, sourceRefs, cardRefs, reason } = clause;
  // An id that matches no sentence gives undefined, which quote turns into nothing. With s1 and s2
  // cited and only s1 found, both ids are listed and a single quotation follows them.
  const sentences = sourceRefs.map((ref) => sourceDocument?.segments.find((one) => one.id === ref)?.text);
  const cards = cardRefs.map((ref) => character.cards.find((card) => card.id === ref)?.name);
  // A disposition without a label of its own is worded as needing confirmation. The class name
  // below falls back only when the disposition is empty, so an unlabelled one still appears there
  // as it came.
  const label =
    ownEntry(OC_SEMANTIC_STATE_LABELS, disposition) ?? OC_SEMANTIC_STATE_LABELS['needs-confirmation'];
  return html`<article class="clause duel-custom-effect-semantic-card status-${disposition || 'needs-confirmation'}">
    <b>${label} · ${meaning || id || '未命名语义'}</b>
    ${sourceRefs.length > 0 && html`<p>原文：${sourceRefs.join('、')}${sentences.map(quote)}</p>`}
    ${cardRefs.length > 0 && html`<p>候选卡：${cardRefs.join('、')}${cards.map(quote)}</p>`}
    ${reason && html`<p>${reason}</p>`}
  </article>`;
}

/**
 * Absent and empty words give an empty text, so no bare brackets are shown.
 */
const quote = (words: string | undefined): string => (words ? `「${words}」` : '');
