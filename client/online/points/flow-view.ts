// Matchmaking as a line of seven stops: where the player stands, whom he meets, and what he can press.
import { readKey } from '../../../game/base/json.ts';
import { finiteOr } from '../../../game/base/numbers.ts';
import { competitionGroupToZone } from '../../../game/login-card/points-terms.ts';
import { RANKED_FLOW_STEPS, type RankedFlowStep } from '../../../game/online/constants.ts';
import type { RankedMatch, RankedParticipant } from '../../../game/online/points/match.ts';
import { redactSecrets } from '../../../game/online/redaction.ts';
import { isFrostrendSeason2Identity } from '../../../game/online/room/kinds.ts';
import { otherSide } from '../../../game/online/sides.ts';
import { els } from '../../page/elements.ts';
import { html, type Markup, show } from '../../page/markup.ts';
import { writeStatus } from '../../page/status-line.ts';
import { pickOption } from '../../page/writes.ts';
import { prefersReducedMotion } from '../../platform/motion.ts';
import { announce } from '../../platform/page-events.ts';
import { getRankedLoginCardAccessToken } from '../card.ts';
import { getCompetitionIdentity } from '../connection/competition-identity.ts';
import { getViewerSide } from '../room-view/viewer.ts';
import { uiState } from '../state.ts';
import {
  changeRankedState,
  isQueued,
  type RankedMatchmakingState,
  type RankedStatus,
  rankedMatchmakingState as state,
} from './state.ts';

/**
 * Tells listeners which stop was reached and which one was left; previousStage is empty at the
 * first drawing.
 */
declare module '../../platform/page-events.ts' {
  interface PageEvents {
    'vesk-ranked-flow-stage': { stage: RankedFlowStep; previousStage: string };
  }
}

/**
 * Several statuses share a stop: idle, cancelled and error all put the player back at the
 * selection. 'reconnecting' is no RankedStatus but is accepted as a key all the same.
 */
const STAGES: Readonly<Record<RankedStatus | 'reconnecting', RankedFlowStep>> = {
  idle: 'selecting',
  cancelled: 'selecting',
  error: 'selecting',
  joining: 'assessing',
  waiting: 'queueing',
  reconnecting: 'queueing',
  requires_acceptance: 'accepting',
  matched: 'versus',
  versus: 'versus',
  battling: 'battling',
  recap: 'recap',
};

const STAGE_LABELS: Readonly<Record<RankedFlowStep, string>> = {
  selecting: '选择参赛角色',
  assessing: '服务器校验战力',
  queueing: '寻找实力接近的对手',
  accepting: '确认本次对战',
  versus: '双方术师亮相',
  battling: '服务器权威战斗',
  recap: '结算与积分同步',
};

/**
 * Only statuses with a text of their own are listed; for the rest the button reads as an
 * invitation to start.
 */
const START_LABELS: Readonly<Partial<Record<RankedStatus, string>>> = {
  joining: '正在校验战力…',
  waiting: '匹配中…',
  recap: '离开房间，回到匹配',
};

/**
 * Redraws all controls from the shared state and the login card. It changes neither of them, so it
 * can be called after any change, in any order.
 */
export function renderRankedMatchmakingState(): void {
  const {
    pointsMatchZoneSelect: zones,
    pointsStartMatchmakingBtn: start,
    pointsCancelMatchmakingBtn: cancel,
  } = els;
  const { status, ticketId } = state;
  const { cardId, group } = getCompetitionIdentity();
  const zone = competitionGroupToZone(group);
  // In the qualifying season the zone follows from the card's group, so the select is locked and
  // set to it. Otherwise the player's own choice is left alone.
  if (zones) {
    zones.disabled = isQualifier();
    if (isQualifier()) zones.value = zone.id;
  }
  if (start) {
    // Entry needs a card and its access token. A zone is required only in the qualifying season,
    // where it cannot be chosen by hand.
    const mayEnter = cardId && getRankedLoginCardAccessToken() && (zone.id || !isQualifier());
    // Recap is let through because the same button then leaves the finished room. While queueing,
    // accepting or fighting it stays disabled, which prevents a second ticket.
    start.disabled = !mayEnter || !['selecting', 'recap'].includes(rankedFlowStageFromStatus());
    start.textContent = START_LABELS[status] ?? (isQualifier() ? '开始真人匹配' : '开始智能匹配');
  }
  showQueuedCharacter();
  // Cancelling needs a ticket and a search that is still running. Once an offer is there, the
  // accept and reject buttons take over.
  if (cancel) cancel.disabled = !ticketId || (status !== 'waiting' && status !== 'joining');
  writeStatus(els.pointsMatchmakingStatus, statusText() ?? invitation(zone.label), status === 'error');
  renderRankedMatchScene();
}

