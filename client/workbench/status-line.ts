// A refusal is told in a status line, and also at the field that has to be mended.

/** Unfolds and marks the field, and puts the cursor into it. The mark goes with the next thing that is typed. */
export function markWrongField(control: HTMLElement | undefined, message: string): void {
  const field = control?.closest('.field');
  if (!control || !field) return;
  const reason = field.querySelector('em') ?? field.appendChild(document.createElement('em'));
  reason.textContent = message;
  field.classList.add('wrong');
  control.setAttribute('aria-invalid', 'true');
  control.addEventListener('input', () => unmark(field), { once: true });
  unfold(control);
  control.focus({ preventScroll: true });
  field.scrollIntoView({ block: 'center' });
}

/** For a form that is filled anew or has been accepted. */
export function unmarkFields(form: Element | undefined): void {
  for (const field of form?.querySelectorAll('.field.wrong') ?? []) unmark(field);
}

/** Opens the element, if it is a foldout, and every foldout around it. */
export function unfold(element: Element | null | undefined): void {
  const foldout = element?.closest('details');
  if (!foldout) return;
  foldout.open = true;
  unfold(foldout.parentElement);
}

function unmark(field: Element): void {
  field.classList.remove('wrong');
  field.querySelector('em')?.remove();
  field.querySelector('[aria-invalid]')?.removeAttribute('aria-invalid');
}
