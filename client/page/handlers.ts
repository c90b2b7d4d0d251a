// Binding a control that the page may lack.

export function onClick(control: HTMLElement | undefined, handler: (event: MouseEvent) => unknown): void {
  control?.addEventListener('click', (event) => void handler(event));
}

export function onChange<Control extends HTMLElement>(
  control: Control | undefined,
  handler: (control: Control) => unknown,
): void {
  control?.addEventListener('change', () => void handler(control));
}
