// The card manager, put together. Importing this connects it to the page.
import { messageOf } from '../../../game/base/errors.ts';
import { els } from '../../page/elements.ts';
import { onChange, onClick } from '../../page/handlers.ts';
import { exportCurrentLoginCard } from '../card/export.ts';
import { cardManager } from '../card/manager-port.ts';
import { persistCurrentLoginCard } from '../card/persist.ts';
import { handleLoginFile, takePickedFile } from '../gate/read-card.ts';
import { onSessionChange } from '../session/news.ts';
import { hasLogin } from '../session/session.ts';
import { setManagerStatus } from '../status-lines.ts';
import {
  deleteSelectedCharacters,
  handleManagerFaceFile,
  settleStoredConflict,
  toggleAllCharacters,
} from './actions.ts';
import { generateCompetitionCards, tellOfBatch } from './admin-batch.ts';
import {
  applyLoginCardCharacterJsonToEditor,
  closeEditorOfOtherCard,
  closeLoginCardCharacterEditor,
  editLoginCardCharacterPanel,
  refreshLoginCardEditorJsonFromGraphical,
  removeHandRow,
  saveLoginCardCharacterEditor,
} from './editor.ts';
import { renderManager } from './view.ts';

// Joins the page's controls to the manager's actions, its editor and its view, all at the moment
// of import. A change of session first concerns the editor, which may hold a draft of another
// card, and then the view. Clicks in the lists are caught on the lists themselves, because their
// rows are drawn anew. Actions report refusals by throwing, and the handlers here turn those
// errors into the manager's status line.
cardManager.editLoginCardCharacterPanel = editLoginCardCharacterPanel;
onSessionChange(closeEditorOfOtherCard);
onSessionChange(renderManager);
bindCard();
bindEditor();
bindAdminBatch();
// Draws the state before any session change has been announced, including the one without a card.
renderManager();

function bindCard(): void {
  onChange(els.loginCardManagerFileInput, (picker) =>
    handleLoginFile(takePickedFile(picker), { manager: true }),
  );
  onChange(els.loginCardFaceInput, (picker) =>
    handleManagerFaceFile(takePickedFile(picker)).catch(fail('卡面图片读取失败。')),
  );
  // Without a login there is no card to write the name to, so the change is ignored.
  onChange(
    els.loginCardNicknameInput,
    ({ value }) =>
      hasLogin() && persistCurrentLoginCard({ nickname: value }).catch(fail('昵称自动保存失败。')),
  );
  onClick(els.loginCardExportBtn, () => exportCurrentLoginCard().catch(fail('登录卡导出失败。')));
  onClick(els.loginCardSelectAllBtn, toggleAllCharacters);
  // Its refusals, such as nothing being ticked, are thrown errors and reach the user only through
  // this `catch`.
  onClick(els.loginCardDeleteSelectedBtn, () => deleteSelectedCharacters().catch(fail('删除失败。')));
}

function bindEditor(): void {
  onClick(els.loginCardCharacterList, (event) => {
    // `drawRow` gives a row either the settle button or the edit button, so one click starts at
    // most one of the two.
    const disputed = pressed(event, '[data-login-card-settle]')?.dataset.loginCardSettle;
    if (disputed !== undefined) settleStoredConflict(disputed).catch(fail('保存角色修改失败。'));
    const characterId = pressed(event, '[data-login-card-edit-character]')?.dataset.loginCardEditCharacter;
    if (characterId === undefined) return;
    // Keeps the click from listeners further out, such as the one on the body.
    event.stopPropagation();
    editLoginCardCharacterPanel(characterId);
  });
  onClick(els.loginCardHandEditorList, (event) => {
    // Only a click on a button counts; one into a field of the row must not remove it.
    const row = pressed(event, 'button')?.closest('[data-login-card-hand-row]');
    if (row) removeHandRow(row);
  });
  onClick(els.loginCardApplyJsonBtn, applyLoginCardCharacterJsonToEditor);
  onClick(els.loginCardRefreshJsonBtn, refreshLoginCardEditorJsonFromGraphical);
  onClick(els.loginCardSaveCharacterBtn, () =>
    saveLoginCardCharacterEditor().catch(fail('保存角色修改失败。')),
  );
  onClick(els.loginCardCancelCharacterEditBtn, closeLoginCardCharacterEditor);
}

/** Its button stands in the administrator's panel of the settings. */
function bindAdminBatch(): void {
  // Caught on the body, so the button need not exist yet when this runs, and may be drawn again
  // later.
  onClick(document.body, async (event) => {
    const button = pressed(event, '#generateCompetitionCardBtn');
    if (!button) return;
    // A disabled button gets no clicks, so a second batch cannot start from it while this one
    // runs.
    button.toggleAttribute('disabled', true);
    // The error is caught here so that the line that enables the button again is reached after a
    // failure too.
    await generateCompetitionCards().catch((error: unknown) => {
      const message = messageOf(error, '比赛卡生成失败。');
      tellOfBatch(message, true);
      window.alert(message);
    });
    button.toggleAttribute('disabled', false);
  });
}

/**
 * The target may be an element inside the button, so the search climbs from it. It gives null when
 * nothing around the target matches.
 */
function pressed({ target }: Event, selector: string): HTMLElement | null {
  return target instanceof Element ? target.closest<HTMLElement>(selector) : null;
}

/**
 * Builds the handler for a `catch`; calling it with the fallback text reports nothing yet.
 */
function fail(fallback: string): (error: unknown) => void {
  return (error) => setManagerStatus(messageOf(error, fallback), true);
}
