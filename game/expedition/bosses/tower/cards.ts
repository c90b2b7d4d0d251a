// The tower's tactic cards, and what its scenes read from an ordinary one.
import { getDuelHandCardViewModel } from '../../../duel/hand/cards/offers.ts';
import { getDuelCompactAttackValue } from '../../../duel/hand/cards/shown-attack.ts';
import { getActionId, getDuelActionEntry } from '../../../duel/hand-card.ts';
import {
  type DuelAction,
  type DuelBattle,
  type HandCard,
  OPEN,
  type PlayedCard,
  refused,
  type SelectedHandEntry,
  type Verdict,
} from '../../../duel/types.ts';
import {
  buildTacticCard,
  dealTacticCards,
  getTacticId,
  isTacticCard,
  type TacticDeck,
} from '../contract/tactics.ts';
import type { TowerTactic } from './mechanic.ts';
import { lookAtTower, type TowerScene } from './scene.ts';

/**
 * Deals the tower's tactic cards, decides when they may be chosen, and reads numbers and words
 * from the cards that are played. The cards dealt are also listed in the scene state, but the gate
 * looks each tactic up again in the current stage. For blows, the snapshot has to be written on
 * the actions first, because getTowerActionDamage reads it back; without it only the printed
 * damage counts. The hunt phase uses readTowerAction to judge answers.
 */
export const TOWER_DECK: TacticDeck = {
  family: 'tower',
  idPrefix: 'card_tower_tactic_',
  handSource: 'tower-boss-tactic',
  marks: ['towerTacticId', 'towerResponseId'],
  tags: ['塔顶Boss互动', '战术动作'],
  keyWord: 'tower',
  category: 'support',
  summary: '处理本回合公开意图。占用1个出牌位，不计入手牌上限。',
};

export function injectTowerBossTacticalCards(
  { battle, state, turn }: TowerScene,
  tactics: TowerTactic[],
): void {
  const cards = tactics.map((tactic) =>
    buildTacticCard(TOWER_DECK, tactic, turn, { requiresAnchorOpenings: tactic.requiresAnchorOpenings }),
  );
  dealTacticCards(battle, TOWER_DECK, cards);
  // Listed from the built cards and not from the tactics, so sourceId matches the card that was
  // dealt.
  state.availableTactics = cards.map((card) => ({
    id: getTacticId(TOWER_DECK, card),
    label: card.label ?? '',
    sourceId: card.id,
    requiresAnchorOpenings: card.requiresAnchorOpenings ?? 0,
  }));
}

export function getTowerTacticSelectionGate(battle: DuelBattle, card: HandCard): Verdict {
  if (!isTacticCard(TOWER_DECK, card)) return OPEN;
  const scene = lookAtTower(battle);
  // A card whose tactic is not in the current stage, such as one kept from an earlier stage, is
  // refused below.
  const tactic = scene?.stage.tacticalCards.find(({ id }) => id === getActionId(card));
  if (!scene || !tactic) return refused('现在还用不上这一步');
  // Needing 2 with 1 in hand leaves 1 missing and refuses; with 3 in hand the result is -1 and the
  // card is open. The gate only compares and spends no openings.
  const missing = tactic.requiresAnchorOpenings - scene.state.anchorOpenings;
  return missing > 0 ? refused(`还需 ${missing} 个夺钉机会`) : OPEN;
}

/** The number on the card's face in the player's hand. */
export function getShownAttack(battle: DuelBattle, card: HandCard): number {
  const { p1, p2 } = battle.resourceState;
  return getDuelCompactAttackValue(getDuelHandCardViewModel(card, p1, p2, battle), getDuelActionEntry(card));
}

/** Writes on each card what the player saw on it, so that a blow is weighed by that. */
export function buildTowerVisibleIntensitySelectionSnapshot(
  battle: DuelBattle,
  cards: SelectedHandEntry[],
): SelectedHandEntry[] {
  // Writes into the actions themselves and returns the same array, so the caller's cards are
  // changed too.
  for (const card of cards) card.action.towerIntensityDamage = getShownAttack(battle, card);
  return cards;
}

/** What was seen, unless the card prints more. */
export function getTowerActionDamage({ towerIntensityDamage, damage, effect, effects }: PlayedCard): number {
  // A seen 12, a printed 8 and an effect of 15 give 15.
  return largest(towerIntensityDamage, damage, effect?.damage, effects?.damage);
}

/** What the keywords of the seance are searched in. */
export function readTowerAction(action: DuelAction) {
  const { label, name, description, summary, tags = [], specialHandTags = [] } = action;
  // The first non-empty field wins, so an empty interactionCategory falls through to cardType and
  // then type. Lower case lets callers search for plain words like defense.
  return {
    category: (action.interactionCategory || action.cardType || action.type || '').trim().toLowerCase(),
    text: [label, name, description, summary, ...tags, ...specialHandTags].filter(Boolean).join(' '),
    damage: getTowerActionDamage(action),
    block: largest(action.block, action.effect?.block, action.effects?.block),
  };
}

function largest(...amounts: (number | undefined)[]): number {
  // Missing amounts count as 0, and the last 0 keeps the result from being negative, or -Infinity
  // for an empty list.
  return Math.max(...amounts.map((amount = 0) => amount), 0);
}
