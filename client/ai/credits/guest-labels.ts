// An AI button that is closed to a guest says why. The AI's own buttons are marked; no other loses its text.
import { AI_LOGIN_REQUIRED_MESSAGE } from '../../../game/ai/replies/error.ts';
import { creditsIdentity } from './account.ts';

const aiButtons = () => document.querySelectorAll<HTMLButtonElement>('button[data-ai-control]');

export function watchAiButtons(): void {
  const observer = new MutationObserver(syncGuestLabels);
  for (const button of aiButtons()) observer.observe(button, { attributeFilter: ['disabled'] });
}

export function syncGuestLabels(): void {
  const isGuest = !creditsIdentity();
  for (const button of aiButtons()) {
    const { dataset } = button;
    if (isGuest && button.disabled) {
      dataset.aiLoggedOutOriginalText ??= button.textContent ?? '';
      button.textContent = AI_LOGIN_REQUIRED_MESSAGE;
    } else if (dataset.aiLoggedOutOriginalText !== undefined) {
      button.textContent = dataset.aiLoggedOutOriginalText;
      delete dataset.aiLoggedOutOriginalText;
    }
  }
}
