// The editor of one stored character. Nothing reaches the card before it is saved; on a competition card only
// the name does.
import { messageOf } from '../../../game/base/errors.ts';
import { copyJson, isRecord, type JsonRecord } from '../../../game/base/json.ts';
import { findCharacterEntry, normalizeCharacterCard } from '../../../game/login-card/characters.ts';
import { type Edit, openCharacter, withHands } from '../../../game/login-card/editing.ts';
import { renameEntry, reviseEntry } from '../../../game/login-card/revision.ts';
import type { LoginCardPayload } from '../../../game/login-card/types.ts';
import { commitEdit, versionOf } from '../../../game/login-card/versions.ts';
import { els } from '../../page/elements.ts';
import { writeStatus } from '../../page/status-line.ts';
import { GAVE_WAY, syncLoginCardCharacterAuthorities } from '../card/store-character.ts';
import { dispatchCharactersImported } from '../session/news.ts';
import { saveQuietly } from '../session/save.ts';
import { isAdmin, isLoaded, keepCharacter, loadedCard } from '../session/session.ts';
import { setManagerStatus, takeBackManagerStatus } from '../status-lines.ts';
import { buildLoginCardEditorDraftFromGraphical, fillForm, lockForm, readName } from './editor-form.ts';
import { renderManager } from './view.ts';

interface Editing extends Pick<Edit, 'opened' | 'untouched'> {
  payload: LoginCardPayload;
  characterId: string;
  /** The character as the form was last filled from it. */
  draft: JsonRecord;
  /** The version on the card from which the edit began, or which it has last saved. */
  begunFrom: string;
  /** What the manager's line says of it. */
  told: string;
}

let editing: Editing | undefined;

export function editLoginCardCharacterPanel(characterId: string): void {
  const payload = loadedCard();
  const entry = payload && findCharacterEntry(payload, characterId);
  if (!payload || !entry) {
    setManagerStatus(payload ? '找不到要编辑的卡内角色。' : '请先使用登录卡登录。', true);
    return;
  }
  const told = `正在编辑：${entry.displayName}。`;
  const opened = copyJson(entry.card);
  const begunFrom = versionOf(payload, characterId);
  const draft = openCharacter(opened);
  renderLoginCardCharacterEditor({ payload, characterId, opened, draft, begunFrom, told });
  setManagerStatus(told);
  els.loginCardCharacterEditor?.focus({ preventScroll: true });
  els.loginCardCharacterEditor?.scrollIntoView({ block: 'start' });
}

export function closeLoginCardCharacterEditor(): void {
  if (editing) takeBackManagerStatus(editing.told, renderManager);
  editing = undefined;
  els.loginCardCharacterEditor?.toggleAttribute('hidden', true);
  els.loginCardManager?.focus({ preventScroll: true });
  els.loginCardManager?.scrollIntoView({ block: 'start' });
}

/** Another card may hold a character of the same id, which this draft must not replace. */
export function closeEditorOfOtherCard(): void {
  if (editing && !isLoaded(editing.payload)) closeLoginCardCharacterEditor();
}

export function removeHandRow(row: Element): void {
  row.remove();
  refreshLoginCardEditorJsonFromGraphical();
  tell('已从编辑器移除该手札；保存角色修改后生效。');
}

export function refreshLoginCardEditorJsonFromGraphical(): void {
  if (!editing || !els.loginCardEditJson) return;
  els.loginCardEditJson.value = JSON.stringify(
    buildLoginCardEditorDraftFromGraphical(editing.draft),
    null,
    2,
  );
}

export function applyLoginCardCharacterJsonToEditor(): void {
  if (!editing) return;
  const written = readJsonBox();
  if (!written) return;
  const { characterId, draft } = editing;
  const merged = normalizeCharacterCard({ ...draft, ...written, characterId }, characterId, Date.now());
  renderLoginCardCharacterEditor({ ...editing, draft: withHands(merged) });
  tell('已从 JSON 回填图形界面。');
}

/** When a server refuses, the card keeps the change and the editor stays open. */
export async function saveLoginCardCharacterEditor(): Promise<void> {
  const saved = editing;
  if (!saved) throw new Error('没有正在编辑的角色。');
  const { payload, characterId, opened, untouched, draft } = saved;
  const old = findCharacterEntry(payload, characterId);
  if (!old) throw new Error('找不到要保存的卡内角色。');
  const isNameOnly = isLocked(payload);
  const entry = isNameOnly
    ? renameEntry(old, readName(), Date.now())
    : reviseEntry(
        old,
        { opened, untouched, edited: buildLoginCardEditorDraftFromGraphical(draft) },
        Date.now(),
      );
  saved.begunFrom = commitEdit(payload, entry, saved.begunFrom);
  keepCharacter(entry);
  dispatchCharactersImported(); // the workbench edits him as he stands now, however slow the server is
  const outcome = await syncLoginCardCharacterAuthorities(entry, payload);
  if (!isLoaded(payload)) return;
  await saveQuietly();
  if (!outcome.ok) {
    const isOver = outcome.reason === GAVE_WAY;
    if (isOver && editing === saved) closeLoginCardCharacterEditor();
    setManagerStatus(outcome.message, !isOver);
    // A phone does not show the manager's line from down here.
    if (editing === saved) tell(outcome.message, true);
    return;
  }
  if (editing === saved) closeLoginCardCharacterEditor();
  setManagerStatus(
    isNameOnly
      ? `已更新比赛角色名称：${entry.displayName}。其他字段在比赛模式下锁定。`
      : `已更新角色并自动覆写登录卡：${entry.displayName}。`,
  );
}

/** Without a reading of the untouched form it has just been opened. */
function renderLoginCardCharacterEditor(opened: Omit<Editing, 'untouched'> & Partial<Editing>): void {
  els.loginCardCharacterEditor?.toggleAttribute('hidden', false);
  fillForm(opened.draft);
  editing = { untouched: buildLoginCardEditorDraftFromGraphical(opened.draft), ...opened };
  refreshLoginCardEditorJsonFromGraphical();
  lockForm(isLocked(opened.payload));
  tell(describeRights(opened.payload));
}

const isLocked = (payload: LoginCardPayload): boolean => payload.competition !== undefined && !isAdmin();

function describeRights(payload: LoginCardPayload): string {
  if (isLocked(payload)) return '比赛卡角色只允许修改名称；面板、手札、JSON 与标签均已锁定。';
  if (payload.competition) return '管理员模式：比赛卡角色字段已解锁，仅修改当前登录卡。';
  return '保存角色修改后，软件会自动覆写相册中的原登录卡；浏览器模式可再导出副本。';
}

/** Says itself what is wrong with the text. */
function readJsonBox(): JsonRecord | undefined {
  try {
    const written: unknown = JSON.parse(els.loginCardEditJson?.value.trim() || '{}');
    if (isRecord(written)) return written;
    tell('角色 JSON 必须是对象。', true);
  } catch (error) {
    tell(`角色 JSON 解析失败：${messageOf(error, '格式错误')}`, true);
  }
  return undefined;
}

function tell(message: string, isError = false): void {
  writeStatus(els.loginCardCharacterEditorStatus, message, isError);
}
