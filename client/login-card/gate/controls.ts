// The gate's elements. It does without the page's table of elements, which it would have to wait for.
import { messageOf } from '../../../game/base/errors.ts';
import { type GateStatusStyle, setGateStatus } from '../status-lines.ts';

export const byId = (id: string): HTMLElement | null => document.getElementById(id);

export const inputById = (id: string): HTMLInputElement | null =>
  document.querySelector<HTMLInputElement>(`input#${id}`);

export function onPress(id: string, act: (event: MouseEvent) => unknown): void {
  byId(id)?.addEventListener('click', (event) => void act(event));
}

export function tellAtGate(message: string, style?: GateStatusStyle): void {
  // On a short screen the line may lie above the way that was tapped.
  setGateStatus(message, style)?.scrollIntoView?.({ block: 'nearest' });
}

export const failAtGate = (fallback: string) => (error: unknown) =>
  tellAtGate(messageOf(error, fallback), 'error-text');
