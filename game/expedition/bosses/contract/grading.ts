// How well the player's cards answer an intent. An ordinary card answers by its kind, which is read from its type,
// its numbers and its words.
import { includesAny } from '../../../base/text.ts';
import { getActionId, getDuelActionEntry } from '../../../duel/hand-card.ts';
import type { DuelAction, HandCard, SelectedHandEntry } from '../../../duel/types.ts';
import { getTacticId, isTacticCard, type TacticDeck } from './tactics.ts';
import type { BossIntent, OrdinaryMatch, SelectionGrade } from './types.ts';

/**
 * Turns the cards chosen against an intent into one tier: best, safe or miss. Tactic cards answer
 * by their id. Other cards are sorted into categories by type, words and numbers, and a match with
 * a category that the intent accepts stands in for the expected tactic. Both routes end in one
 * list of given answers, from which the tier is read. Nothing is stored, and neither the intent
 * nor the cards are changed.
 */
type Card = HandCard | SelectedHandEntry;

/** One fitting card among several is enough, and a wrong one spoils nothing. */
export function gradeSelections(
  deck: TacticDeck,
  intent: BossIntent | undefined,
  cards: readonly Card[],
): SelectionGrade {
  const expected = intent?.counterId ?? '';
  const safeCounterIds = intent?.safeCounterIds ?? [];
  const tactics = cards.filter((card) => isTacticCard(deck, card)).map((card) => getTacticId(deck, card));
  const ordinary = cards.filter((card) => !isTacticCard(deck, card));
  // Without an intent or an expected counter, ordinary cards are not matched at all. The empty
  // array drops cards that fit nothing.
  const ordinaryMatches =
    intent && expected ? ordinary.flatMap((card) => matchOrdinaryCard(intent, card) ?? []) : [];
  // The expected id is added once, however many ordinary cards match. Such a match therefore gives
  // best, never merely safe.
  const given = ordinaryMatches.length > 0 ? [...tactics, expected] : tactics;
  const holds = given.some((id) => safeCounterIds.includes(id));
  // Best is tested before safe. With a expected and b safe, the answers c and b give safe; adding
  // a gives best.
  const responseTier = given.includes(expected) ? 'best' : holds ? 'safe' : 'miss';
  return {
    expected,
    safeCounterIds: [...safeCounterIds],
    responses: Object.fromEntries(given.map((id) => [id, true])),
    labels: cards.map(labelOfCard),
    ordinaryMatches,
    answered: responseTier !== 'miss',
    responseTier,
  };
}

export function getPholbriActionCategories(card: Card): string[] {
  const action = getDuelActionEntry(card);
  const type = (action.interactionCategory || action.cardType || action.type || '').toLowerCase();
  const text = textOf(action);
  // A card can belong to several categories: type "attack" with a block of 3 gives attack and
  // defense, in the order of the table.
  return CATEGORIES.filter(
    ({ types, words, shows }) => includesAny(type, types) || includesAny(text, words) || shows?.(action),
  ).map(({ name }) => name);
}

export function labelOfCard(card: Card): string {
  const { label, name } = getDuelActionEntry(card);
  return label || name || getActionId(card) || '未命名手牌';
}

function matchOrdinaryCard(
  { ordinaryCounterCategories: accepted }: BossIntent,
  card: Card,
): OrdinaryMatch | undefined {
  // Only the accepted categories are kept. If the intent takes defense, a card of attack and
  // defense is recorded with defense alone.
  const categories = getPholbriActionCategories(card).filter((category) => accepted.includes(category));
  return categories.length > 0
    ? { actionId: getActionId(card), label: labelOfCard(card), categories }
    : undefined;
}

function textOf(action: DuelAction): string {
  const { label, name, description, summary, effectSummary, interactionCategory, cardType, type } = action;
  const tags = [...(action.tags ?? []), ...(action.specialHandTags ?? [])];
  // All three type fields go in, although the type check reads just the first filled one. `join`
  // turns undefined fields into empty text.
  return [
    label,
    name,
    description,
    summary,
    effectSummary,
    interactionCategory,
    cardType,
    type,
    ...tags,
  ].join(' ');
}

const CATEGORIES: readonly {
  name: string;
  types: string[];
  words: string[];
  shows?(action: DuelAction): boolean;
}[] = [
  {
    name: 'attack',
    types: ['attack', 'technique', 'melee', 'offense'],
    words: [],
    // `||` passes over a zero, so a damage of 0 beside an `effect.damage` of 4 still counts as an
    // attack.
    shows: ({ damage, effect, effects }) => (damage || effect?.damage || effects?.damage || 0) > 0,
  },
  {
    name: 'defense',
    types: ['defen', 'guard', 'block'],
    words: '防御 防禦 格挡 格擋 护盾 護盾 减伤 減傷 保护 保護'.split(' '),
    shows: ({ block, effect, effects }) => (block || effect?.block || effects?.block || 0) > 0,
  },
  {
    name: 'control',
    types: ['control', 'counter', 'disrupt'],
    words: '控制 压制 壓制 打断 打斷 束缚 束縛 击退 擊退 牵制 牽制 封锁 封鎖'.split(' '),
  },
  {
    name: 'support',
    types: ['support', 'buff', 'utility'],
    words: '支援 增益 稳定 穩定 协同 協同 掩护 掩護'.split(' '),
  },
  { name: 'healing', types: ['heal', 'recovery'], words: '治疗 治療 回复 回復 反转术式 反轉術式'.split(' ') },
  {
    name: 'movement',
    types: ['move', 'mobility', 'dash'],
    words: '移动 移動 位移 换位 換位 闪身 閃身'.split(' '),
  },
  {
    name: 'summon',
    types: [],
    words: 'summon 召唤 召喚 式神'.split(' '),
    shows: ({ summonSpec }) => Boolean(summonSpec),
  },
];
