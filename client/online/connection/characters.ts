// The characters that can take a seat, and the five selects from which they are chosen.
import { PLATFORM_BUILD_VERSION } from '../../../game/base/build.ts';
import { messageOf } from '../../../game/base/errors.ts';
import { recordOf, recordsOf } from '../../../game/base/json.ts';
import { hashText } from '../../../game/base/random.ts';
import { readDuelCharacterCard } from '../../../game/duel/fighters/character-card.ts';
import type { DuelCharacterCard } from '../../../game/duel/types.ts';
import { cardOfSnapshot } from '../../../game/online/room/characters.ts';
import { seatOf } from '../../../game/online/room/seats.ts';
import type { OnlineSide } from '../../../game/online/sides.ts';
import type { OnlineRoom } from '../../../game/online/types.ts';
import { lookUp } from '../../../game/registry/namespaces.ts';
import { getDuelCharacterCards } from '../../duel/runtime/pool.ts';
import { loginCard } from '../../login-card/port.ts';
import { els } from '../../page/elements.ts';
import { html, type Markup, show } from '../../page/markup.ts';
import { announce } from '../../platform/page-events.ts';
import { isCompetitionLoginCard, isPointsEligibleLoginCard } from '../card.ts';
import { onlinePage } from '../page-port.ts';
import { uiState } from '../state.ts';
import { pushDebugEvent } from './debug-log.ts';

/** When a player was too quick for the roster, the selects are filled again after these times. */
export const RETRIES_FOR_CHARACTERS = [0, 250, 800, 1600, 3000];

/** Each begins with another character of the pool, in this order. */
const SELECTS = [
  'onlineCreateCharacterSelect',
  'onlineJoinCharacterSelect',
  'onlineCreateAllyCharacterSelect',
  'onlineJoinAllyCharacterSelect',
  'pointsMatchCharacterSelect',
] as const;
const NOT_ON_THE_CARD = '（非比赛卡角色）';

/** A copy of the official roster, for as long as the duel has not loaded its own. */
let fallbackCharacterCards: DuelCharacterCard[] = [];
let fallbackCharacterCardsStatus: 'idle' | 'loading' | 'ready' | 'error' = 'idle';

/** With whom the player has sat in his room. After a reload, the room alone knows a character of no login card. */
const broughtAlong = { roomId: '', cards: new Map<string, DuelCharacterCard>() };

export function noteSeatedCharacters(room: OnlineRoom | null, side: OnlineSide | ''): void {
  const { roomId = '' } = room ?? {};
  if (roomId !== broughtAlong.roomId) broughtAlong.cards.clear();
  broughtAlong.roomId = roomId;
  if (!room || side === '' || side === 'spectator') return;
  const { characterId, characterSnapshot, allyCharacterId, allyCharacterSnapshot } = seatOf(room, side);
  if (characterSnapshot) broughtAlong.cards.set(characterId, cardOfSnapshot(characterSnapshot));
  if (allyCharacterSnapshot) broughtAlong.cards.set(allyCharacterId, cardOfSnapshot(allyCharacterSnapshot));
}

/** The player's own come first. */
export function getCharacterCards(): DuelCharacterCard[] {
  const byId = new Map<string, DuelCharacterCard>();
  const cards = [...getDuelCharacterCards(), ...fallbackCharacterCards, ...broughtAlong.cards.values()];
  cards.sort((one, other) => getOnlineCharacterCardPriority(one) - getOnlineCharacterCardPriority(other));
  for (const card of cards)
    if (card.characterId && !byId.has(card.characterId)) byId.set(card.characterId, card);
  return [...byId.values()];
}

export function getCharacterById(id: string): DuelCharacterCard | undefined {
  return getCharacterCards().find(({ characterId }) => characterId === id);
}

export function getDefaultCharacterId(index: number, cards = getCharacterCards()): string {
  return (cards[index] ?? cards[0])?.characterId ?? '';
}

/** It never fails. While a load runs, a second call answers the empty list. */
export async function loadOnlineFallbackCharacterCards(): Promise<DuelCharacterCard[]> {
  if (['loading', 'ready'].includes(fallbackCharacterCardsStatus)) return fallbackCharacterCards;
  fallbackCharacterCardsStatus = 'loading';
  try {
    fallbackCharacterCards = recordsOf(recordOf(await fetchRoster()).cards)
      .map(readDuelCharacterCard)
      .filter(({ characterId }) => characterId);
    fallbackCharacterCardsStatus = 'ready';
  } catch (error) {
    fallbackCharacterCardsStatus = 'error';
    const message = '联机角色兜底数据加载失败';
    pushDebugEvent({ level: 'warn', operation: 'loadCharacterCards', message, detail: messageOf(error) });
  }
  syncCharacterSelects();
  if (fallbackCharacterCardsStatus === 'ready')
    announce('vesk-duel-character-pool-changed', {
      source: 'online-fallback-character-cards',
      fallbackCount: fallbackCharacterCards.length,
    });
  return fallbackCharacterCards;
}

