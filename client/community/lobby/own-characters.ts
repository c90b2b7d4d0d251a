// Which characters are the player's to publish, and which to challenge with.
import { UNNAMED_OC } from '../../../game/community/lobby.ts';
import type { DuelCharacterCard } from '../../../game/duel/types.ts';
import { trimmedText } from '../../../game/login-card/fields.ts';
import { listOwnCharacters } from '../../duel/runtime/pool.ts';
import { loadedCard } from '../../login-card/session/session.ts';
import { html, type Markup } from '../../page/markup.ts';

/**
 * Finds the characters a player may use in the lobby and turns them into the options of a select.
 * `localCharacters` filters the pool by owner; `challengeCharacters` prefers the loaded login card
 * and falls back on that filtered pool. `Named` is the part `drawOptions` needs from either
 * source.
 */
type Named = Pick<DuelCharacterCard, 'characterId' | 'displayName'>;

/** The pool also keeps what an earlier login card has brought; that is somebody else's. */
export const localCharacters = (): DuelCharacterCard[] =>
  listOwnCharacters().filter(
    ({ characterId, __loginCardOwnerId: owner }) =>
      characterId && (!owner || owner === loadedCard()?.ownerId),
  );

/**
 * The two sources are not mixed. Of equal ids the first stays: with a, b, a the third is found at
 * place 0, not 2, and drops out.
 */
export function challengeCharacters(): Named[] {
  const stored = loadedCard()?.characters.map(({ card }) => card) ?? [];
  const offered: Named[] = stored.length > 0 ? stored : localCharacters();
  return offered.filter(
    ({ characterId }, place) => offered.findIndex((first) => first.characterId === characterId) === place,
  );
}

export function drawOptions(characters: readonly Named[], chosenId: string, none: string): Markup {
  if (characters.length === 0) return html`<option value="">${none}</option>`;
  // If `chosenId` is no longer among them, no option is marked and a drop-down falls back to its
  // first.
  return html`${characters.map(({ characterId, displayName }) => {
    const name = trimmedText(displayName) || UNNAMED_OC;
    return html`<option value="${characterId}" ${characterId === chosenId && 'selected'}>${name}</option>`;
  })}`;
}
