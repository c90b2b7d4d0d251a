// The one dialog in which a published character is looked at. Its views replace each other whole.
import { messageOf } from '../../../game/base/errors.ts';
import { whileBusy } from '../../page/busy-button.ts';
import { onClick } from '../../page/handlers.ts';
import { html, type Markup, show } from '../../page/markup.ts';
import { takeBack, writeStatus } from '../../page/status-line.ts';
import { keepDraftsIn } from '../draft-forms.ts';
import { describePower, type OcLobbyItem } from './records.ts';

let made: HTMLDialogElement | undefined;
let opener: HTMLElement | undefined;

export function openDialog(trigger = opener): void {
  opener = trigger;
  if (!dialog().open) dialog().showModal();
}

export const closeDialog = (): void => dialog().close();

export function showTitle(title: string): void {
  show(dialog().querySelector('#ocDetailTitle'), html`${title}`);
}

/** Answers the view's element, which is no longer connected once another view has come. */
export function showView(content: Markup): HTMLElement {
  const view = document.createElement('div');
  view.tabIndex = -1;
  show(view, content);
  dialog().querySelector('[data-oc-detail-body]')?.replaceChildren(view);
  // The button that led here went with the old view.
  view.focus({ preventScroll: true });
  tell(view, '');
  return view;
}

/** A late answer says nothing under another view, which may be another character's. */
export function tell(speaker: Element, message: string, isError = false): void {
  if (speaker.isConnected) writeStatus(statusLine(), message, isError);
}

export function untell(speaker: Element, message: string): void {
  if (speaker.isConnected) takeBack(statusLine(), message);
}

const statusLine = () => dialog().querySelector('[data-oc-detail-status]');

/** The button is busy during its work, and a failure ends in the status line. */
export function attempt(button: HTMLButtonElement, work: () => unknown): Promise<void> {
  // Or whoever tries again and succeeds would still read that he has failed.
  if (statusLine()?.classList.contains('error-text')) tell(button, '');
  return whileBusy(button, work).catch((error) => tell(button, messageOf(error), true));
}

/** Gives the buttons that are marked `data-oc-command="name"` their work. */
export function onCommand(view: Element, name: string, work: (button: HTMLButtonElement) => unknown): void {
  for (const button of view.querySelectorAll<HTMLButtonElement>(`button[data-oc-command="${name}"]`))
    onClick(button, () => attempt(button, () => work(button)));
}

export const drawCommand = (name: string, label: string, look = 'plate'): Markup =>
  html`<button type="button" class="${look}" data-oc-command="${name}">${label}</button>`;

export const drawProfile = (item: OcLobbyItem): Markup =>
  html`<div class="oc-profile night">
    <p>${describePower(item)} · revision ${item.revision}</p>
    <p class="oc-message">${item.challengeMessage}</p>
  </div>`;

function dialog(): HTMLDialogElement {
  made ??= createDialog();
  return made;
}

function createDialog(): HTMLDialogElement {
  const element = document.createElement('dialog');
  element.id = 'ocDetailDialog';
  element.className = 'oc-detail community enamel';
  element.setAttribute('aria-labelledby', 'ocDetailTitle');
  show(
    element,
    html`<header>
        <div><small lang="en">OC PROFILE</small><h2 id="ocDetailTitle">角色详情</h2></div>
        <button type="button" class="link" id="ocDetailCloseBtn" data-oc-detail-close>关闭</button>
      </header>
      <div data-oc-detail-body></div>
      <p role="status" data-oc-detail-status></p>`,
  );
  onClick(element, ({ target }) => {
    if (target === element || (target instanceof Element && target.closest('[data-oc-detail-close]')))
      element.close();
  });
  element.addEventListener('close', () => opener?.focus());
  keepDraftsIn(element);
  document.body.append(element);
  return element;
}
