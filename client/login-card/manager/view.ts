// The loaded card as a season ticket: its face, its owner, its places, and the characters that it holds.
import { groupThousands } from '../../../game/base/format.ts';
import {
  formatCompetitionCardLabel,
  getPointsCompetitionDrawLimit,
  getPointsCompetitionDrawRemaining,
} from '../../../game/login-card/competition.ts';
import { COMPETITION_CARD_MAX_CHARACTERS, countSurplusCharacters } from '../../../game/login-card/limits.ts';
import { isInConflict } from '../../../game/login-card/merge.ts';
import type {
  LoginCardCharacterEntry,
  LoginCardPayload,
  VelinActivitySummary,
} from '../../../game/login-card/types.ts';
import { els } from '../../page/elements.ts';
import { html, type Markup, show } from '../../page/markup.ts';
import { redrawList } from '../../page/redraw.ts';
import { characterLimit, isAdmin, loadedCard, session } from '../session/session.ts';
import { setManagerStatus } from '../status-lines.ts';
import { paintFace } from './face.ts';

/**
 * Draws the manager from the loaded card and can be run at any time. `renderManager` sets the
 * count, the nickname, the controls, the activity summary and the face, then picks one status
 * message and brings the list up to date. What it drew last is kept in `drawn`, which tells a new
 * card from a change within the same one and so decides what may be overwritten. The functions
 * below it take the card as it is and never change it.
 */
const NO_CARD = '未使用登录卡登录。可以先读取登录卡，或用空白黑卡创建第一张登录卡。';

/** The server's answers redraw at any moment, and must cost neither a tick nor a half-typed name. */
let drawn: { card: LoginCardPayload | null; list: string } | undefined;

export function renderManager(): void {
  const card = loadedCard();
  // Compares the object itself, so a card changed in place is still the same card. On the first
  // run `drawn` is undefined, which differs from null, so the list is drawn even without a card.
  const isSameCard = drawn?.card === card;
  showPlaces(card?.characters.length ?? 0, characterLimit());
  const field = els.loginCardNicknameInput;
  // Only a field being typed in on the same card is spared. Another card replaces even a
  // half-typed name, which would otherwise be saved to the wrong card.
  if (field && !(isSameCard && field === document.activeElement)) field.value = card?.nickname ?? '';
  enableControls(card);
  showNight(card?.activities?.velin);
  // Not waited for: the picture may appear after the rest. `paintFace` returns at once when given
  // the same bytes object again.
  void paintFace(session.pngBytes);

  const surplus = card ? countSurplusCharacters(card) : 0;
  // One line holds one message, so the order is the priority: too many characters come before a
  // conflict, and a conflict before the plain description.
  if (surplus > 0)
    setManagerStatus(`卡内角色已超出上限，暂时无法与服务器同步；请先删除 ${surplus} 个角色。`, true);
  else if (card?.characters.some(isInConflict))
    setManagerStatus('有角色在另一台设备上也改过；请在名单中选择保留哪一份。', true);
  else if (card) setManagerStatus(describeCard(card));
  else setManagerStatus(`${NO_CARD}点“登录卡”回登录页领取。`, true);
  const list = drawList(card);
  // Another card gets a wholly new list, so ticks made for the old one do not carry over to
  // characters of the same id.
  if (!isSameCard) show(els.loginCardCharacterList, list);
  else if (drawn?.list !== list.text) redrawList(els.loginCardCharacterList, list);
  drawn = { card, list: list.text };
}

/**
 * The two numbers also go to the stylesheet as custom properties. Three characters with a limit of
 * 15 give `3/15`, `--stored` 3 and `--places` 15.
 */
function showPlaces(stored: number, limit: number): void {
  show(els.loginCardStoredCount, html`${stored}/${limit}`);
  els.loginCardManager?.style.setProperty('--stored', String(stored));
  els.loginCardManager?.style.setProperty('--places', String(limit));
}