/** Shows any stop of the line without a server. */
export function previewRankedMatchFlowForTest(changes: Partial<RankedMatchmakingState> = {}) {
  // The present match is kept unless the changes bring another. The redaction is applied before
  // anything reaches the shared state.
  changeRankedState(redactSecrets({ ...changes, match: changes.match ?? state.match }));
  renderRankedMatchScene();
  const { status, playerId, ticketId } = state;
  return { stage: rankedFlowStageFromStatus(), status, playerId, ticketId };
}

/**
 * Finds the first participant who is not the player. The ticket tells them apart only while the
 * player id is still missing; once there is an id, it alone decides. No match gives undefined.
 */
export function getRankedMatchOpponent(match: RankedMatch | null): RankedParticipant | undefined {
  const { playerId, ticketId } = state;
  return Object.values(match?.participants ?? {}).find((participant) =>
    !playerId && ticketId ? participant.ticketId !== ticketId : participant.playerId !== playerId,
  );
}

export const nameOf = (participant: RankedParticipant | undefined): string =>
  participant?.displayName || participant?.characterSnapshot.displayName || '';

/** Stops before this one are done. */
export function markSteps(steps: readonly HTMLElement[], current: number): void {
  for (const [index, step] of steps.entries()) {
    step.classList.toggle('done', index < current);
    step.classList.toggle('active', index === current);
    step.ariaCurrent = index === current ? 'step' : null;
  }
}

/** A ticket keeps its character, whatever the select began with after a reload. */
function showQueuedCharacter(): void {
  const select = els.pointsMatchCharacterSelect;
  if (!select) return;
  select.disabled = isQueued();
  // Picks the character stored with the ticket, so the locked select does not show one that is not
  // queued.
  if (isQueued()) pickOption(select, state.characterId);
}

/** A status that nobody knows is the start of the line. */
function rankedFlowStageFromStatus(status: string = state.status): RankedFlowStep {
  return STAGES[readKey(STAGES, status) ?? 'idle'];
}

/**
 * Draws the line, the opponent and the timer from one stage value, so the three agree with each
 * other.
 */
function renderRankedMatchScene(): void {
  const stage = rankedFlowStageFromStatus();
  setRankedMatchFlowStage(stage);
  const nobody = stage === 'queueing' ? '正在扫描全服队列' : '尚未确定';
  // The room's name goes first during battle and recap; an empty one falls through to the match's
  // participant, and then to the placeholder.
  const opponent = nameInRoom(stage) || nameOf(getRankedMatchOpponent(state.match));
  writeStatus(els.pointsMatchOpponent, opponent || nobody);
  show(els.pointsMatchTimer, TIMER_LINES[stage]());
}

/** After a reload the match is gone, and the room alone knows whom the player meets. */
function nameInRoom(stage: RankedFlowStep): string {
  const room = uiState.currentRoom;
  // Before the battle stage the side stays empty and the room is not consulted, since the current
  // room need not belong to this match yet.
  const side = stage === 'battling' || stage === 'recap' ? otherSide(getViewerSide(room)) : '';
  return (side && room?.players[side].displayName) ?? '';
}

function setRankedMatchFlowStage(stage: RankedFlowStep): void {
  // Must be read before the attribute is overwritten below. The panel itself remembers the last
  // stage drawn.
  const previousStage = els.pointsMatchFlowPanel?.dataset.rankedStage ?? '';
  const current = RANKED_FLOW_STEPS.indexOf(stage);
  els.pointsMatchFlowPanel?.setAttribute('data-ranked-stage', stage);
  markSteps(els.rankedFlowSteps, current);
  writeStatus(els.pointsMatchStageLabel, STAGE_LABELS[stage]);
  els.pointsMatchAcceptanceActions?.toggleAttribute('hidden', stage !== 'accepting');
  // Both buttons are locked while an answer is under way, so that accepting and rejecting cannot
  // both be sent.
  for (const button of [els.pointsMatchAcceptBtn, els.pointsMatchRejectBtn])
    button?.toggleAttribute('disabled', state.acceptancePending);
  // What stands above is refreshed on each drawing; what follows happens only on a change of
  // stage. Without this return every redraw would announce the stage again and scroll the page.
  if (stage === previousStage) return;
  announce('vesk-ranked-flow-stage', { stage, previousStage });
  // Who has been reading the boards below must see whom he is asked to accept.
  if (stage === 'accepting') els.pointsMatchFlowPanel?.scrollIntoView({ block: 'nearest' });
  // On narrow screens the current step may lie outside the line. Scrolling waits for the next
  // frame, after this round of changes to the page.
  if (matchMedia('(max-width: 760px)').matches)
    requestAnimationFrame(() => bringIntoView(els.rankedFlowSteps[current]));
}

