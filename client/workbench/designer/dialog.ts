// The AI designer's dialog. Only applying a candidate writes into the workbench.
import {
  buildSelectedDuelAiSuggestion,
  canApplyCandidate,
  type DuelAiCandidate,
  type DuelAiSuggestion,
  describeAppliedHands,
  toWorkbenchDraft,
} from '../../../game/authoring/drafts/candidate.ts';
import { inferFieldTags } from '../../../game/authoring/pool-card/build.ts';
import { mergeDuelLocalList } from '../../../game/character/custom-texts.ts';
import { state } from '../../../game/state/state.ts';
import { els } from '../../page/elements.ts';
import { onClick } from '../../page/handlers.ts';
import { persistentStore } from '../../platform/storage.ts';
import { DUEL_AI_ASSIST_STORAGE_KEY } from '../../platform/storage-keys.ts';
import { workbenchAi } from '../ai-port.ts';
import { readFields, writeFields } from '../character/fields.ts';
import { renderDuelCustomList } from '../character/list.ts';
import { replaceForm } from '../character/unsaved.ts';
import { updateCustomDuelHandStatus } from '../hand-card/status.ts';
import { handleDuelAiCandidateSelection } from './preview.ts';
import { updateDuelAiStatus } from './status.ts';

/**
 * Opens and closes the designer's dialog and carries a chosen candidate into the workbench. The
 * candidate waits in state.pendingDuelAiCandidate, and ticks in the preview alter it there.
 * Applying checks it once more, lets replaceForm ask about unsaved work, and only then writes the
 * form, the draft and the generated terms. The dialog closes after that; if the player declines,
 * it stays open and the form is untouched.
 */
export function bindAiDesigner(): void {
  onClick(els.duelAiDesignerOpenBtn, openDuelAiDesigner);
  for (const button of [els.duelAiDesignerCloseBtn, ...els.duelAiDesignerCloseButtons])
    onClick(button, closeDuelAiDesigner);
  els.duelAiCandidatePreview?.addEventListener('change', handleDuelAiCandidateSelection);
  onClick(els.duelAiCandidateApplyBtn, applyPendingDuelAiCandidate);
}

function openDuelAiDesigner(): void {
  const { duelAiDesignerDialog: dialog, duelAiAssistToggle: toggle } = els;
  if (!dialog) return;
  // Opening the designer also switches the assistant on. Setting checked from code fires no change
  // event, so storing the choice and syncing the panel have to be done here.
  if (toggle && !toggle.checked) {
    toggle.checked = true;
    persistentStore.write(DUEL_AI_ASSIST_STORAGE_KEY, 'yes');
    workbenchAi.syncDuelAiAssistPanel();
  }
  // showModal can throw on a dialog that is already open.
  if (!dialog.open) dialog.showModal();
  // Put off to a later task, so that it comes after the focus which showModal sets itself.
  setTimeout(() => els.duelAiDescription?.focus());
}

function closeDuelAiDesigner(): void {
  if (els.duelAiDesignerDialog?.open) els.duelAiDesignerDialog.close();
  // Focus returns to the button that opens the dialog, so keyboard users go on from there.
  els.duelAiDesignerOpenBtn?.focus();
}

function applyPendingDuelAiCandidate(): void {
  const candidate = state.pendingDuelAiCandidate;
  if (!candidate || !canApplyCandidate(candidate)) {
    updateDuelAiStatus('当前没有可应用的已校验候选。', true);
    return;
  }
  // The candidate checked above is the one applied, even if state holds another by the time the
  // player has answered.
  void replaceForm(() => apply(candidate));
}

function apply(candidate: DuelAiCandidate): void {
  applyDuelAiSuggestion(buildSelectedDuelAiSuggestion(candidate));
  updateDuelAiStatus(
    `已将明确选择的 ${candidate.includedCardIndexes.length} 张候选应用到工作台；其余候选未写入。你仍可逐项修改，加入角色池前会再次校验。`,
  );
  closeDuelAiDesigner();
  // The launcher stands below everything that has just been filled in.
  els.duelCustomHandStatus?.scrollIntoView({ block: 'center' });
}

/**
 * Hands beyond this number do not reach the form: of 14, the first 12 are written.
 */
const MOST_HANDS = 12;

/** It has at least one hand: without any, a candidate cannot be applied. Whoever is designed is a new character. */
function applyDuelAiSuggestion(suggestion: DuelAiSuggestion): void {
  const { visibleGrade, stage, techniquePower, stats, technique, domain, externalResource, notes } =
    suggestion;
  const { specialHands, generatedTerms, domainScript } = suggestion;
  // Read before anything is written, because the fallbacks and the inferred tags below rest on the
  // form as it was.
  const written = readFields();
  const draft = toWorkbenchDraft(suggestion);
  // Tags that follow from the former fields are taken out again when the fields are replaced. With
  // tags a and b, of which a is inferred, only b is carried over.
  const shown = inferFieldTags(written);
  const termNames = generatedTerms.map(({ name }) => name);
  // Without an id the next save adds a character instead of overwriting the one being edited. It
  // is cleared before the list is drawn, so no entry there stays marked as current.
  state.customDuelEditId = '';
  // The former fields are spread first, so whatever the suggestion does not supply stays, such as
  // library picks, mechanism and tool tags and the manual combat score. An empty suggested name
  // keeps the written one.
  writeFields({
    ...written,
    visibleGrade,
    stage,
    techniquePower,
    stats,
    technique,
    domain,
    externalResource,
    notes,
    name: suggestion.name || written.name,
    tools: suggestion.tools.join('、'),
    traits: mergeDuelLocalList(suggestion.traits, termNames).join('、'),
    domainScript: domainScript && { ...domainScript },
    customHandCards: specialHands.slice(0, MOST_HANDS),
    specialHandTags: written.specialHandTags.filter((tag) => !shown.includes(tag)),
  });
  renderDuelCustomList();
  state.pendingCustomCharacterV3Draft = draft;
  workbenchAi.addGeneratedDuelSpecialTerms(generatedTerms);
  updateCustomDuelHandStatus(describeAppliedHands(specialHands.length, draft));
}
