// What the night holds for as long as the page lives, and the few words in which its rules speak to the outside.
import { nightPorts } from './ports.ts';
import type { DialogKind, DialogText, VelinDialog, VelinIncidentConfig } from './types.ts';

export const night: {
  /** Null until the document has arrived. Nobody changes it afterwards. */
  config: VelinIncidentConfig | null;
  /** The node that the next drawing scrolls to. */
  pendingFocusNodeId: string;
} = { config: null, pendingFocusNodeId: '' };

/** For whatever happens inside a run: none begins before the document is there. */
export function nightConfig(): VelinIncidentConfig {
  if (!night.config) throw new Error('The night was asked for its rules before they were loaded.');
  return night.config;
}

export const nowIso = (): string => new Date(nightPorts.now()).toISOString();
export const randomId = (prefix = 'velin'): string => `${prefix}-${nightPorts.uniqueText()}`;
export const showStatus = (message: string, isError = false): void =>
  nightPorts.page.showStatus(message, isError);
export const render = (): void => nightPorts.page.render();
export const ask = (dialog: VelinDialog): Promise<string | null> => nightPorts.ask(dialog);

/** A dialog with one button, which is only waited for. */
export async function tell(
  title: string,
  paragraphs: readonly DialogText[],
  button: string,
  { kind = 'notice', closable = false }: { kind?: DialogKind; closable?: boolean } = {},
): Promise<void> {
  await ask({ kind, title, paragraphs, actions: [{ id: 'ok', label: button, primary: true }], closable });
}

/** 1214 is "20：14", with a full-width colon. */
export function formatTime(minutes = 0): string {
  const whole = Math.max(0, Math.round(minutes));
  return [Math.floor(whole / 60) % 24, whole % 60].map((part) => String(part).padStart(2, '0')).join('：');
}
