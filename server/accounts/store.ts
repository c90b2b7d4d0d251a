// The accounts of login cards. A card proves itself with its token, of which only a hash is kept.
import { createHash, randomBytes } from 'node:crypto';
import { isRecord, type JsonRecord } from '../../game/base/json.ts';
import { distinct } from '../../game/base/lists.ts';
import { list, number, optional, record, text, truth } from '../../game/base/shape.ts';
import { openTable } from '../disk.ts';

export interface Account {
  cardId: string;
  tokenHash: string;
  nickname: string;
  /** Rises with every snapshot and every character that the card writes. */
  revision: number;
  /** The one roster of a card: the competition shows this list too, so the two can never differ. */
  characters: KeptCharacter[];
  /** Missing until a build that knows of them saves the account: ask `deletionsOf`. */
  deletions?: Deletions;
  /** The card's own summaries. What it has won by them never becomes less. */
  activities: JsonRecord;
  /** As earlier builds have counted them: `countLogins` knows the rest. */
  totalLogins: number;
  createdAt: string;
  updatedAt: string;
}

/**
 * What has been deleted since the card had a revision. After the server's data has been brought back from an older
 * copy, a card of that revision or a later one tells by it what was deleted and what the server has only lost.
 */
interface Deletions {
  since: number;
  characterIds: string[];
}

export interface KeptCharacter {
  characterId: string;
  displayName: string;
  updatedAt: string;
  /** As the player's page wrote it. Whoever plays it reads it at his own door. */
  card: JsonRecord;
  snapshotHash: string;
  characterRevision: number;
  drawId?: string;
  /** Always the server's own, and gone when the character changes. */
  powerAssessment?: PowerAssessment;
}

export interface PowerAssessment {
  rankedAllowed: boolean;
  reason: string;
}

const accounts = openTable(
  'accounts',
  record<Account>({
    cardId: text,
    tokenHash: text,
    nickname: text,
    revision: number,
    characters: list(
      record<KeptCharacter>({
        characterId: text,
        displayName: text,
        updatedAt: text,
        card: isRecord,
        snapshotHash: text,
        characterRevision: number,
        drawId: optional(text),
        powerAssessment: optional(record<PowerAssessment>({ rankedAllowed: truth, reason: text })),
      }),
    ),
    deletions: optional(record<Deletions>({ since: number, characterIds: list(text) })),
    activities: isRecord,
    totalLogins: number,
    createdAt: text,
    updatedAt: text,
  }),
);

/** In characters. A list that has grown beyond it begins anew. */
const LONGEST_DELETIONS = 10_000;

export const findAccount = (cardId: string): Account | undefined => accounts.get(cardId);
interface Logins {
  count: number;
}

/** Every page that starts is counted, and must not wait until fifteen characters are written down again. */
const logins = openTable('card-logins', record<Logins>({ count: number }));

/** An account that an earlier build has written holds its count itself. */
export const countLogins = ({ cardId, totalLogins }: Account): number =>
  logins.get(cardId)?.count ?? totalLogins;

export const addLogin = (account: Account): void =>
  logins.set(account.cardId, { count: countLogins(account) + 1 });

/** Also by an account that cannot be read: whoever took its id would take its place in the competition too. */
export const isCardIdTaken = (cardId: string): boolean =>
  findAccount(cardId) !== undefined || accounts.hasSetAside(cardId);
export const countAccounts = (): number => accounts.count();

export function saveAccount(account: Account, changes: Partial<Account> = {}): Account {
  const changed = { ...account, ...changes, updatedAt: new Date().toISOString() };
  const saved = { ...changed, deletions: noteDeletions(account, changed) };
  accounts.set(saved.cardId, saved);
  return saved;
}

/** The competition deletes without a new revision, so what was deleted under the present one is not known. */
export const deletionsOf = ({ deletions, revision }: Account): Deletions =>
  deletions ?? { since: revision + 1, characterIds: [] };

function noteDeletions(before: Account, { revision, characters }: Account): Deletions {
  const { since, characterIds } = deletionsOf(before);
  const kept = new Set(characters.map(({ characterId }) => characterId));
  const known = distinct([...characterIds, ...before.characters.map(({ characterId }) => characterId)]);
  const gone = known.filter((id) => !kept.has(id));
  const isTooLong = gone.join().length > LONGEST_DELETIONS;
  return isTooLong ? { since: revision + 1, characterIds: [] } : { since, characterIds: gone };
}

export const newCardId = (): string => randomBytes(12).toString('hex');

/** Without salt or stretching: the secrets that pass here are long and random. */
export const digestOf = (value: string): string => createHash('sha256').update(value).digest('hex');
