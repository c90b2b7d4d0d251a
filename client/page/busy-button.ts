// A button whose request is under way. It is marked busy, so that a refresh of its panel does not open it again.

/** Does nothing while the button is still at its last work. */
export async function whileBusy(
  button: HTMLButtonElement | undefined,
  work: () => unknown,
  busyLabel?: string,
): Promise<void> {
  if (button?.ariaBusy === 'true') return;
  const label = button?.textContent ?? '';
  const hadFocus = document.activeElement === button;
  holdButton(button);
  if (button && busyLabel) button.textContent = busyLabel;
  try {
    await work();
  } finally {
    releaseButton(button, true);
    if (button && busyLabel) button.textContent = label;
    // A disabled button loses the focus, and the keyboard would start again at the top of the page.
    if (hadFocus && document.activeElement === document.body) button?.focus({ preventScroll: true });
  }
}

export function holdButton(button: HTMLButtonElement | undefined): void {
  if (!button) return;
  button.disabled = true;
  button.ariaBusy = 'true';
}

export function releaseButton(button: HTMLButtonElement | undefined, isAllowed: boolean): void {
  if (!button) return;
  button.disabled = !isAllowed;
  button.ariaBusy = null;
}
