// Challenging a published character. The page only names its challenger; the server sends both fighters.
import { firstText } from '../../../game/login-card/fields.ts';
import { html, show } from '../../page/markup.ts';
import { startOCDuelBattle } from './challenge-duel.ts';
import { closeDialog, drawCommand, drawProfile, onCommand, openDialog, showView, tell } from './dialog.ts';
import { renderInteractions } from './interactions.ts';
import { challengeCharacters, drawOptions } from './own-characters.ts';
import { chosenCharacterId } from './publishing.ts';
import { type OcChallengeRecord, type OcLobbyItem, readChallenge } from './records.ts';
import { path, requireCard, write } from './requests.ts';

/**
 * Lets the player pick one of his characters, sends its id and the defender's to the server, and
 * then either shows the outcome or hands the challenge over to a duel. Creating and starting are
 * two requests in a row, and the answer to the second decides: a settled challenge is told in this
 * view, any other closes the dialog and is fought. Errors thrown on the way reach the status line
 * through onCommand, so no step reports them itself.
 */
export function renderChallengeView(item: OcLobbyItem, goBack: () => void): void {
  const options = drawOptions(challengeCharacters(), chosenCharacterId(), '暂无可挑战角色');
  const view = showView(html`
    <label class="field oc-attacker">挑战方角色<select id="ocChallengeAttackerSelect">${options}</select></label>
    <div class="oc-commands">${drawCommand('back', '返回')}${drawCommand('start', '开始挑战', 'oc-next')}</div>
    <section class="oc-result"></section>
    ${drawProfile(item)}`);
  onCommand(view, 'back', goBack);
  onCommand(view, 'start', async (button) => {
    requireCard();
    const attackerId = view.querySelector('select')?.value;
    if (!attackerId) throw new Error('请选择挑战方角色。');
    tell(view, '正在创建冻结快照并执行权威对局...');
    const challenge = await requestChallenge(attackerId, item.ocId);
    if (challenge.isSettled) renderChallengeResult(view, challenge);
    else leaveForDuel({ ...challenge, defenderOcId: challenge.defenderOcId || item.ocId });
    // Reached only on success. After a failure the button stays, and the player can try again.
    button.remove();
  });
  renderInteractions(view, item, 'character');
}

async function requestChallenge(attackerCharacterId: string, defenderOcId: string) {
  const created = await write('POST', '/api/oc-challenges', { attackerCharacterId, defenderOcId });
  const { challengeId } = readChallenge(created.challenge);
  // The id is needed for the address of the second request, so an answer without one ends here,
  // with the server's own words if it sent some.
  if (!challengeId) throw new Error(firstText(created.error, '挑战创建失败，请稍后重试。'));
  const started = await write('POST', path`/api/oc-challenges/${challengeId}/start`, {});
  return readChallenge(started.challenge);
}

function leaveForDuel(challenge: OcChallengeRecord): void {
  closeDialog();
  try {
    startOCDuelBattle(challenge);
  } catch (error) {
    // The view was never replaced, so the button is still connected and the message can appear.
    openDialog(); // where the failure will be told
    throw error;
  }
}

function renderChallengeResult(view: HTMLElement, challenge: OcChallengeRecord): void {
  show(
    view.querySelector('.oc-result'),
    html`<h3>挑战结果</h3>
      <p><b>胜者：${nameWinner(challenge) || '未决'}</b></p>
      <p>${challenge.endingRound} 回合 · ${challenge.runnerVersion}</p>`,
  );
  tell(view, challenge.defenseScoreAwarded ? '防守方获胜，OC score 已记账。' : '挑战已完成并写入记录。');
}

/**
 * The attacker fights on the left, the defender on the right. Any other value counts as a draw, so
 * the caller's 未决 appears only when the winner's name is empty.
 */
function nameWinner({ winnerSide, attackerName, defenderName }: OcChallengeRecord): string {
  if (winnerSide === 'left') return attackerName;
  return winnerSide === 'right' ? defenderName : '平局';
}
