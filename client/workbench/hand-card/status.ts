// The editor's two status lines: one for the card, one for its effect text.
import { els } from '../../page/elements.ts';
import { writeStatus } from '../../page/status-line.ts';

export function updateCustomDuelHandStatus(message: string, isError = false): void {
  writeStatus(els.duelCustomHandStatus, message, isError);
}

export function updateCustomDuelEffectNormalizeStatus(message = '', isError = false): void {
  writeStatus(els.duelCustomEffectNormalizeStatus, message, isError);
}

/** On a phone the answer to a tap may stand a screen away from it. */
export function bringIntoSight(element: HTMLElement | undefined): void {
  element?.scrollIntoView({ block: 'nearest' });
}
