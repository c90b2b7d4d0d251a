// A line in which the page answers, in red when something went wrong.
import { setText } from './writes.ts';

type Line = Element | null | undefined;

/** The answer to something that the player did. A screen reader says it each time. */
export function writeStatus(line: Line, message = '', isError = false): void {
  if (!line) return;
  line.textContent = message;
  line.classList.toggle('error-text', isError);
}

/** For an answer that no longer holds. Whatever the line says by now instead of it stays. */
export function takeBack(line: Line, answer: string, sayInstead = (): void => writeStatus(line)): void {
  if (line?.textContent === answer) sayInstead();
}

/** For a line that is written at every render or poll. A screen reader says only what has changed. */
export function refreshStatus(line: Line, message: string, isError = false): void {
  setText(line, message);
  line?.classList.toggle('error-text', isError);
}
