// The status lines of gate and card manager. The start-up writes the gate's until the login module has loaded.
import { takeBack, writeStatus } from '../page/status-line.ts';

export type GateStatusStyle = 'error-text' | 'login-card-status-loading';

/** The start-up's word: it waits, or something went wrong. */
export function setEntryLoginStatus(message: string, isError = false): void {
  setGateStatus(message, isError ? 'error-text' : 'login-card-status-loading');
}

export function setGateStatus(message: string, style?: GateStatusStyle): HTMLElement | null {
  const line = document.getElementById('loginCardStatus');
  if (!line) return null;
  line.textContent = message;
  line.classList.toggle('error-text', style === 'error-text');
  line.classList.toggle('login-card-status-loading', style === 'login-card-status-loading');
  return line;
}

export function setManagerStatus(message: string, isError = false): void {
  writeStatus(managerLine(), message, isError);
}

export const takeBackManagerStatus = (answer: string, sayInstead: () => void): void =>
  takeBack(managerLine(), answer, sayInstead);

const managerLine = (): HTMLElement | null => document.getElementById('loginCardManagerStatus');
