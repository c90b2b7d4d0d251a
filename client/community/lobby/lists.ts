// The public list and the ranking beside it. Both are read anew and drawn whole at every refresh.
import { messageOf } from '../../../game/base/errors.ts';
import { recordsOf } from '../../../game/base/json.ts';
import { toNumber } from '../../../game/base/numbers.ts';
import {
  isOcRankingCategory,
  OC_FIGURES,
  type OcRankingCategory,
  UNNAMED_OC,
} from '../../../game/community/lobby.ts';
import { els } from '../../page/elements.ts';
import { html, type Markup, show } from '../../page/markup.ts';
import { writeStatus } from '../../page/status-line.ts';
import { listNote } from '../controls.ts';
import { moveLostWords } from '../lost-words.ts';
import { CommunityError } from '../request.ts';
import { describePower, type OcLobbyItem, readItem } from './records.ts';
import { createRefreshCoordinator } from './refresh-coordinator.ts';
import { path, readPublic } from './requests.ts';

/**
 * Reads the public characters and one ranking without an identity, and draws both. All refreshes
 * pass through one coordinator, so two runs do not overlap; within a run the ranking is read after
 * the list. Choosing a tab only sets `rankingCategory` and asks for a refresh. Failed requests
 * become a drawn note and a return value, from which `performLobbyRefresh` decides what the status
 * line says last.
 */
const UNITS = { score: '', defense_wins: ' 胜', challenges: ' 次', likes: ' 赞' };

let rankingCategory: OcRankingCategory = 'score';

/**
 * The promise settles once no further run is wanted, so whoever awaits it also waits for a run
 * that was asked for meanwhile.
 */
export const refreshLobby = createRefreshCoordinator(performLobbyRefresh).request;

export const rankingTabs = () => document.querySelectorAll<HTMLElement>('[data-oc-ranking]');

export function chooseRanking(chosen: HTMLElement): Promise<void> {
  const { ocRanking } = chosen.dataset;
  // A tab with an unknown or missing category counts as `score`.
  rankingCategory = isOcRankingCategory(ocRanking) ? ocRanking : 'score';
  for (const tab of rankingTabs()) {
    tab.classList.toggle('active', tab === chosen);
    tab.setAttribute('aria-selected', String(tab === chosen));
  }
  // The ranking has no refresh of its own. A choice made during a run is served at the latest by
  // the run that follows.
  return refreshLobby();
}

async function performLobbyRefresh(): Promise<void> {
  writeStatus(els.ocLobbyStatus, '正在读取公开角色与排行榜...');
  const total = await loadList();
  const hasRanking = await loadRanking();
  // When the list has failed, its own error must stay in the status line. The test is against
  // `undefined`, because a total of 0 is a successful reading.
  if (total !== undefined && !hasRanking)
    writeStatus(els.ocLobbyStatus, `已读取 ${total} 个公开角色；排行榜暂时不可用。`);
}

/** Answers how many characters there are; nothing when the list could not be read. */
async function loadList(): Promise<number | undefined> {
  const sort = els.ocLobbySortSelect?.value || 'recent';
  try {
    const reply = await readPublic(path`/api/oc-characters?sort=${sort}&limit=100&offset=0`);
    const total = toNumber(reply.total);
    showList(recordsOf(reply.items).map(readItem));
    writeStatus(els.ocLobbyStatus, `已读取 ${total} 个公开角色。`);
    // Not awaited: it may ask the server once for each draft, and the ranking need not wait for
    // that.
    void moveLostWords('/api/oc-');
    return total;
  } catch (error) {
    // For the list's own address a 404 is taken to mean that the server has no lobby; other
    // failures bring their own message.
    const isAbsent = error instanceof CommunityError && error.status === 404;
    showList([]);
    writeStatus(els.ocLobbyStatus, isAbsent ? '当前服务尚未启用 OC 对战厅 API。' : messageOf(error), true);
    return undefined;
  }
}

async function loadRanking(): Promise<boolean> {
  // Another tab may be chosen before the answer is here; the figures must be those that ordered it.
  const category = rankingCategory;
  // A failure draws the same note as an empty ranking; only the returned `false` tells the two
  // apart.
  const reply = await readPublic(path`/api/oc-rankings?category=${category}&limit=10`).catch(() => undefined);
  // Places follow the order of the reply and nothing is sorted here: the first item gets 1, and
  // equal figures still get different places.
  const places = recordsOf(reply?.items).map((item, index) => drawPlace(readItem(item), index + 1, category));
  show(els.ocRankingList, places.length > 0 ? html`<ol>${places}</ol>` : listNote('当前榜单暂无角色。'));
  return reply !== undefined;
}

function showList(items: readonly OcLobbyItem[]): void {
  const rows = html`<ul class="rows">${items.map(drawRow)}</ul>`;
  show(els.ocCharacterList, items.length > 0 ? rows : listNote('当前还没有公开 OC。'));
}

function drawRow(item: OcLobbyItem): Markup {
  const { ocScore, defenseWins, challenges } = item.metrics;
  // Taken from the function that also gives the figure in the `likes` ranking, so both show the
  // same number.
  const likes = OC_FIGURES.likes(item.metrics);
  const name = item.characterName || UNNAMED_OC;
  return html`<li>
    <div>
      <h3>${name}</h3>
      <small>${describePower(item)} · ${item.designerNickname}</small>
      <p>${item.challengeMessage}</p>
      <small>OC ${ocScore} · 防守胜 ${defenseWins} · 挑战 ${challenges} · 喜爱 ${likes}</small>
    </div>
    <button type="button" class="plate" data-oc-detail="${item.ocId}" aria-label="查看 ${name}">查看</button>
  </li>`;
}

function drawPlace(
  { ocId, characterName, metrics }: OcLobbyItem,
  place: number,
  category: OcRankingCategory,
) {
  // In the category `challenges`, a figure of 12 becomes `12 次`.
  const figure = `${OC_FIGURES[category](metrics)}${UNITS[category]}`;
  const cells = html`<b>${place}</b> <span>${characterName || UNNAMED_OC}</span> <b>${figure}</b>`;
  // Without an `ocId` there is no detail to open, so the place is drawn without a button.
  return ocId
    ? html`<li><button type="button" class="oc-place" data-oc-ranking-target="${ocId}">${cells}</button></li>`
    : html`<li class="oc-place">${cells}</li>`;
}
