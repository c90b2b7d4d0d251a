// @vitest-environment happy-dom
import { beforeEach, expect, test } from 'vitest';
import {
  activateModalLayer,
  deactivateModalLayer,
  isTopModalLayer,
  resetModalLayersForTest,
  restoreNativeDialogForModal,
  suspendNativeDialogForModal,
} from '../../../client/platform/modal-stack.ts';

beforeEach(resetModalLayersForTest);

const layer = (): HTMLElement => document.createElement('section');
const look = (element: HTMLElement) => ({
  depth: Number(element.style.zIndex),
  order: element.dataset.modalStackOrder,
  inert: element.hasAttribute('inert'),
});
const untouched = { depth: 0, order: undefined, inert: false };

test('only the top layer takes input, whatever order they are opened and closed in', () => {
  const [first, second] = [layer(), layer()];
  activateModalLayer(first);
  expect(activateModalLayer(second)).toBe(2147483601);
  expect(look(first)).toEqual({ depth: 2147483600, order: '1', inert: true });
  expect(look(second)).toEqual({ depth: 2147483601, order: '2', inert: false });

  activateModalLayer(first);
  expect([isTopModalLayer(first), isTopModalLayer(second)]).toEqual([true, false]);
  expect(look(second)).toEqual({ depth: 2147483600, order: '1', inert: true });

  expect(deactivateModalLayer(first)).toBe(true);
  expect(look(first)).toEqual(untouched);
  expect(look(second)).toEqual({ depth: 2147483600, order: '1', inert: false });
});

test('a layer that was never opened is cleaned all the same', () => {
  const stray = layer();
  stray.style.zIndex = '5';
  stray.setAttribute('inert', '');
  expect(deactivateModalLayer(stray)).toBe(false);
  expect(look(stray)).toEqual(untouched);
  expect([activateModalLayer(null), activateModalLayer({ style: {} }), deactivateModalLayer('x')]).toEqual([
    0,
    0,
    false,
  ]);
});

test('however many layers open, none leaves the range of depths', () => {
  const depths = Array.from({ length: 50 }, () => activateModalLayer(layer()));
  expect(depths.slice(45)).toEqual([2147483645, 2147483646, 2147483646, 2147483646, 2147483646]);
});

test('a dialog steps aside for a layer and comes back, unless it has left the page', () => {
  const dialog = document.createElement('dialog');
  document.body.append(dialog);
  const owner = layer();
  expect(suspendNativeDialogForModal(owner, dialog)).toBe(false);
  dialog.showModal();
  expect(suspendNativeDialogForModal(owner, dialog)).toBe(true);
  expect(dialog.open).toBe(false);
  const other = document.createElement('dialog');
  document.body.append(other);
  other.showModal();
  expect(suspendNativeDialogForModal(owner, other)).toBe(false);
  expect(other.open).toBe(true);

  expect(restoreNativeDialogForModal(owner)).toBe(true);
  expect(dialog.open).toBe(true);
  expect(restoreNativeDialogForModal(owner)).toBe(false);

  suspendNativeDialogForModal(owner, dialog);
  dialog.remove();
  expect(restoreNativeDialogForModal(owner)).toBe(false);
  document.body.append(dialog);
  expect(restoreNativeDialogForModal(owner)).toBe(false);
});
