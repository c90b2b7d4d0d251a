// The characters of an account: how they are read from a request, counted and given their revisions.
import { stableStringify } from '../../game/authoring/character/stable-json.ts';
import { copyJson, isRecord, type JsonRecord, listOf, recordOf } from '../../game/base/json.ts';
import { oncePerRecord } from '../../game/base/remember.ts';
import { UNNAMED_CHARACTER } from '../../game/login-card/characters.ts';
import { copyCarried, trimmedText, wholeNumber } from '../../game/login-card/fields.ts';
import {
  ADMIN_MAX_CHARACTERS,
  COMPETITION_CARD_MAX_CHARACTERS,
  LOGIN_CARD_MAX_CHARACTERS,
} from '../../game/login-card/limits.ts';
import { hasAdminSession } from '../admin-session.ts';
import { takeTurn } from '../capacity.ts';
import { type Body, type Call, Refusal } from '../http.ts';
import { findStanding } from './standings.ts';
import { type Account, digestOf, type KeptCharacter } from './store.ts';

/** A full card weighs half as much, and an administrator's stays below its own limit. */
const [CARD_BODY_LIMIT, ADMIN_BODY_LIMIT] = [6 * 1024 * 1024, 48 * 1024 * 1024];
/** In characters of JSON: more than the workbench can write into one. */
const LARGEST_CHARACTER = 1_500_000;

const SYNCED = 'synced';

type Holder = Pick<Account, 'cardId' | 'characters'>;

export const findCharacter = ({ characters }: Holder, id: string | undefined): KeptCharacter | undefined =>
  characters.find(({ characterId }) => characterId === id);

/** The most that a request with characters may weigh. What an administrator has stored goes on being saved. */
export function cardBodyLimit(call: Call, account?: Account): number {
  const isAdminCard = account !== undefined && account.characters.length > LOGIN_CARD_MAX_CHARACTERS;
  return isAdminCard || hasAdminSession(call) ? ADMIN_BODY_LIMIT : CARD_BODY_LIMIT;
}

/** Fifteen characters take a while, so each has its own turn. What follows finds them ready. */
export async function readCardBody(call: Call, account?: Account): Promise<Body> {
  const body = await call.readBody(cardBodyLimit(call, account));
  const entries = [body.entry, ...listOf(body.characters).slice(0, ADMIN_MAX_CHARACTERS)];
  for (const sent of [body.character, ...entries.map((entry) => recordOf(entry).card)])
    if (isRecord(sent)) {
      await takeTurn(account?.cardId);
      snapshotOf(sent);
    }
  return body;
}

const snapshotOf = oncePerRecord((sent: JsonRecord) => {
  if (JSON.stringify(sent).length > LARGEST_CHARACTER)
    throw new Refusal(422, 'character-too-large', '这个角色的数据过大，无法存入登录卡。');
  // What has been parsed takes a third less memory than what has been copied.
  const { powerAssessment: _claimed, ...card } = copyJson(copyCarried(sent));
  return { card, snapshotHash: digestOf(stableStringify(card)) };
});

/** A sent character card as it would be kept. One that says nothing new is the kept one itself. */
export function readCharacter(holder: Holder, sent: unknown): KeptCharacter {
  const characterId = trimmedText(recordOf(sent).characterId);
  if (!isRecord(sent) || !characterId) throw new Refusal(400, 'invalid-character', '角色快照格式无效。');
  const { card, snapshotHash } = snapshotOf(sent);
  const kept = findCharacter(holder, characterId);
  if (kept?.snapshotHash === snapshotHash) return kept;
  return {
    characterId,
    displayName: trimmedText(card.displayName, card.name) || UNNAMED_CHARACTER,
    updatedAt: new Date().toISOString(),
    card,
    snapshotHash,
    characterRevision: (kept?.characterRevision ?? 0) + 1,
    ...(kept?.drawId && { drawId: kept.drawId }),
  };
}

/** The characters that a card brings along to its new account. */
export function readFirstRoster(call: Call, cardId: string, body: Body): KeptCharacter[] {
  const holder = { cardId, characters: [] };
  const brought = entriesOf(call, holder, body).map((entry) => readCharacter(holder, entry.card));
  return withCharacters(call, holder, brought);
}

/**
 * The roster after a snapshot. That may come from a tab or a file that is days behind, so a character goes only
 * when it is named as deleted, and what the account has changed since is passed over: an edit of an older version
 * waits for its player's word. What is new to the account is either an unsent character or a copy of a deleted one.
 */
export function readSnapshotRoster(call: Call, account: Holder, body: Body): KeptCharacter[] {
  const deleted = listOf(body.deletedCharacterIds);
  const news = entriesOf(call, account, body).flatMap((entry) => {
    const character = readCharacter(account, entry.card);
    const kept = findCharacter(account, character.characterId);
    const isBehind = kept
      ? kept.characterRevision > wholeNumber(entry.characterRevision)
      : entry.syncStatus === SYNCED;
    return isBehind ? [] : character;
  });
  const characters = account.characters.filter(({ characterId }) => !deleted.includes(characterId));
  return withCharacters(call, { ...account, characters }, news);
}

/**
 * The roster with each of these in its old place, or in the last. A limit only refuses newcomers: what an
 * administrator has stored stays when his session is over.
 */
export function withCharacters(
  call: Call,
  holder: Holder,
  written: readonly KeptCharacter[],
): KeptCharacter[] {
  const roster = new Map([...holder.characters, ...written].map((each) => [each.characterId, each]));
  const limit = limitOf(call, holder);
  if (roster.size > Math.max(limit, holder.characters.length)) throw fullCard(limit);
  return [...roster.values()];
}

/** Before somebody pays for a character. */
export function requireRoom(call: Call, holder: Holder): void {
  const limit = limitOf(call, holder);
  if (holder.characters.length >= limit) throw fullCard(limit);
}

export const showCharacter = (character: KeptCharacter) => ({ ...character, syncStatus: SYNCED });

function entriesOf(call: Call, holder: Holder, body: Body) {
  const entries = listOf(body.characters);
  if (entries.length > ADMIN_MAX_CHARACTERS) throw fullCard(limitOf(call, holder));
  return entries.map((entry) => recordOf(entry));
}

function limitOf(call: Call, { cardId }: Holder): number {
  if (hasAdminSession(call)) return ADMIN_MAX_CHARACTERS;
  const source = findStanding(cardId)?.sourceCardType ?? 'login';
  return source === 'login' ? LOGIN_CARD_MAX_CHARACTERS : COMPETITION_CARD_MAX_CHARACTERS;
}

const fullCard = (limit: number): Refusal =>
  new Refusal(422, 'character-limit-reached', `这张卡最多存 ${limit} 个角色。`);
