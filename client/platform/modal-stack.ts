// Layers over the page: which of them is on top. Only the top one takes input. A layer that opens over a native
// dialog closes that dialog for the time being and brings it back afterwards.

const MODAL_LAYER_BASE = 2_147_483_600;
const MODAL_LAYER_MAX = 2_147_483_646;

export const modalLayerConstants = Object.freeze({ base: MODAL_LAYER_BASE, max: MODAL_LAYER_MAX });

/** The open layers, bottom first. */
let layers: HTMLElement[] = [];

const isLayer = (value: unknown): value is HTMLElement => value instanceof Element && 'style' in value;

/** Puts the layer on top, also one that is open already; answers its depth, 0 for what cannot be a layer. */
export function activateModalLayer(element: unknown): number {
  if (!isLayer(element)) return 0;
  layers = [...layers.filter((layer) => layer !== element), element];
  restack();
  return Number(element.style.zIndex) || 0;
}

/** Takes the layer off the stack; true when it was on it. */
export function deactivateModalLayer(element: unknown): boolean {
  if (!isLayer(element)) return false;
  const wasOpen = layers.includes(element);
  layers = layers.filter((layer) => layer !== element);
  release(element);
  restack();
  return wasOpen;
}

export function isTopModalLayer(element: unknown): boolean {
  return layers.length > 0 && layers.at(-1) === element;
}

function restack(): void {
  for (const [position, layer] of layers.entries()) {
    layer.style.zIndex = String(Math.min(MODAL_LAYER_BASE + position, MODAL_LAYER_MAX));
    layer.setAttribute('data-modal-stack-order', String(position + 1));
    layer.toggleAttribute('inert', position < layers.length - 1);
  }
}

function release(layer: HTMLElement): void {
  layer.style.zIndex = '';
  layer.removeAttribute('inert');
  layer.removeAttribute('data-modal-stack-order');
}

/** The dialog that each layer closed; a layer that is gone takes its entry along. */
const suspendedDialogs = new WeakMap<Element, HTMLDialogElement>();

/** Closes the open dialog on the layer's behalf; each layer holds one at most. */
export function suspendNativeDialogForModal(
  owner?: Element | null,
  dialog?: HTMLDialogElement | null,
): boolean {
  if (!owner || !dialog?.open || suspendedDialogs.has(owner)) return false;
  try {
    dialog.close();
  } catch {
    return false;
  }
  suspendedDialogs.set(owner, dialog);
  return true;
}

/** Shows the layer's suspended dialog again; it is tried once. */
export function restoreNativeDialogForModal(owner?: Element | null): boolean {
  const dialog = owner ? suspendedDialogs.get(owner) : undefined;
  if (!owner || !dialog) return false;
  suspendedDialogs.delete(owner);
  if (!dialog.isConnected || dialog.open) return false;
  try {
    dialog.showModal();
    return true;
  } catch {
    return false;
  }
}

export function resetModalLayersForTest(): void {
  layers.forEach(release);
  layers = [];
}
