// The workbench for characters of one's own, put together. Importing this connects it to the page.
import { character } from '../../game/character/index.ts';
import { connectDuelView } from '../duel/runtime/view-port.ts';
import { els } from '../page/elements.ts';
import { persistentStore } from '../platform/storage.ts';
import { DUEL_AI_ASSIST_STORAGE_KEY } from '../platform/storage-keys.ts';
import { workbenchAi } from './ai-port.ts';
import { bindCharacterForm } from './character/controls.ts';
import { offerRanksAndGrades, readCustomDuelForm } from './character/fields.ts';
import { populateDuelDefinitionSelects } from './character/library.ts';
import { renderDuelCustomList } from './character/list.ts';
import {
  addCustomDuelCharacter,
  buildCustomDuelCard,
  clearCustomDuelCharacters,
  editCustomDuelCharacter,
  removeCustomDuelCharacter,
} from './character/own-characters.ts';
import { bindSpecialTerms, renderDuelSpecialTermList } from './character/special-terms.ts';
import { keepUnsavedForm } from './character/unsaved.ts';
import { bindAiDesigner } from './designer/dialog.ts';
import { bindEncyclopedia } from './encyclopedia/window.ts';
import { bindHandCardEditor, populateDuelCustomHandTypeSelect } from './hand-card/index.ts';
import { renderPendingCustomDuelHandList } from './hand-card/pending-list.ts';
import {
  applyCombatPowerImportToDuelForm,
  bindImports,
  importCombatPowerCodeToDuel,
} from './imports/imports.ts';
import { connectWorkbench } from './port.ts';

// Until this line runs, a start-up call to the port's method does nothing. The function can be
// handed over here because its declaration is hoisted, but it reads `subjects` and `isBound` from
// further down, so it may only be called once this module has run through.
connectWorkbench({ initializeDuelCustomPanel });
connectDuelView({ renderOwnCharacters: renderDuelCustomList });
character.register({
  buildCustomDuelCard,
  readCustomDuelForm,
  addCustomDuelCharacter,
  editCustomDuelCharacter,
  removeCustomDuelCharacter,
  clearCustomDuelCharacters,
  importCombatPowerCodeToDuel,
  applyCombatPowerImportToDuelForm,
});

const subjects = [
  bindEncyclopedia,
  bindCharacterForm,
  bindHandCardEditor,
  bindImports,
  bindSpecialTerms,
  bindAiDesigner,
];
/**
 * The panel can be initialised more than once. The lists are filled and drawn on each call, the
 * binding is done on the first.
 */
let isBound = false;

/** Needs the duel's documents. Until then the form takes nothing, since filling its lists resets them. */
function initializeDuelCustomPanel(): void {
  // Taken before `isBound` changes, because the answer is needed again further down, when
  // `isBound` is already true.
  const isFirst = !isBound;
  if (isFirst) for (const bind of subjects) bind();
  isBound = true;
  // Any stored value but 'yes', and none at all, leaves the box unticked.
  if (els.duelAiAssistToggle)
    els.duelAiAssistToggle.checked = persistentStore.read(DUEL_AI_ASSIST_STORAGE_KEY) === 'yes';
  offerRanksAndGrades();
  populateDuelDefinitionSelects();
  populateDuelCustomHandTypeSelect();
  // Has to come after the three calls that fill the lists, since filling resets them.
  if (isFirst) keepUnsavedForm();
  renderDuelCustomList();
  renderPendingCustomDuelHandList();
  renderDuelSpecialTermList();
  workbenchAi.syncDuelAiAssistPanel();
  // Stays last: if a step above throws, the form remains inert and takes no input while half
  // prepared.
  els.customCharacterInterface?.removeAttribute('inert');
}
