// The form is filled from outside: from a code, a pasted text, a file, or the life on the wheel. Nothing joins the
// pool by that, and a refusal leaves the form as it was.
import { parseWheelExportForCustomDuel } from '../../../game/authoring/pool-card/imports/detect.ts';
import { readImportAsFields } from '../../../game/authoring/pool-card/imports/fields.ts';
import type { CustomDuelFields, Outcome } from '../../../game/authoring/pool-card/types.ts';
import { firstLine } from '../../../game/authoring/pool-card/written.ts';
import { messageOf } from '../../../game/base/errors.ts';
import { listOf, recordOf } from '../../../game/base/json.ts';
import { decodeCombatPowerEnvelope } from '../../../game/character/power-code.ts';
import { buildStrengthSnapshot } from '../../../game/life-wheel/strength/strength-snapshot.ts';
import { buildCombatPowerExportCharacter } from '../../../game/records/duel-character.ts';
import { state } from '../../../game/state/state.ts';
import { dropBattle } from '../../duel/view/controls.ts';
import { els } from '../../page/elements.ts';
import { onChange, onClick } from '../../page/handlers.ts';
import { writeStatus } from '../../page/status-line.ts';
import { updateCustomDuelAccessStatus, warnOfIdleParts } from '../character/edge.ts';
import { writeFields } from '../character/fields.ts';
import { renderDuelCustomList } from '../character/list.ts';
import { noteFormSettled, replaceForm } from '../character/unsaved.ts';
import { unfold } from '../status-line.ts';

export function bindImports(): void {
  onClick(els.duelImportCodeBtn, importCombatPowerCodeToDuel);
  onClick(els.duelWheelImportBtn, importWheelExportToCustomDuel);
  onClick(els.duelWheelImportCurrentBtn, importCurrentWheelResultToCustomDuel);
  onClick(els.duelWorkbenchImportCurrentBtn, importCurrentWheelResultToCustomDuel);
  onClick(els.duelWorkbenchImportFileBtn, () => els.duelWheelImportFile?.click());
  onChange(els.duelWheelImportFile, readWheelImportFileToTextarea);
}

/** Throws what it cannot read, in words for the player. Whoever is imported is a new character. */
export function applyCombatPowerImportToDuelForm(
  payload: unknown,
  options: { requireCombatProfile?: boolean } = {},
): CustomDuelFields {
  const fields = accepted(readImportAsFields(payload, options));
  state.customDuelEditId = '';
  writeFields(fields);
  noteFormSettled();
  renderDuelCustomList();
  dropBattle();
  return fields;
}

export async function importCombatPowerCodeToDuel(): Promise<void> {
  try {
    const payload = decodeCombatPowerEnvelope(els.duelImportCode?.value);
    await replaceForm(() => {
      const { name } = applyCombatPowerImportToDuelForm(payload);
      const { encodedCombatProfile } = recordOf(recordOf(payload).character);
      const power = firstLine(recordOf(recordOf(encodedCombatProfile).combatPowerUnit).label, '-');
      succeed(els.duelImportStatus, `已解码：${name}；战力 ${power}。检查后点击“加入角色池”。`);
    });
  } catch (error) {
    failAloud(els.duelImportStatus, messageOf(error, '战力编码解码失败。'));
  }
}

async function importCurrentWheelResultToCustomDuel(): Promise<void> {
  try {
    const strength = buildStrengthSnapshot();
    if (!strength) throw new Error('当前转盘结果还不足以生成战力数据，请先完成基础属性抽取。');
    const character = buildCombatPowerExportCharacter(strength);
    await replaceForm(() => {
      const { name } = applyCombatPowerImportToDuelForm({ character });
      succeed(els.duelWheelImportStatus, `已读取当前转盘结果：${name}。`);
    });
  } catch (error) {
    fail(els.duelWheelImportStatus, messageOf(error, '读取当前转盘结果失败。'));
  }
}

async function importWheelExportToCustomDuel(): Promise<void> {
  const line = els.duelWheelImportStatus;
  const parsed = parseWheelExportForCustomDuel(els.duelWheelImportData?.value);
  if (!parsed.ok && parsed.issue.code === 'required') {
    fail(line, parsed.issue.message);
    return;
  }
  try {
    const record = accepted(parsed);
    await replaceForm(() => {
      const { name, customHandCards } = applyCombatPowerImportToDuelForm(record, {
        requireCombatProfile: false,
      });
      const counts = `特殊手札 ${customHandCards.length} 张，标签 ${listOf(record.character.specialHandTags).length} 个`;
      succeed(line, `已导入：${name}；${counts}。请检查字段后加入角色池。`);
    });
  } catch (error) {
    failAloud(line, messageOf(error, '导入失败。'));
  }
}

/** The import itself waits for its button, to which the player is led. */
async function readWheelImportFileToTextarea(chooser: HTMLInputElement): Promise<void> {
  const { duelWheelImportData: box, duelWheelImportStatus: line } = els;
  const file = chooser.files?.[0];
  if (!file || !box) return;
  try {
    box.value = await file.text();
    writeStatus(line, `已读取文件：${file.name}。点击“导入到自定义角色”继续。`);
  } catch {
    writeStatus(line, '读取导出文件失败。', true);
  }
  chooser.value = ''; // or the same file could not be chosen again
  unfold(line);
  line?.scrollIntoView({ block: 'center' });
}

/** The player is brought to the form that he shall check, and the message comes along on the edge. */
function succeed(line: HTMLElement | undefined, message: string): void {
  writeStatus(line, message);
  warnOfIdleParts(message);
  els.customCharacterInterface?.scrollIntoView({ block: 'start' });
}

/** The line may lie folded away or far below the toolbar; the edge is always seen. */
function fail(line: HTMLElement | undefined, message: string): void {
  writeStatus(line, message, true);
  updateCustomDuelAccessStatus(message, true);
}

function failAloud(line: HTMLElement | undefined, message: string): void {
  writeStatus(line, message, true);
  warnOfIdleParts();
  window.alert(message);
}

function accepted<Value>(outcome: Outcome<Value>): Value {
  if (!outcome.ok) throw new Error(outcome.issue.message);
  return outcome.value;
}