function bringIntoView(step: HTMLElement | undefined): void {
  const line = step?.parentElement;
  // A line that fits its box has nothing to scroll, and scrolling the step into view could then
  // move the page instead.
  if (!line || line.scrollWidth <= line.clientWidth) return;
  step.scrollIntoView({
    inline: 'center',
    block: 'nearest',
    behavior: prefersReducedMotion() ? 'auto' : 'smooth',
  });
}

/**
 * Functions and not finished texts, because the seconds and the summary must be read at the moment
 * of drawing.
 */
const TIMER_LINES: Readonly<Record<RankedFlowStep, () => Markup>> = {
  selecting: () => html`选择角色后开始匹配`,
  assessing: () => html`正在用服务器实战模拟校验角色快照`,
  queueing() {
    if (isQualifier()) return html`正在全服寻找真人对手`;
    // Once the countdown has reached 0 or gone below, the wording changes, so no negative seconds
    // are shown.
    return secondsUntilCpu() > 0
      ? html`真人优先 · <b>${secondsUntilCpu()}</b> 秒后开放战术人机`
      : html`正在扩大匹配范围`;
  },
  accepting() {
    if (state.acceptancePending) return html`已提交选择，等待服务器确认`;
    // The state's own deadline goes before the one in the match. With neither, parsing gives NaN,
    // which the next line turns into 0.
    const deadline = Date.parse(state.acceptanceDeadline || state.match?.acceptanceDeadline || '');
    // Rounds up and stops at 1: 4.2 seconds left read as 5, and a deadline that has passed still
    // reads as 1. The line itself never rejects the offer.
    return html`请在 <b>${Math.max(1, Math.ceil(finiteOr(deadline - Date.now(), 0) / 1000))}</b> 秒内确认`;
  },
  versus: () => html`战斗房间已锁定，正在同步双方快照`,
  battling: () => html`随机数、行动锁定与结算均由服务器裁定`,
  recap: () => html`${uiState.currentRoom?.reviewState.summary || '正在回写积分与登录卡战绩'}`,
};

/** Nothing for a status that has no words of its own. */
function statusText(): string | undefined {
  // The texts are built anew on each call, since they carry the opponent, the room id and the
  // seconds left.
  const { status, error, match, acceptancePending } = state;
  const opponent = match?.opponentType === 'cpu' ? '服务器战术人机（本局积分降权）' : '真人对手';
  const search = isQualifier()
    ? '正在全服寻找战力接近的真人对手。'
    : `正在全服寻找战力接近的真人对手；约 ${secondsUntilCpu()} 秒后启用战术人机。`;
  const texts: Partial<Record<RankedStatus, string>> = {
    joining: '正在同步登录卡并执行实战战力评估。',
    waiting: error ? `网络暂时波动：${error} 正在保留队列并自动重试。` : search,
    requires_acceptance: acceptancePending
      ? `已接受 ${opponent}，正在等待另一方确认。`
      : `已找到${opponent}。双方确认后才会创建战斗房间。`,
    matched: `匹配成功：${opponent}。正在进入房间 ${match?.roomId ?? ''}。`,
    cancelled: '已取消本次匹配，不会创建比赛房间。',
    error: error || '匹配服务暂时不可用。',
  };
  // Undefined for idle, versus, battling and recap; the caller then puts the invitation in its
  // place.
  return texts[status];
}

/**
 * In the qualifying season an empty zone label means that no group is registered, so the player is
 * sent to do that first.
 */
function invitation(zoneLabel: string): string {
  if (!isQualifier())
    return '选择官方内置角色或登录卡中的自制角色与战区后开始匹配。服务器优先寻找真人，超时后安排战术人机。';
  return zoneLabel
    ? `报名海选期中，选择一名已通过服务器校验的比赛卡角色即可进入全服真人匹配；所属属群为${zoneLabel}，不会使用人机补位。`
    : '请先完成比赛卡签名和所属属群登记后再匹配。';
}

/**
 * Asked afresh each time, because the login card can change while the page is open.
 */
const isQualifier = (): boolean => isFrostrendSeason2Identity(getCompetitionIdentity());
/**
 * Rounded up, so 12,400 ms read as 13 seconds and 0 appears only when the wait is over.
 */
const secondsUntilCpu = (): number => Math.ceil(state.cpuFallbackInMs / 1000);
