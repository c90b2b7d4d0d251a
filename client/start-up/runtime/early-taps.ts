// The pages behind the first wheel are there before their code is. A tap on one of their buttons is kept, and
// answered once everything works.

const LATE = [
  '#tutorialCenterBtn',
  ...['duel', 'characterArena', 'debateForum', 'storyPlaza', 'aiNarrative'].map((id) => `#${id} button`),
].join();

/** Answers the last tap when the returned function is called. */
export function keepEarlyTaps(): () => void {
  let tapped: HTMLElement | undefined;
  const keep = (event: Event): void => {
    const button = event.target instanceof Element ? event.target.closest<HTMLElement>(LATE) : null;
    if (!button) return;
    event.stopImmediatePropagation();
    tapped?.removeAttribute('aria-busy');
    tapped = button;
    button.setAttribute('aria-busy', 'true');
  };
  window.addEventListener('click', keep, { capture: true });
  return () => {
    window.removeEventListener('click', keep, { capture: true });
    tapped?.removeAttribute('aria-busy');
    tapped?.click();
  };
}
