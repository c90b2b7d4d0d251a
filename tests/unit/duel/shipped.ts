// The duel as the page has it once it is ready: every shipped document in `state`, and the facades wired.
import '../../../game/duel/index.ts';
import { readFileSync } from 'node:fs';
import { deepFreeze } from '../../../game/base/json.ts';
import { oncePerText } from '../../../game/base/remember.ts';
import type { BattleCard } from '../../../game/duel/battle-cards/types.ts';
import { loadDuelDocuments } from '../../../game/duel/documents/loading.ts';
import { evaluateDuelCharacterCard } from '../../../game/duel/fighters/evaluation/evaluate.ts';
import { findDuelCharacterCard, getDuelCharacterCards } from '../../../game/duel/fighters/pool/pool.ts';
import { initializeDuelResourceState } from '../../../game/duel/resources/resource.ts';
import type { DuelBattle, DuelCharacterProfile } from '../../../game/duel/types.ts';
import { state } from '../../../game/state/state.ts';
import { newBattle } from './battle.ts';

/** Frozen to the last leaf, so a rule that writes into a document fails at once. */
export function loadShippedDuel(): void {
  loadDuelDocuments(readShipped);
}

export function shippedCard(id: string): BattleCard {
  const card = state.battleCards?.cards.find((candidate) => candidate.id === id);
  if (!card) throw new Error(`no shipped card has the id ${id}`);
  return card;
}

export function fighterIds(): string[] {
  return getDuelCharacterCards([]).map(({ characterId }) => characterId);
}

/** A fighter of the roster, freshly evaluated. */
export function fighter(id: string): DuelCharacterProfile {
  const card = findDuelCharacterCard(id, []);
  if (!card) throw new Error(`no shipped fighter has the id ${id}`);
  return evaluateDuelCharacterCard(card);
}

/** The first of the roster whose name holds these words. */
export function fighterNamed(words: string): DuelCharacterProfile {
  const found = fighterIds().find((id) => fighter(id).name.includes(words));
  if (!found) throw new Error(`no shipped fighter is called ${words}`);
  return fighter(found);
}

/** Two fighters, by id or as profiles, with the resources that they really bring. No card is dealt yet. */
export function shippedBattle(
  left: string | DuelCharacterProfile,
  right: string | DuelCharacterProfile,
  changes: Partial<DuelBattle> = {},
): DuelBattle {
  const profileOf = (given: typeof left) => (typeof given === 'string' ? fighter(given) : given);
  const battle = newBattle({ left: profileOf(left), right: profileOf(right), ...changes });
  const resourceState = initializeDuelResourceState(battle);
  const { resourceLog, residualLog } = resourceState;
  return Object.assign(battle, { resourceState, resourceLog, residualLog });
}

const readShipped = oncePerText((path): unknown =>
  deepFreeze(JSON.parse(readFileSync(`site/public/${path}`, 'utf8'))),
);
