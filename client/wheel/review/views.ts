// Everything that only the debug mode shows, as one part of the site's code.
import '../../../site/styles/review.css';
import '../../../site/styles/strength.css';
import { els } from '../../page/elements.ts';
import { onChange, onClick } from '../../page/handlers.ts';
import { renderCreatorTemplatePreview } from './creator-template.ts';
import {
  addDebugEntry,
  deleteDebugEntry,
  loadDebugEntryEditorSelection,
  saveDebugEntry,
} from './entry-editor.ts';

export { renderFlowGraph } from './flow-graph.ts';
export { renderFlowTree } from './flow-tree.ts';
export { renderDebugForceControl } from './forced-option.ts';
export { renderWheelLibrary } from './wheel-library.ts';

/**
 * Connects the template preview and the entry editor to their controls, while the module around it
 * hands on the review views and loads their styles. The preview is drawn once right away, so it is
 * there before the first click, and the same function then answers the button.
 */
export function bindDebugTools(): void {
  renderCreatorTemplatePreview();
  onClick(els.generateTemplateBtn, renderCreatorTemplatePreview);
  onChange(els.debugEntrySelect, loadDebugEntryEditorSelection);
  onClick(els.debugEntryAddBtn, addDebugEntry);
  onClick(els.debugEntrySaveBtn, saveDebugEntry);
  onClick(els.debugEntryDeleteBtn, deleteDebugEntry);
}
