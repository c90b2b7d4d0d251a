// Tells the player of progress that the browser did not keep or cannot give back. The game goes on without it.
import { listen } from '../platform/page-events.ts';
import { ask } from './question.ts';

const TROUBLES = {
  'life-unsaved': '浏览器存储已满或不可用：这一生的进度未能保存，刷新或关闭页面后会丢失。',
  'life-damaged': '上次的转盘进度已损坏，无法接着抽，已从头开始。',
  'season-life-unkept': '比赛卡的一生不存盘：刷新、离开或换卡，它就没有了，用掉的抽数不退。',
  'classic-life-unkept': '比赛卡的一生不存盘：刷新、离开或换卡，它就没有了。',
  'season-life-ended': '没抽完的那一生已经结束，用掉的 1 次抽数不退。请从头抽取。',
  'words-unsaved': '浏览器存储已满或不可用：还没发送的文字未能保存，刷新或关闭页面后会丢失。',
  'words-moved': '你正在回应的内容已被删除。你写的文字移到了“？！论战！？”的“发起讨论”里。',
  'night-damaged': '本机的维林事变存档已损坏，读不出的行动和记录没能恢复。',
  'login-damaged': '上次的登录状态已损坏，请重新读取登录卡。',
} as const;

type StorageTrouble = keyof typeof TROUBLES;

interface LeftCharacter {
  name: string;
  remove(): void;
}

/** What a full storage could do without. The login card keeps it, and connects itself. */
export const storagePorts = { findLeftCharacters: (): readonly LeftCharacter[] => [] };

/** A full storage refuses at every step, and once is enough to say so. */
const told = new Set<StorageTrouble>();

export function tellOfStorage(trouble: StorageTrouble): void {
  const notice = document.getElementById('storageNotice');
  const lines = notice?.querySelector('[role="alert"]');
  if (!notice || !lines || told.has(trouble)) return;
  told.add(trouble);
  followCard();
  notice.querySelector(':scope > button')?.addEventListener('click', putAway);
  notice.hidden = false;
  lines.append(Object.assign(document.createElement('p'), { textContent: TROUBLES[trouble] }));
  if (trouble === 'life-unsaved' || trouble === 'words-unsaved') offerRoom(lines);
}

function offerRoom(lines: Element): void {
  const left = storagePorts.findLeftCharacters();
  if (left.length === 0 || lines.querySelector('button')) return;
  const names = left.slice(0, 5).map(({ name }) => `「${name.slice(0, 20)}」`);
  const line = document.createElement('p');
  line.textContent = `占着存储的还有${names.join('')}${left.length > 5 ? '等' : ''} ${left.length} 个角色：它们没能补传，登录卡也不在这里。`;
  const button = Object.assign(document.createElement('button'), { type: 'button', className: 'link' });
  button.textContent = '删除';
  button.addEventListener('click', () => void clearAway(left));
  line.append(button);
  lines.append(line);
}

async function clearAway(left: readonly LeftCharacter[]): Promise<void> {
  const answer = await ask({
    title: `删除这 ${left.length} 个角色？`,
    text: '它们只存在这个浏览器里，删除后无法找回。如果还有它们的登录卡，先读取一次，角色会自动补传。',
    answers: { remove: '删除', keep: '留着' },
  });
  if (answer !== 'remove') return;
  for (const character of left) character.remove();
  told.clear();
  putAway();
}

function putAway(): void {
  told.delete('words-moved'); // the next time, it will be other words
  const notice = document.getElementById('storageNotice');
  if (notice) notice.hidden = true;
  notice?.querySelector('[role="alert"]')?.replaceChildren();
}

let isFollowingCard = false;

/** What happens to the next card is told again. */
function followCard(): void {
  if (isFollowingCard) return;
  isFollowingCard = true;
  listen('vesk-login-card-changed', ({ hadCard }) => {
    if (!hadCard) return;
    told.clear();
    putAway();
  });
}
