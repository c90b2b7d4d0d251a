// 原文语义整理结果: what the AI made of a long text, clause by clause beside the player's own words.
import {
  OC_SEMANTIC_STATE_LABELS,
  type OcInterpretationClause,
  type OcInterpretationGroup,
} from '../../../game/authoring/interpretation/answer.ts';
import type { OcInterpretationValidation } from '../../../game/authoring/interpretation/validation.ts';
import { ownEntry } from '../../../game/base/json.ts';
import { state } from '../../../game/state/state.ts';
import { els } from '../../page/elements.ts';
import { html, type Markup, show } from '../../page/markup.ts';

/**
 * Called without a validation, as at the start of each new reading, it empties and hides the
 * section. A refused answer can be passed too, and its groups are then shown beneath the error.
 */
export function renderCustomDuelEffectSemanticReview(validation?: OcInterpretationValidation): void {
  const section = els.duelCustomEffectSemanticReview;
  if (!section) return;
  const groups = validation?.value.groups ?? [];
  // Just the first error is shown, and none when there are no groups, since the section is hidden
  // then.
  const error = groups.length > 0 ? validation?.errors[0] : undefined;
  section.hidden = groups.length === 0;
  show(
    els.duelCustomEffectSemanticGroups,
    html`${error && html`<p class="error-text">安全校验未通过：${error.message || '未知错误'}</p>`}${groups.map(groupSection)}`,
  );
}

function groupSection({ id, name, clauses }: OcInterpretationGroup): Markup {
  return html`<section data-semantic-group="${id}">
    <h5>${name || '未命名能力组'}</h5>
    ${clauses.length > 0 ? clauses.map(clauseEntry) : html`<p class="help">此分组没有可展示子句。</p>`}
  </section>`;
}

function clauseEntry({ disposition, sourceRefs, meaning, reason, dsl }: OcInterpretationClause): Markup {
  // A clause without a disposition counts as needing confirmation. One that has no label is shown
  // by its raw value.
  const verdict = disposition || 'needs-confirmation';
  const segments = state.customDuelEffectSourceDocument?.segments ?? [];
  // The quotation is looked up in the player's own text by segment id. A reference that matches no
  // segment is dropped: of two references with one known, that one's text stands alone; with none
  // known, the placeholder appears.
  const source = sourceRefs.flatMap((ref) => segments.find(({ id }) => id === ref)?.text ?? []).join(' / ');
  return html`<article class="clause" data-semantic-state="${verdict}">
    <b>${ownEntry(OC_SEMANTIC_STATE_LABELS, verdict) ?? verdict}</b>
    <p>原文：${source || '未找到引用原文'}</p>
    <p>整理：${meaning}</p>
    ${reason && html`<p>说明：${reason}</p>`}
    ${dsl.length > 0 && html`<pre>${dsl.join('\n')}</pre>`}
  </article>`;
}
