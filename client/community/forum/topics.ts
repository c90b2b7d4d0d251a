// The view 议题投票: the board of all votes, the index of topics, and the ballot of the selected one.
import { sum } from '../../../game/base/numbers.ts';
import { type DebateTopic, SIDES, type Side, sharesOf } from '../../../game/community/forum.ts';
import { els } from '../../page/elements.ts';
import { html, type Markup, show } from '../../page/markup.ts';
import { writeStatus } from '../../page/status-line.ts';
import { listNote, showListNote } from '../controls.ts';
import { loadComments } from './discussion.ts';
import { createLoader, formatDate, SIDE_NAMES, scrollToTopOf, showLoading } from './parts.ts';
import { forum } from './state.ts';

/**
 * Loads the active topics into the shared forum state and draws three things from them: the board
 * that adds up all votes, the index, and the ballot of the selected topic. The selection is set
 * before the index is drawn, because each card compares itself with it. Drawing the ballot also
 * starts its comments, without waiting for them. The cards and the ballot share one meter, narrow
 * in the index and with labels on the ballot.
 */
const load = createLoader();

export async function loadTopics({ preserveSelection = false } = {}): Promise<void> {
  showLoading(els.debateTopicList, '正在加载议题…');
  const reply = await load(els.debateTopicList, 'topics?status=active&limit=50');
  // Without a reply the topics and the selection stay as they were.
  if (!reply) return;
  forum.topics = reply.topics ?? [];
  // The old selection is sought by id among the new topics, so the ballot shows their votes and
  // not those of the earlier object. A topic that is no longer listed gives way to the first one.
  const kept = preserveSelection ? findTopic(forum.selectedTopic?.topicId) : undefined;
  forum.selectedTopic = kept ?? forum.topics[0];
  writeStatus(els.debateTopicCount, String(forum.topics.length));
  renderPowerBoard();
  renderTopicIndex();
  if (forum.selectedTopic) renderBallotStage(forum.selectedTopic);
  else showListNote(els.debateDetail, '议题开启后，将在这里呈现完整投票与讨论。');
}

export function selectTopic(topicId: string): void {
  const topic = findTopic(topicId);
  if (!topic) return;
  forum.selectedTopic = topic;
  // This comment was written before the present choice. It is forgotten before renderBallotStage
  // calls loadComments for the topic now chosen.
  forum.justWritten.commentId = undefined;
  renderTopicIndex();
  renderBallotStage(topic);
  scrollToTopOf(els.debateDetail);
}

/**
 * Replaces the whole stage, the discussion included, which starts again from a waiting note.
 * Whoever needs only new percentages can take renderVoteMeter instead and leave the comments
 * alone.
 */
export function renderBallotStage(topic: DebateTopic): void {
  show(
    els.debateDetail,
    html`<div class="forum-sheet enamel" tabindex="0">
        <p class="forum-kicker"><b>本期议题</b><button type="button" class="link" data-action="back">← 返回议题列表</button></p>
        <h2>${topic.title}</h2>
        <p class="help">${topic.authorNickname} · ${topic.authorPublicId} · ${topic.participantCount ?? 0} 人参与</p>
        <p class="written">${topic.background}</p>
        ${voteMeter(topic)}
        <div class="forum-stances">${SIDES.map((side) => stancePanel(topic, side))}</div>
      </div>
      <section id="debateDiscussionStream" class="forum-stream">${listNote('正在载入讨论…')}</section>`,
  );
  void loadComments(topic);
}

/**
 * Answers an element that is not yet in the page; the holder only turns the markup into one, and
 * the caller has to place it. Compact gives the bare bar, otherwise the bar comes with its labels.
 */
export function renderVoteMeter(topic: DebateTopic, isCompact = false): Element | null {
  const holder = document.createElement('div');
  show(holder, voteMeter(topic, isCompact));
  return holder.firstElementChild;
}

const findTopic = (topicId: string | undefined): DebateTopic | undefined =>
  forum.topics.find((topic) => topic.topicId === topicId);

const votesOf = (topic: DebateTopic, side: Side): number => topic[`${side}Votes`] ?? 0;

