// A line in which the page answers, in red when something went wrong.

export function writeStatus(line: HTMLElement | undefined, message = '', isError = false): void {
  if (!line) return;
  line.textContent = message;
  line.classList.toggle('error-text', isError);
}
