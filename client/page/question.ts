// A question in the middle of something: a few words, and a button for each answer.
import { keysOf } from '../../game/base/json.ts';
import { html, show } from './markup.ts';
import { letRead } from './reading-time.ts';

export interface Question<Answer extends string> {
  title: string;
  text: string;
  /** Answers and their labels. The last is the next thing to do for most players. */
  answers: Readonly<Record<Answer, string>>;
}

/** Null when the question is closed without an answer. */
export function ask<Answer extends string>(question: Question<Answer>): Promise<Answer | null> {
  const dialog = drawQuestion(question);
  const buttons = [...dialog.querySelectorAll('button')];
  return new Promise<Answer | null>((resolve) => {
    for (const [at, answer] of keysOf(question.answers).entries())
      buttons[at]?.addEventListener('click', () => resolve(answer));
    dialog.addEventListener('close', () => resolve(null));
    dialog.showModal();
    letRead(dialog, () => buttons.at(-1)?.focus());
  }).finally(() => {
    dialog.close();
    dialog.remove();
  });
}

function drawQuestion<Answer extends string>({ title, text, answers }: Question<Answer>): HTMLDialogElement {
  const dialog = document.createElement('dialog');
  dialog.className = 'question enamel';
  dialog.setAttribute('aria-label', title);
  const buttons = keysOf(answers).map(
    (answer) => html`<button type="button" data-answer="${answer}">${answers[answer]}</button>`,
  );
  const usual = buttons.pop();
  show(dialog, html`<h2>${title}</h2><p>${text}</p>${buttons}<div class="edge">${usual}</div>`);
  document.body.append(dialog);
  return dialog;
}
