// A button whose request is under way. It is marked busy, so that a refresh of the settings does not open it again.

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
