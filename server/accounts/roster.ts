// The characters of an account: how they are read from a request, counted and given their revisions.
import { stableStringify } from '../../game/authoring/character/stable-json.ts';
import { isRecord, recordOf } from '../../game/base/json.ts';
import { UNNAMED_CHARACTER } from '../../game/login-card/characters.ts';
import { copyCarried, trimmedText } from '../../game/login-card/fields.ts';
import {
  ADMIN_MAX_CHARACTERS,
  COMPETITION_CARD_MAX_CHARACTERS,
  LOGIN_CARD_MAX_CHARACTERS,
} from '../../game/login-card/limits.ts';
import { hasAdminSession } from '../admin-session.ts';
import { findStanding } from '../competition/store.ts';
import { type Call, Refusal } from '../http.ts';
import { type Account, digestOf, type KeptCharacter } from './store.ts';

/** The most that a request with characters may weigh: an administrator's full card stays below it. */
export const CARD_BODY_LIMIT = 48 * 1024 * 1024;

type Holder = Pick<Account, 'cardId' | 'characters'>;

export const findCharacter = ({ characters }: Holder, id: string | undefined): KeptCharacter | undefined =>
  characters.find(({ characterId }) => characterId === id);

/** A sent character card as it would be kept. One that says nothing new is the kept one itself. */
export function readCharacter(holder: Holder, sent: unknown): KeptCharacter {
  const characterId = trimmedText(recordOf(sent).characterId);
  if (!isRecord(sent) || !characterId) throw new Refusal(400, 'invalid-character', '角色快照格式无效。');
  const { powerAssessment: _claimed, ...card } = copyCarried(sent);
  const snapshotHash = digestOf(stableStringify(card));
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

/** The roster that a list of entries makes; without a list it stays. Of two with one id, the later holds. */
export function readRoster(call: Call, holder: Holder, entries: unknown): KeptCharacter[] {
  if (!Array.isArray(entries)) return holder.characters;
  if (entries.length > ADMIN_MAX_CHARACTERS) throw fullCard(limitOf(call, holder));
  const characters = entries.map((entry) => readCharacter(holder, recordOf(entry).card));
  const roster = [...new Map(characters.map((each) => [each.characterId, each])).values()];
  requireRoom(call, holder, roster);
  return roster;
}

/** The roster with this character in its old place, or in the last. */
export function withCharacter(call: Call, holder: Holder, character: KeptCharacter): KeptCharacter[] {
  const kept = findCharacter(holder, character.characterId);
  const roster = kept
    ? holder.characters.map((each) => (each === kept ? character : each))
    : [...holder.characters, character];
  requireRoom(call, holder, roster);
  return roster;
}

export const showCharacter = (character: KeptCharacter) => ({ ...character, syncStatus: 'synced' });

/** A limit only refuses newcomers: what an administrator has stored stays when his session is over. */
function requireRoom(call: Call, holder: Holder, roster: readonly KeptCharacter[]): void {
  const limit = limitOf(call, holder);
  const hasNewcomer = roster.some(({ characterId }) => !findCharacter(holder, characterId));
  if (hasNewcomer && roster.length > limit) throw fullCard(limit);
}

function limitOf(call: Call, { cardId }: Holder): number {
  if (hasAdminSession(call)) return ADMIN_MAX_CHARACTERS;
  const source = findStanding(cardId)?.sourceCardType ?? 'login';
  return source === 'login' ? LOGIN_CARD_MAX_CHARACTERS : COMPETITION_CARD_MAX_CHARACTERS;
}

const fullCard = (limit: number): Refusal =>
  new Refusal(422, 'character-limit-reached', `这张卡最多存 ${limit} 个角色。`);
