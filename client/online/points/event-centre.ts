// The second season at a glance: its phase and figures, and how far the player's own roster has come.
import { messageOf } from '../../../game/base/errors.ts';
import { isRecord, type JsonRecord, ownEntry, recordOf } from '../../../game/base/json.ts';
import { firstText, wholeNumber } from '../../../game/login-card/fields.ts';
import { COMPETITION_CARD_MAX_CHARACTERS } from '../../../game/login-card/limits.ts';
import { POINTS_COMPETITION_MAX_DRAWS } from '../../../game/login-card/points-terms.ts';
import { els } from '../../page/elements.ts';
import { html, show } from '../../page/markup.ts';
import { writeStatus } from '../../page/status-line.ts';
import { eventCenterRequestHeaders, hasDraws } from '../card.ts';
import { getCompetitionIdentity } from '../connection/competition-identity.ts';
import { cardPath, fetchPoints, readPoints } from './requests.ts';

const HOW_TO_ENTER = '可在登录页直接登记第二赛季标准比赛卡。';

/**
 * Keyed by the phase that the server sends. A phase without an entry falls back to the preparation
 * text in renderEventCenter.
 */
const STAGE_TEXTS = {
  registration_qualifier: '报名海选期：抽到并保存至少一名合格角色即可进行真人积分匹配，可继续完善阵容。',
  playoffs: '32强淘汰赛进行中：请根据管理员创建的比赛房进入对局。',
  closed: '第二赛季已结束，赛事记录已归档。',
};

interface SeasonState {
  phase: string;
  paused: boolean;
  announcement: string;
  entrants: number;
  completedBuilds: number;
  completedMatches: number;
}

/**
 * What the panel needs of the card, already reduced to display text and counts by readSeasonCard.
 */
interface SeasonCard {
  holder: string;
  built: number;
  drawLimit: number;
  drawCount: number;
}

/** After a failure the panel keeps what it showed. A quiet load does without a card that cannot be read. */
export async function loadEventCenter({
  quiet = false,
} = {}): Promise<{ state: SeasonState; card: SeasonCard | null } | null> {
  if (!quiet) writeStatus(els.eventCenterStatus, '正在读取第二赛季状态。');
  try {
    const response = await fetchPoints('/api/frostrend-season-2/state', {
      cache: 'no-store',
      headers: { Accept: 'application/json' },
    });
    // The state is read before the card is asked for, so a failure here ends the load without a
    // second request.
    const state = readSeasonState(await readPoints(response, '赛事状态'));
    // In a quiet load a failing card becomes null and the season is still drawn. In a loud one the
    // rejection reaches the catch below, so neither is drawn and the player sees why.
    const card = await (quiet ? loadOwnCard().catch(() => null) : loadOwnCard());
    renderEventCenter(state, card);
    return { state, card };
  } catch (error) {
    // Written for a quiet load too, so a failed background load shows up in the panel.
    writeStatus(els.eventCenterStatus, messageOf(error, '赛事中心暂时不可用。'), true);
    return null;
  }
}

/**
 * Null covers every case without a usable card; only a real failure of the request or of its
 * answer rejects.
 */
async function loadOwnCard(): Promise<SeasonCard | null> {
  const headers = eventCenterRequestHeaders();
  const { cardId } = getCompetitionIdentity();
  // Request headers, a card id and draws are all required; lacking one of them, no request is
  // sent.
  if (!headers || !cardId || !hasDraws()) return null;
  const response = await fetchPoints(cardPath(cardId), {
    cache: 'no-store',
    credentials: 'include',
    headers,
  });
  // Must come before readPoints: a card that the server does not know is an ordinary answer here,
  // shown as the invitation to register, and not an error.
  if (response.status === 404) return null;
  const { card } = await readPoints(response, '比赛卡');
  return isRecord(card) ? readSeasonCard(card) : null;
}

/**
 * Draws state and card together, so the panel never mixes figures of two loads.
 */
function renderEventCenter(state: SeasonState, card: SeasonCard | null): void {
  const { phase, paused } = state;
  writeStatus(els.eventCenterPhase, paused ? `${phase} · 已暂停` : phase);
  writeStatus(els.eventCenterAnnouncement, state.announcement || '管理员尚未发布赛事公告。');
  writeStatus(
    els.eventCenterStatus,
    paused ? '赛事已暂停，所有写操作已关闭。' : `第二赛季当前处于 ${phase} 阶段。`,
  );
  writeStatus(els.eventCenterEntrants, `${state.entrants}`);
  writeStatus(els.eventCenterCompletedBuilds, `${state.completedBuilds}`);
  writeStatus(els.eventCenterMatches, `${state.completedMatches}`);
  writeStatus(els.eventCenterStageMeta, paused ? '已暂停' : phase);
  // Looks only at the table's own keys, so a phase named like an inherited property, such as
  // "toString", gets the fallback text as well.
  const stageText = ownEntry(STAGE_TEXTS, phase) ?? '赛事处于筹备阶段，当前只开放规则阅读。';
  show(els.eventCenterStageBody, html`<p class="muted">${stageText}</p>`);

  writeStatus(els.eventCenterCardIdentity, card?.holder ?? HOW_TO_ENTER);
  show(els.eventCenterCardDetails, card ? progressOf(card) : html`<p class="muted">${HOW_TO_ENTER}</p>`);
  // Building needs a card with a free place, the registration phase and a season that is not
  // paused. With no card this is null, and the button is disabled just as for false.
  const mayBuild =
    card && card.built < COMPETITION_CARD_MAX_CHARACTERS && phase === 'registration_qualifier' && !paused;
  els.eventCenterOpenWheelBtn?.toggleAttribute('disabled', !mayBuild);
}

/**
 * Never shows a negative number of draws: with a limit of 10 and 12 draws counted, the line reads
 * 0/10.
 */
const progressOf = ({ built, drawLimit, drawCount }: SeasonCard) =>
  html`<p>构筑：${built}/${COMPETITION_CARD_MAX_CHARACTERS} · 剩余抽数：${Math.max(0, drawLimit - drawCount)}/${drawLimit}</p>
    <p class="muted">报名海选期：抽到合格角色即可参赛，可继续完善阵容。</p>`;

/**
 * Turns the server's loose answer into fixed types, so that drawing needs no checks. A missing
 * phase reads as 'preparation', and only a literal true counts as paused.
 */
function readSeasonState(sent: Readonly<JsonRecord>): SeasonState {
  const stats = recordOf(sent.stats);
  return {
    phase: firstText(sent.phase, 'preparation'),
    paused: sent.paused === true,
    announcement: firstText(sent.announcement),
    entrants: wholeNumber(stats.entrants),
    completedBuilds: wholeNumber(stats.completedBuilds),
    completedMatches: wholeNumber(stats.completedMatches),
  };
}

function readSeasonCard(sent: Readonly<JsonRecord>): SeasonCard {
  // The length of the character list goes before the separate count, which serves when no list is
  // sent. A drawLimit of 0 is treated like a missing one and gives the competition's maximum.
  return {
    holder: `${firstText(sent.nickname, '术师')} · ${firstText(sent.publicId)} · ${firstText(sent.group, '未分群')}`,
    built: Array.isArray(sent.characters) ? sent.characters.length : wholeNumber(sent.characterCount),
    drawLimit: wholeNumber(sent.drawLimit) || POINTS_COMPETITION_MAX_DRAWS,
    drawCount: wholeNumber(sent.drawCount),
  };
}
