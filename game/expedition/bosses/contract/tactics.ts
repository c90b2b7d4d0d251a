// The cards that a boss lends the player for one turn. They do nothing in the duel: the boss grades them.
import { isMarked } from '../../../duel/hand/state/card-kinds.ts';
import { getActionId, getDuelActionEntry } from '../../../duel/hand-card.ts';
import type {
  BossTacticMarks,
  DuelBattle,
  HandCard,
  HeldCard,
  SelectedHandEntry,
} from '../../../duel/types.ts';
import { normalizeCardIdentity, type TacticFamily } from '../../tactic-cards.ts';
import type { AvailableTactic, TacticDefinition } from './types.ts';

/** How one family marks its cards. They are known by `idPrefix`, `handSource` and the first of `marks`. */
export interface TacticDeck {
  family: TacticFamily;
  idPrefix: string;
  /** Of the cards that the document calls otherwise. */
  otherIds?: readonly string[];
  handSource: string;
  /** The fields that carry the tactic id. */
  marks: readonly [keyof BossTacticMarks, ...(keyof BossTacticMarks)[]];
  /** Between "维林事变" and the category. */
  tags: readonly string[];
  /** Before the card's id in its idempotency key; without it the card has none. */
  keyWord?: string;
  /** For a definition that names none. */
  category: string;
  summary: string;
}

/** Deals the definitions' cards, and answers what is on offer. */
export function dealTactics(
  battle: DuelBattle,
  deck: TacticDeck,
  definitions: readonly TacticDefinition[],
  turn: number,
): AvailableTactic[] {
  dealTacticCards(
    battle,
    deck,
    definitions.map((definition) => buildTacticCard(deck, definition, turn)),
  );
  return definitions.map((definition) => ({
    id: tacticIdOf(deck, definition),
    label: definition.label,
    sourceId: definition.id,
    category: definition.category || deck.category,
  }));
}

/** In place of the family's earlier cards: at the front of the held hand, and at the end of the visible one. */
export function dealTacticCards(battle: DuelBattle, deck: TacticDeck, cards: readonly HandCard[]): void {
  const hand = battle.handState.left;
  const isOrdinary = (card: HandCard) => !isTacticCard(deck, card);
  hand.cards = [...cards, ...hand.cards.filter(isOrdinary)];
  hand.lastInjected = cards.map(({ id, label = id }) => ({ actionId: id, label, reason: deck.handSource }));
  battle.actionChoices = [...battle.actionChoices.filter(isOrdinary), ...cards];
  battle.handCandidates = battle.actionChoices;
}

/** `extras` are a family's own fields. */
export function buildTacticCard(
  deck: TacticDeck,
  definition: TacticDefinition,
  turn: number,
  extras: Partial<HeldCard> = {},
): HandCard {
  const { id, label } = definition;
  const category = definition.category || deck.category;
  const summary = definition.summary || deck.summary;
  const marks: BossTacticMarks = Object.fromEntries(
    deck.marks.map((mark) => [mark, tacticIdOf(deck, definition)]),
  );
  const action: HeldCard = {
    ...HARMLESS,
    ...marks,
    id,
    actionId: id,
    cardId: id,
    label,
    name: label,
    ...(category && { interactionCategory: category }),
    tags: ['维林事变', ...deck.tags, category].filter(Boolean),
    ...(deck.keyWord && { idempotencyKey: definition.idempotencyKey || `${deck.keyWord}:${id}` }),
    cost: { ce: 0 },
    effect: { damage: 0, block: 0 },
    effects: marks,
    description: summary,
    summary,
    flavorSummary: summary,
    effectSummary: summary,
    handSource: deck.handSource,
    drawnRound: turn,
    ...extras,
  };
  return { ...action, action };
}

export function isTacticCard(deck: TacticDeck, card: HandCard | SelectedHandEntry): boolean {
  const action = getDuelActionEntry(card);
  const isMarked = Boolean(action[deck.marks[0]]) || getActionId(card).startsWith(deck.idPrefix);
  return isMarked && (action.cardType || action.type) === 'activity_tactic';
}

/** It bears all the marks of its family, and lies in the player's hand as it does. */
export function isLentTactic(battle: DuelBattle, deck: TacticDeck, card: HandCard): boolean {
  const id = getActionId(card);
  const isDealt = (other: HandCard): boolean =>
    getActionId(other) === id &&
    (other.handSource || other.action?.handSource) === deck.handSource &&
    isMarked(other, 'fixedHandInjection') &&
    isMarked(other, deck.marks[0]);
  return (
    isTacticCard(deck, card) &&
    (id.startsWith(deck.idPrefix) || Boolean(deck.otherIds?.includes(id))) &&
    isDealt(card) &&
    battle.handState.left.cards.some(isDealt)
  );
}

export function getTacticId(deck: TacticDeck, card: HandCard | SelectedHandEntry): string {
  return normalizeCardIdentity(deck.family, getDuelActionEntry(card)[deck.marks[0]] || getActionId(card));
}

/** The family's cards that the player can see. */
export function listTacticCards(battle: DuelBattle, deck: TacticDeck): HandCard[] {
  const cards = [...battle.actionChoices, ...battle.handState.left.cards].filter((card) =>
    isTacticCard(deck, card),
  );
  return cards.filter((card, place) => cards.findIndex(({ id }) => id === card.id) === place);
}

function tacticIdOf({ idPrefix }: TacticDeck, { effect }: TacticDefinition): string {
  return effect.startsWith(idPrefix) ? effect.slice(idPrefix.length) : effect;
}

const HARMLESS = {
  cardType: 'activity_tactic',
  type: 'activity_tactic',
  ceCost: 0,
  apCost: 1,
  costType: 'flat',
  damage: 0,
  block: 0,
  damageType: 'none',
  scalingProfile: 'support',
  risk: 'low',
  riskLabel: '低风险',
  doesNotCountTowardHandLimit: true,
  fixedHandInjection: true,
  retainedPermanent: false,
  status: 'CANDIDATE',
} as const satisfies Partial<HeldCard>;

declare module '../../../duel/types/effects.ts' {
  interface DuelEffects extends BossTacticMarks {}
}
