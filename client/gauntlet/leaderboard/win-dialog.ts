// After a win the player is asked for a message. Both buttons send the result, and there is no third way out. Only when
// it does not arrive may he let it go.
import { formatNumber } from '../../../game/base/format.ts';
import { LONGEST_MESSAGE } from '../../../game/gauntlet/board-entry.ts';
import type { GauntletBattle } from '../../../game/gauntlet/challenge.ts';
import type { KarveltSubmittedShare } from '../../../game/gauntlet/submission.ts';
import { loadedCard } from '../../login-card/session/session.ts';
import { html, type Markup, show } from '../../page/markup.ts';
import { ask } from '../../page/question.ts';
import { getKarveltLeaderboardMessageValue, setKarveltLeaderboardMessageValue } from './panel.ts';
import { type BoardMarks, buildSubmission, submitKarveltLeaderboardResult } from './submit.ts';
import { findUnsentWin, forgetWin, isKept, keepWin, type WonRun, waitForCard } from './unsent-wins.ts';

const ID = 'karveltLeaderboardSubmitDialog';
const FOCUS_AFTER_MS = 30;

export function showKarveltLeaderboardSubmitDialog(battle: GauntletBattle): void {
  const gauntlet = battle.karveltGauntlet;
  if (gauntlet.leaderboardSubmitted || gauntlet.leaderboardPromptOpen) return;
  const run = buildSubmission(battle);
  keepWin(run);
  askForMessage(run, gauntlet);
}

/** The page was closed before the board had the win: its dialog opens again. */
export function resumeUnsentWin(): void {
  const run = findUnsentWin();
  if (run) askForMessage(run, { leaderboardSubmitted: false });
}

function askForMessage(run: WonRun, gauntlet: BoardMarks): void {
  gauntlet.leaderboardPromptOpen = true;
  document.getElementById(ID)?.remove();
  const dialog = Object.assign(document.createElement('dialog'), { id: ID, className: 'karvelt-win enamel' });
  dialog.setAttribute('aria-labelledby', `${ID}Title`);
  show(dialog, renderDialog(run));

  const ownerId = loadedCard()?.ownerId;
  const input = dialog.querySelector('input');
  const submit = (message: string | undefined): void => {
    setKarveltLeaderboardMessageValue(message);
    gauntlet.leaderboardPromptOpen = false;
    dialog.remove();
    void submitWin({ ...run, message: getKarveltLeaderboardMessageValue() }, gauntlet, ownerId);
  };
  dialog.addEventListener('submit', (event) => {
    event.preventDefault();
    submit(input?.value);
  });
  dialog.querySelector('.plate')?.addEventListener('click', () => submit(''));
  dialog.addEventListener('cancel', (event) => event.preventDefault());
  // Escape would otherwise leave the battle behind the dialog.
  dialog.addEventListener('keydown', (event) => event.stopPropagation());
  // A browser lets a second Escape through.
  dialog.addEventListener('close', () => dialog.isConnected && dialog.showModal());
  document.body.appendChild(dialog).showModal();
  setTimeout(() => input?.focus(), FOCUS_AFTER_MS);
}

/** Where the board cannot be reached, the player decides. Nobody who has come with another card does it for him. */
async function submitWin(run: WonRun, gauntlet: BoardMarks, ownerId: string | undefined): Promise<void> {
  await waitForCard(ownerId);
  const wasKept = isKept(run);
  const trouble = await submitKarveltLeaderboardResult(run, gauntlet);
  if (!trouble) return;
  await waitForCard(ownerId);
  if (wasKept && !isKept(run)) return; // another tab with his card has sent it meanwhile
  const answer = await ask({
    title: '通关成绩没有提交上去',
    text: `${trouble}${
      isKept(run) ? '成绩留在这台设备上，下次打开网页会再问。' : '成绩只在这一场里，离开后就找不回来了。'
    }`,
    answers: { drop: '不提交了', again: '再提交一次' },
  });
  if (answer === 'again') await submitWin(run, gauntlet, ownerId);
  if (answer === 'drop') forgetWin(run);
}

function renderDialog(run: WonRun): Markup {
  return html`<form>
    <div class="karvelt-win-text">
      <p><strong>卡维特通关</strong></p>
      <h2 id="${ID}Title">提交卡维特排行榜</h2>
      <p class="help">已击败两命摩沃恩。前十名留言会显示在排行榜上。</p>
      ${renderKarveltDamageRankingList(run.damageShares)}
      <label class="field">通关留言（最多 48 字）
        <input type="text" maxlength="${LONGEST_MESSAGE}" value="${run.message}" placeholder="例：用低战力阵容斩下摩沃恩">
      </label>
      <ul class="karvelt-totals">
        <li>总战力 <b>${run.totalCombatPower}</b></li><li>受伤 <b>${run.totalDamageTaken}</b></li>
        <li>回合 <b>${run.totalRounds}</b></li><li>死亡 <b>${run.deaths}</b></li>
      </ul>
      <button type="button" class="plate">不写留言直接提交</button>
    </div>
    <div class="edge low"><button type="submit">提交成绩</button></div>
  </form>`;
}

function renderKarveltDamageRankingList(shares: readonly KarveltSubmittedShare[]): Markup {
  const rows = [...shares]
    .sort((one, other) => other.totalRawDamage - one.totalRawDamage)
    .map(
      ({ name, defeated, totalRawDamage, percent }, place) =>
        html`<li><strong>#${place + 1} ${name}${defeated && '（倒下）'}</strong><span>${totalRawDamage} 打出伤害 · ${formatNumber(percent)}%</span></li>`,
    );
  return html`<h3>队内伤害排名</h3><ol>${rows}</ol>`;
}
