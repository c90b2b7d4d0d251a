// When two files are the same card, so that an import replaces the older one in the phone's library.
import { trimmedText } from '../../../game/login-card/fields.ts';
import type { LoginCardPayload } from '../../../game/login-card/types.ts';
import { deployment } from '../../platform/deployment.ts';
import type { ManagedLoginCardEntry } from './phone-library.ts';

/** Empty for a card that names nobody. */
export function getLoginCardStableIdentity(payload: LoginCardPayload): string {
  const { ownerId, ipDerivedId, serverAccount, competition } = payload;
  const competitor = competition?.cardType === 'pointsCompetition' ? competition.cardId : '';
  const id = trimmedText(ownerId.trim(), ipDerivedId.trim(), serverAccount?.cardId, competitor);
  if (!deployment.collidingLegacyCardIds.includes(id.toLowerCase())) return id;
  const marks = [payload.createdAt.trim(), payload.nickname, payload.characters[0]?.characterId ?? ''];
  return ['legacy-collision', ...marks].join(':');
}

/** The first entry that holds the same card; one that cannot be read is passed over. */
export async function findManagedLoginCardOverwriteTarget(
  payload: LoginCardPayload,
  entries: readonly ManagedLoginCardEntry[],
  read: (entry: ManagedLoginCardEntry) => Promise<LoginCardPayload | null>,
): Promise<ManagedLoginCardEntry | null> {
  const identity = getLoginCardStableIdentity(payload);
  if (!identity) return null;
  for (const entry of entries) {
    const stored = await read(entry).catch(() => null);
    if (stored && getLoginCardStableIdentity(stored) === identity) return entry;
  }
  return null;
}
