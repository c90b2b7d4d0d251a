// The bosses deal tactic cards to the player. One such card goes by several ids, with and without the prefixes of
// its family; its identity is what is left when they are taken off.
import { toSafeText } from '../base/text.ts';
import type { DuelEffects } from '../duel/types.ts';

/** The fields in which a family names a card, beside its ids. */
const MARKS = {
  tower: ['towerTacticId', 'towerTacticEffect', 'towerResponseId'],
  pholbri: ['pholbriTacticId', 'pholbriResponseId'],
  abrevoth: ['abrevothTacticId', 'abrevothResponseId'],
  gorvash: ['ysquellGorvashTacticId', 'gorvashResponseId'],
  selvique: ['selviqueSceneTacticId', 'selviqueResponseId'],
  dravmire: ['dravmireTacticId'],
} as const;

export type TacticFamily = keyof typeof MARKS;
type Marks = Partial<Record<(typeof MARKS)[TacticFamily][number], string>>;

/** What tells one card from another. Every hand card and every pick fits. */
export interface MarkedCard extends Marks {
  id?: string;
  actionId?: string;
  cardId?: string;
  /** Some families write a word here; the effect of a battle card is a record, and names nothing. */
  effect?: unknown;
  effects?: DuelEffects & Marks;
  action?: MarkedCard;
}

const NAMED_BY_EFFECT: readonly TacticFamily[] = ['tower', 'abrevoth', 'gorvash', 'selvique'];

/** Each prefix goes at most once, and in this order: "card_tower_x" keeps its "tower_". */
const PREFIXES: Readonly<Record<TacticFamily, RegExp>> = {
  tower: /^(card_tower_tactic_)?(tower_tactic_)?(tower[-_:])?(card_)?/,
  pholbri: /^(card_pholbri_tactic_)?(pholbri_tactic_)?(pholbri[-_:])?(card_)?/,
  abrevoth: /^(card_abrevoth_tactic_)?(abrevoth_tactic_)?(abrevoth[-_:])?(card_)?/,
  gorvash: /^(card_gorvash_tactic_)?(gorvash_tactic_)?(gorvash[-_:])?(card_)?/,
  selvique: /^(card_selvique_scene_)?(selvique_scene_)?(selvique[-_:])?(card_)?/,
  dravmire: /^(card_dravmire_tactic_)?(dravmire_tactic_)?(card_)?/,
};

export function normalizeCardIdentity(family: TacticFamily, value: unknown): string {
  return toSafeText(value).trim().toLowerCase().replace(PREFIXES[family], '');
}

/** Every text by which the card goes: those of the wrapper, of its action, and of the action's effects. */
function collectCardIdentityTokens(family: TacticFamily, card: MarkedCard): string[] {
  const action = card.action ?? card;
  const marksOf = (holder: Marks = {}) => MARKS[family].map((field) => holder[field]);
  const namesOf = (holder: MarkedCard) => [
    holder.id,
    holder.actionId,
    holder.cardId,
    ...marksOf(holder),
    NAMED_BY_EFFECT.includes(family) && holder.effect,
  ];
  return [...namesOf(card), ...namesOf(action), ...marksOf(action.effects)]
    .map((name) => (typeof name === 'string' ? name.trim() : ''))
    .filter(Boolean);
}

function haveMatchingCardIdentity(family: TacticFamily, one: MarkedCard, other: MarkedCard): boolean {
  const identitiesOf = (card: MarkedCard): string[] =>
    collectCardIdentityTokens(family, card).map((token) => normalizeCardIdentity(family, token));
  const others = new Set(identitiesOf(other));
  return identitiesOf(one).some((identity) => identity !== '' && others.has(identity));
}

export function isDravmireTacticCard(card: MarkedCard): boolean {
  const tokens = collectCardIdentityTokens('dravmire', card);
  return tokens.some((token) => token.toLowerCase().startsWith('card_dravmire_tactic_'));
}

const normalizerOf = (family: TacticFamily) => (value: unknown) => normalizeCardIdentity(family, value);
export const normalizeTowerCardIdentity = normalizerOf('tower');
export const normalizePholbriCardIdentity = normalizerOf('pholbri');
export const normalizeAbrevothCardIdentity = normalizerOf('abrevoth');
export const normalizeYsquellGorvashCardIdentity = normalizerOf('gorvash');
export const normalizeSelviqueSceneCardIdentity = normalizerOf('selvique');
export const normalizeDravmireCardIdentity = normalizerOf('dravmire');

const matcherOf = (family: TacticFamily) => (one: MarkedCard, other: MarkedCard) =>
  haveMatchingCardIdentity(family, one, other);
export const haveMatchingTowerCardIdentity = matcherOf('tower');
export const haveMatchingPholbriCardIdentity = matcherOf('pholbri');
export const haveMatchingAbrevothCardIdentity = matcherOf('abrevoth');
export const haveMatchingYsquellGorvashCardIdentity = matcherOf('gorvash');
export const haveMatchingDravmireCardIdentity = matcherOf('dravmire');