function renderPowerBoard(): void {
  // Adds one side over all loaded topics. Two topics with 3 to 1 and 2 to 4 votes give 5 for pro
  // and 5 for con, so all is 10. The board thus weighs votes, not topics: a topic with many votes
  // counts for more.
  const total = (side: Side): number => sum(forum.topics.map((topic) => votesOf(topic, side)));
  const all = total('pro') + total('con');
  const shares = sharesOf(total('pro'), all);
  const parts = {
    pro: [els.debatePowerPro, els.debatePowerProPercent, els.debatePowerProFill],
    con: [els.debatePowerCon, els.debatePowerConPercent, els.debatePowerConFill],
  };
  for (const side of SIDES) {
    const [count, percent, fill] = parts[side];
    // Without votes only this text changes. The percentage and the width are still written, so
    // nothing remains of an earlier load.
    writeStatus(count, all > 0 ? `${total(side)} · ${shares[side]}%` : '暂无票数');
    writeStatus(percent, `${shares[side]}%`);
    fill?.style.setProperty('width', `${shares[side]}%`);
  }
  const label = SIDES.map((side) => `${side} ${total(side)} ${shares[side]}%`).join(', ');
  // One label on the element around the bar speaks for both sides, and without votes it says so
  // instead of listing zeros.
  els.debatePowerProFill?.parentElement?.setAttribute('aria-label', all > 0 ? label : 'no votes, 50% each');
}

function renderTopicIndex(): void {
  if (forum.topics.length > 0) show(els.debateTopicList, html`${forum.topics.map(topicIndexCard)}`);
  else showListNote(els.debateTopicList, '当前没有进行中的议题。你可以提交一个新议题，等待管理员审核开启。');
}

function topicIndexCard(topic: DebateTopic): Markup {
  const { topicId, participantCount = 0, commentCount = 0 } = topic;
  const isSelected = topicId === forum.selectedTopic?.topicId;
  return html`<button type="button" class="index-card ${isSelected && 'debate-topic-selected'}" data-action="topic" data-id="${topicId}" aria-pressed="${String(isSelected)}">
    <small><span>${topic.status === 'active' ? '投票进行中' : '已结束'}</span><span>${formatDate(topic.createdAt)}</span></small>
    <b>${topic.title}</b>
    ${voteMeter(topic, true)}
    <small><span>${topic.authorNickname} · ${topic.authorPublicId}</span><span>${participantCount} 人参与 · ${commentCount} 条评论</span></small>
  </button>`;
}

/** The percentages stand above the bar, where even the smallest has room. */
function voteMeter({ proVotes, participantCount }: DebateTopic, isCompact = false): Markup {
  // The share is taken of the participants, not of the two vote counts added up as on the board
  // above. With 3 pro votes and 4 participants, sharesOf gets 3 and 4.
  const shares = sharesOf(proVotes, participantCount);
  const segments = SIDES.map(
    (side) => html`<i class="${side}" style="width: ${shares[side]}%">${isCompact && `${shares[side]}%`}</i>`,
  );
  const bar = html`<span class="forum-meter">${segments}</span>`;
  if (isCompact) return bar;
  const labels = SIDES.map((side) => html`<span>${SIDE_NAMES[side]} <b>${shares[side]}%</b></span>`);
  return html`<div class="forum-tally"><p class="forum-shares">${labels}</p>${bar}</div>`;
}

function stancePanel(topic: DebateTopic, side: Side): Markup {
  const name = SIDE_NAMES[side];
  const statement = topic[`${side}Statement`];
  // One vote takes the button from both sides, not just from the chosen one. In a topic that is no
  // longer active nobody gets a button, but the mark of one's own choice remains.
  const mayVote = topic.status === 'active' && !topic.viewerVote;
  return html`<section class="${side}">
    <h3><span>${name} / ${side.toUpperCase()}</span> <span>${votesOf(topic, side)} 票</span></h3>
    <p class="written">${statement}</p>
    ${mayVote && html`<button type="button" class="plate" data-action="vote" data-id="${topic.topicId}" data-side="${side}">投给${name}</button>`}
    ${topic.viewerVote === side && html`<span class="forum-chip chosen">你的选择</span>`}
  </section>`;
}