/** Empty for a competitor who has no character of his own: he never gets another. */
export function resolveSelectedCharacterId(select: HTMLSelectElement | undefined, index: number): string {
  syncCharacterSelects();
  const chosen = select && (usableValue(select, select.value) ?? usableValue(select));
  if (chosen) return chosen;
  return isCompetitionLoginCard() || isPointsEligibleLoginCard() ? '' : getDefaultCharacterId(index);
}

export function requireSelectedCharacterId(
  select: HTMLSelectElement | undefined,
  label: string,
  index: number,
): string {
  const characterId = resolveSelectedCharacterId(select, index);
  if (characterId) return characterId;
  scheduleCharacterSelectSync(RETRIES_FOR_CHARACTERS);
  throw new Error(`${label}角色数据仍在加载，请稍等后再创建或加入房间。`);
}

/** Answers whether the select has passed on from a character that is taken to one that is not. */
export function offerAnother(select: HTMLSelectElement, isTaken: (characterId: string) => boolean): boolean {
  if (!isTaken(select.value)) return false;
  const free = [...select.options].find(({ value, disabled }) => value && !disabled && !isTaken(value));
  if (free) select.value = free.value;
  return free !== undefined;
}

/** Answers how many characters there are. */
export function syncCharacterSelects(): number {
  const cards = getCharacterCards();
  const options = optionsOf(cards);
  for (const [index, name] of SELECTS.entries()) {
    const select = els[name];
    if (select) fillSelect(select, options, select.value || getDefaultCharacterId(index, cards));
  }
  onlinePage().syncModeControls();
  if (!uiState.roomId)
    for (const button of [els.onlineCreateRoomBtn, els.onlineJoinRoomBtn])
      if (button) button.disabled = cards.length === 0;
  return cards.length;
}

export function scheduleCharacterSelectSync(delays: readonly number[] = [0, 300, 1200, 2500, 5000]): void {
  for (const delay of delays)
    setTimeout(() => {
      if (syncCharacterSelects() > 0 && !uiState.roomId) onlinePage().render(null);
    }, delay);
}

function getOnlineCharacterCardPriority(card: DuelCharacterCard): number {
  if (card.__loginCardCharacter) return 0;
  if (card.customDuel || card.source === 'login-card') return 1;
  const { custom, imported } = recordOf(card);
  return custom || imported ? 2 : 10;
}

async function fetchRoster(): Promise<unknown> {
  const begun = lookUp('__VESK_LOAD_ONLINE_CHARACTER_CARDS__')?.();
  if (begun) return begun;
  const response = await fetch(`./data/character-cards-v0.1.json?v=${PLATFORM_BUILD_VERSION}`);
  if (!response.ok) throw new Error(`角色数据加载失败：${response.status}`);
  return response.json();
}

function optionsOf(cards: readonly DuelCharacterCard[]): Markup {
  if (cards.length > 0)
    return html`${cards.map((card) => html`<option value="${card.characterId}">${characterOptionLabel(card)}</option>`)}`;
  const isLoading = fallbackCharacterCardsStatus === 'loading';
  return html`<option value="">${isLoading ? '角色数据加载中...' : '暂无可用角色'}</option>`;
}

function characterOptionLabel(card: DuelCharacterCard): string {
  const name = card.displayName || card.name || card.characterId;
  return [name, card.officialGrade || card.visibleGrade, card.customDuel ? '自定义' : '官方']
    .filter(Boolean)
    .join(' · ');
}

/** Nobody is chosen while nobody can be. Options that are written anew would close the list under the player's finger. */
function fillSelect(select: HTMLSelectElement, options: Markup, wanted: string): void {
  const signature = String(hashText(String(options)));
  if (select.dataset.optionSignature !== signature) {
    show(select, options);
    select.dataset.optionSignature = signature;
  }
  applyCompetitionCharacterOptionLocks(select);
  const value = usableValue(select, wanted) ?? usableValue(select) ?? '';
  if (value !== select.value) select.value = value;
}

/** An old competition card fights only with the characters that were drafted onto it. */
function applyCompetitionCharacterOptionLocks(select: HTMLSelectElement): void {
  const card = loginCard();
  const allowed =
    card.usesLegacyCompetitionRoster?.() && card.getCharacterCards?.().map(({ characterId }) => characterId);
  for (const option of select.options) {
    const isLocked = allowed ? !allowed.includes(option.value) : false;
    if (option.disabled === isLocked) continue;
    option.disabled = isLocked;
    option.textContent = isLocked ? option.text + NOT_ON_THE_CARD : option.text.replace(NOT_ON_THE_CARD, '');
  }
}

/** The wanted value if it can be chosen; when none is wanted, the first that can. */
function usableValue(select: HTMLSelectElement, wanted?: string): string | undefined {
  return [...select.options].find(({ value, disabled }) => value && !disabled && value === (wanted ?? value))
    ?.value;
}