function enableControls(card: LoginCardPayload | null): void {
  // False without a card as well, which keeps the file input enabled, so that a first card can be
  // read.
  const isCompetition = card?.competition !== undefined;
  const isFree = card !== null && (!isCompetition || isAdmin());
  // The holder of a points card may delete characters although the nickname is locked. An empty
  // card has nothing to delete, whoever is looking.
  const mayDelete =
    (isFree || card?.competition?.cardType === 'pointsCompetition') && !!card?.characters.length;
  const enabled = [
    [els.loginCardNicknameInput, isFree],
    [els.loginCardExportBtn, card !== null],
    [els.loginCardManagerFileInput, !isCompetition],
    [els.loginCardFaceInput, card !== null],
    [els.loginCardSelectAllBtn, mayDelete],
    [els.loginCardDeleteSelectedBtn, mayDelete],
  ] as const;
  for (const [control, isEnabled] of enabled) control?.toggleAttribute('disabled', !isEnabled);
  // The input sits in a label that serves as its visible control, so on a competition card the
  // whole label goes.
  els.loginCardManagerFileInput?.closest('label')?.toggleAttribute('hidden', isCompetition);
}

function showNight(summary: VelinActivitySummary | undefined): void {
  // Without a summary the block is only hidden; its old content stays until the next summary
  // replaces it.
  els.loginCardVelinActivity?.toggleAttribute('hidden', !summary);
  if (!summary) return;
  const { bestScore, cumulativeScore, completedRuns, failedRuns, cloudStatus } = summary;
  const figure = (label: string, value: number | string) => html`<span>${label} <b>${value}</b></span>`;
  // Whatever is neither `synced` nor `pending`, a missing status included, is shown as kept on
  // this device only.
  const cloud = cloudStatus === 'synced' ? '云端已同步' : cloudStatus === 'pending' ? '等待补传' : '仅本机';
  show(
    els.loginCardVelinActivity,
    html`<h3>维林事变档案</h3>
      <p>${figure('最高', groupThousands(bestScore))} · ${figure('累计', groupThousands(cumulativeScore))} ·
        ${figure('通关', completedRuns)} · ${figure('中止', failedRuns)}</p>
      <p class="help">${cloud}；软件会自动覆写原登录卡，浏览器模式可导出最新副本。</p>`,
  );
}

function describeCard(card: LoginCardPayload): string {
  const { competition, nickname } = card;
  const stored = card.characters.length;
  if (!competition) return `当前登录卡：${nickname}；已存 ${stored} 个角色。`;
  const label = formatCompetitionCardLabel(competition);
  const remaining = getPointsCompetitionDrawRemaining(card);
  // Null means that the card has no draws to count, and the sentence is dropped. With 3 left of 10
  // it reads `剩余抽数 3/10。`; 0 left is still shown, hence the test for null.
  const quota = remaining === null ? '' : `剩余抽数 ${remaining}/${getPointsCompetitionDrawLimit(card)}。`;
  if (isAdmin())
    return `管理员比赛卡：${label}；已存 ${stored}/${characterLimit()} 个角色。${quota}调试模式可维护当前登录卡限额与角色。`;
  const hint = remaining === null ? '' : '可删除旧角色后继续保留新角色。';
  // The holder sees the fixed limit of competition cards, the administrator above sees
  // `characterLimit()`.
  return `当前比赛卡：${label}；已存 ${stored}/${COMPETITION_CARD_MAX_CHARACTERS} 个角色。${quota}${hint}角色仅能改名。`;
}

function drawList(card: LoginCardPayload | null): Markup {
  const note = (text: string) => html`<li class="help">${text}</li>`;
  // The 15 is part of the text and does not follow `characterLimit()`.
  if (!card) return note('登录后可管理卡面图片和最多 15 个角色。');
  if (card.characters.length > 0) return html`${card.characters.map(drawRow)}`;
  return card.competition
    ? note('这张比赛卡还没有存储角色。请先完成转盘抽取。')
    : note('这张登录卡还没有存储角色。导出自定义角色时会写入这里。');
}

/**
 * Selecting and deleting take each `input` in the list for a character's tick box and its `value`
 * for the id, so a further input in a row would be counted as a character. A character in conflict
 * offers only the choice between its two copies, and can be edited from here once that is settled.
 */
function drawRow(entry: LoginCardCharacterEntry): Markup {
  const { characterId, displayName, card } = entry;
  return html`<li>
    <label>
      <input type="checkbox" value="${characterId}" data-login-card-character-id="${characterId}" />
      <span><b>${displayName}</b><small>${characterId} · ${card.specialHandTags.join('、') || '无特殊标签'}</small></span>
    </label>
    ${
      isInConflict(entry)
        ? html`<button type="button" class="link error-text" data-login-card-settle="${characterId}">选择保留哪份</button>`
        : html`<button type="button" class="link" data-login-card-edit-character="${characterId}">编辑面板</button>`
    }
  </li>`;
}
