// How the duel's documents come into `state`. The page fetches them and keeps what arrived; scripts, tests and
// the server have them at hand and load them in one step.
import { enrichCharacterCardsWithBattleCharacters } from '../../character/battle-bridge.ts';
import { CHARACTER_BUNDLE_PATH, readCharacterBundle } from '../../character/roster-documents.ts';
import { state } from '../../state/state.ts';
import { buildBattleDomainRuntimeProfiles } from '../battle-cards/domain-profiles.ts';
import { DUEL_DOCUMENTS, type DuelDocuments, plainDocument } from './catalogue.ts';

/** Answers the parsed file at a path of the site. */
export type DocumentReader = (path: string) => unknown;

const STRENGTH = plainDocument('data/strength-v0.2-candidate.json');
const FOUNDATION = plainDocument('data/runtime-foundation.json');

/** All that a duel needs, the roster and the scale of ranks among it. The first fault stops it. */
export function loadDuelDocuments(read: DocumentReader): void {
  const documents = Object.entries(DUEL_DOCUMENTS).map(([key, { path, check }]) => [key, check(read(path))]);
  const foundation = FOUNDATION.check(read(FOUNDATION.path));
  Object.assign(state, {
    strength: STRENGTH.check(read(STRENGTH.path)),
    mechanisms: foundation.mechanisms,
    calibrationBattles: foundation.calibrationBattles,
    characterCards: readCharacterBundle(read(CHARACTER_BUNDLE_PATH)),
  });
  keepDuelDocuments(Object.fromEntries(documents));
}

/** Some documents stand in `state` under two names; the roster learns what its characters bring into battle. */
export function keepDuelDocuments(documents: DuelDocuments): void {
  const { handRulesCandidate, duelDomainProfiles: battleDomains, ...sameNames } = documents;
  const { duelSpecialCards, duelCharacterV2, battleSpecialAbilities } = documents;
  Object.assign(state, sameNames, {
    techniqueHandRules: handRulesCandidate,
    battleCards: duelSpecialCards,
    battleCharacters: duelCharacterV2,
    specialAbilities: battleSpecialAbilities,
    battleDomains,
    duelDomainProfiles: buildBattleDomainRuntimeProfiles(battleDomains),
  });
  if (state.characterCards)
    state.characterCards = enrichCharacterCardsWithBattleCharacters(state.characterCards, duelCharacterV2);
}
