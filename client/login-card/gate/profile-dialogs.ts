// The two forms of the points competition: the signature and the group. Each answers empty when it is cancelled.
import { isSignature } from '../../../game/login-card/name.ts';
import {
  normalizePointsCompetitionGroup,
  POINTS_COMPETITION_GROUPS,
  type PointsGroup,
} from '../../../game/login-card/points-terms.ts';
import { html, type Markup, show } from '../../page/markup.ts';

const SIGNATURE_LENGTH = 80;

interface ProfileForm<Answer> {
  title: string;
  description: string;
  field: Markup;
  confirmLabel: string;
  /** Empty for what cannot be accepted. */
  validate(value: string): Answer | '';
}

export function promptCompetitionSignature(cardId: string, nickname = ''): Promise<string> {
  return createCompetitionProfileDialog({
    title: '签署比赛卡',
    description: `比赛卡 ${cardId} 需要选手签名。此签名会作为比赛昵称显示。`,
    field: html`选手签名<input name="answer" value="${nickname.trim()}" maxlength="${SIGNATURE_LENGTH}"
      autocomplete="nickname" placeholder="输入选手签名" />`,
    confirmLabel: '确认签名',
    validate(value) {
      const signature = value.trim().slice(0, SIGNATURE_LENGTH).trim();
      return isSignature(signature) ? signature : '';
    },
  });
}

export function promptCompetitionGroup(): Promise<PointsGroup | ''> {
  return createCompetitionProfileDialog({
    title: '选择所属属群',
    description: '所属属群会同步到比赛卡与匹配资料，登记后不可在对战中临时更改。',
    field: html`所属属群<select name="answer">
        <option value="" disabled selected>请选择所属属群</option>
        ${POINTS_COMPETITION_GROUPS.map((group) => html`<option value="${group}">${group}</option>`)}
      </select>`,
    confirmLabel: '确认属群',
    validate: normalizePointsCompetitionGroup,
  });
}

function createCompetitionProfileDialog<Answer>(form: ProfileForm<Answer>): Promise<Answer | ''> {
  const dialog = drawDialog(form);
  const field = dialog.querySelector<HTMLInputElement | HTMLSelectElement>('[name="answer"]');
  return new Promise<Answer | ''>((resolve) => {
    dialog.querySelector('form')?.addEventListener('submit', (event) => {
      event.preventDefault();
      const answer = form.validate(field?.value ?? '');
      if (answer) resolve(answer);
      else dialog.querySelector('[role="alert"]')?.removeAttribute('hidden');
    });
    onCancel(dialog, () => resolve(''));
    dialog.showModal();
    field?.focus();
    // The first letter that is typed replaces the placeholder name.
    if (field instanceof HTMLInputElement) field.select();
  }).finally(() => {
    dialog.close();
    dialog.remove();
  });
}

function onCancel(dialog: HTMLDialogElement, cancel: () => void): void {
  // A selection that is dragged out of the field also ends in a click beside the form.
  let beganInside = false;
  dialog.addEventListener('pointerdown', ({ target }) => {
    beganInside = target !== dialog;
  });
  dialog.addEventListener('click', ({ target }) => {
    if (target === dialog && !beganInside) cancel();
  });
  dialog.querySelector('[data-cancel]')?.addEventListener('click', cancel);
  // Escape is no way out, but a browser closes the dialog all the same when it is pressed again.
  dialog.addEventListener('cancel', (event) => event.preventDefault());
  dialog.addEventListener('close', cancel);
}

function drawDialog({ title, description, field, confirmLabel }: ProfileForm<unknown>): HTMLDialogElement {
  const dialog = document.createElement('dialog');
  dialog.className = 'login-card-profile-dialog';
  dialog.setAttribute('aria-label', title);
  show(
    dialog,
    html`<form class="enamel" novalidate>
      <h2>${title}</h2>
      <p>${description}</p>
      <label class="field">${field}</label>
      <p class="error-text" role="alert" hidden>请完成此项登记后继续。</p>
      <button type="button" class="link" data-cancel>取消</button>
      <div class="edge low"><button type="submit">${confirmLabel}</button></div>
    </form>`,
  );
  document.body.append(dialog);
  return dialog;
}
