// Chooses a turn's cards for the CPU of a solo duel. It knows only what the page tells of the fighters and the cards,
// and keeps nothing. The page checks every card of the answer by its own rules, and plans by itself where none comes.
import { roundTo, sum } from '../game/base/numbers.ts';
import { list, number, oneOf, record, text, truth } from '../game/base/shape.ts';
import { hpShareOf, type Standing } from '../game/duel/cpu/strategy.ts';
import type { CandidateSummary } from '../game/duel/reports/cpu-plan-request.ts';
import type { CpuDifficulty } from '../game/duel/types.ts';
import { CPU_DIFFICULTIES } from '../game/state/settings.ts';
import experience from './card-experience.json' with { type: 'json' };
import { Refusal, type Route } from './http.ts';

type Card = Pick<
  CandidateSummary,
  'id' | 'type' | 'text' | 'ceCost' | 'available' | 'risk' | 'summon' | 'damage' | 'block' | 'healing'
>;
/** In HP, as all worths are. */
type JudgedCard = Card & { worth: number };

export interface Turn {
  difficulty: CpuDifficulty;
  maxSelections: number;
  actor: Standing;
  opponent: Standing;
  candidates: Card[];
}

/** What a level goes by. A card that nobody has experience with is judged by what its text promises. */
const JUDGEMENTS: Readonly<Record<CpuDifficulty, (card: Card, turn: Turn) => number>> = {
  easy: weighNumbers,
  normal: (card, turn) => weighNumbers(card, turn) + weighPromises(card, turn),
  hard: (card, turn) => recallWorth(card, turn) ?? KEPT_PROMISES * JUDGEMENTS.normal(card, turn),
};

/** So much of what a card promises comes true. */
const KEPT_PROMISES = 0.5;

/** All choices are weighed, and their number grows with the power of the picks. No page offers as many cards. */
const [MOST_CARDS, MOST_PICKS, LONGEST_TEXT] = [20, 3, 600];

export const planCpuTurn: Route = async ({ readBody }) => {
  const turn = await readBody();
  if (!isTurn(turn)) throw new Refusal(400, 'invalid-field', '出牌请求的内容不完整。');
  const { candidates, maxSelections } = turn;
  const texts = candidates.flatMap(({ id, type, text }) => [id, type, text]);
  if (
    candidates.length > MOST_CARDS ||
    maxSelections > MOST_PICKS ||
    texts.some(({ length }) => length > LONGEST_TEXT)
  )
    throw new Refusal(
      413,
      'hand-too-large',
      `出牌请求过大：最多 ${MOST_CARDS} 张手札，每回合最多打出 ${MOST_PICKS} 张，说明最长 ${LONGEST_TEXT} 字。`,
    );
  const { difficulty } = turn;
  const actionIds = planTurn(turn).map(({ id }) => id);
  if (actionIds.length === 0) throw new Refusal(422, 'no-playable-hand-actions', '没有可以打出的手札。');
  return { body: { ok: true, actionIds, log: { difficulty, actionIds } } };
};

/** In HP. Numbers do not tell what a card opens or ends. The page offers a release only when a meltdown is near. */
const TURNING_POINTS = new Map([
  ['domain_expand', 30],
  ['domain_release', 40],
  ['request_verdict', 100],
  ['claim_jackpot', 100],
  ['execution_sword', 400],
]);

/**
 * What prepares comes before what strikes, and what ends something last. Behind a full hand stand the next best: a card
 * that the page's rules refuse beside the others gives its place to them.
 */
export function planTurn(turn: Turn): JudgedCard[] {
  const { actor, maxSelections } = turn;
  const playable = turn.candidates
    .filter(({ available, ceCost }) => available && ceCost <= actor.ce)
    .map((card) => ({
      ...card,
      worth: TURNING_POINTS.get(card.id) ?? JUDGEMENTS[turn.difficulty](card, turn),
    }))
    .sort((one, other) => other.worth - one.worth);
  // Opening a domain never takes a pick.
  const openings = playable.filter((card) => card.id === 'domain_expand');
  const others = playable.filter((card) => !openings.includes(card));
  const plans = listCombinations(others, maxSelections);
  const withDomain = openings.flatMap((card) => [[card], ...plans.map((plan) => [card, ...plan])]);
  const [best = []] = [...withDomain, ...plans]
    .filter((plan) => sum(plan.map(({ ceCost }) => ceCost)) <= actor.ce)
    .filter((plan) => plan.length === 1 || !plan.some(standsAlone))
    .sort((one, other) => worthOf(other) - worthOf(one));
  const isFull = best.filter((card) => others.includes(card)).length === maxSelections;
  const reserve = others.filter((card) => isFull && !best.includes(card) && !standsAlone(card));
  return [...best.sort((one, other) => placeOf(one) - placeOf(other)), ...reserve.slice(0, RESERVE)];
}

const RESERVE = 2;

function placeOf({ id, damage }: Card): number {
  if (id === 'domain_expand') return 0;
  return TURNING_POINTS.has(id) ? 3 : 1 + Math.sign(damage);
}

/** That a card allows no other beside it, only its text tells. */
function standsAlone({ risk, text }: Card): boolean {
  return risk === 'critical' || /单独使用|自缚/.test(text);
}

/** A duel takes about five turns, so this much of a fighter's body is lost in each. */
const LOST_EACH_TURN = 0.2;
const BLOCK_OF_FULL_COVER = 140;

/** A fighter's own techniques grow with his ranks. Everybody's cards stand as they are printed. */
function weighNumbers({ type, text, damage, block, healing }: Card, { actor }: Turn): number {
  const blow = damage * (OWN_TYPES.test(type) ? 1.7 : 1) * (/近身|体术/.test(text) ? 0.7 : 0.9);
  const guard = (block / BLOCK_OF_FULL_COVER) * actor.maxHp * LOST_EACH_TURN;
  // Any card is better than none.
  return 1 + blow + guard + healing * 2 * (1 - hpShareOf(actor));
}

function weighPromises({ text, summon }: Card, { actor, opponent }: Turn): number {
  const scales = { danger: actor.maxHp * LOST_EACH_TURN, output: opponent.maxHp * LOST_EACH_TURN };
  const promised = PROMISES.map(
    ([words, worthOfOne]) => Number(words.exec(text)?.[1] ?? 0) * worthOfOne(scales),
  );
  return sum(promised) + (summon ? 50 : 0);
}

/**
 * What the card has brought in thousands of duels (`npm run experience`): between two fresh fighters, and what comes to
 * it as the other is worn down, and as he himself is.
 */
function recallWorth({ id }: Card, { actor, opponent }: Turn): number | undefined {
  const [fresh, otherWornDown = 0, ownWornDown = 0] = EXPERIENCE.get(id) ?? [];
  if (fresh === undefined) return undefined;
  return fresh + otherWornDown * (1 - hpShareOf(opponent)) + ownWornDown * (1 - hpShareOf(actor));
}

const EXPERIENCE = new Map<string, readonly number[]>(Object.entries(experience));

const OWN_TYPES = /attack|defense|support|summon/;

/** All cards promise the same thing in the same words. Each with what one point, or one percent, of it is worth. */
const PROMISES: readonly (readonly [
  words: RegExp,
  worth: (scales: { danger: number; output: number }) => number,
])[] = [
  [/再失去 (\d+) 点体势/, () => 1.2],
  [/对方(?:本人)?[^，；。]*?伤害降低 (\d+)%/, ({ danger }) => danger / 75],
  [/对方受伤增加 (\d+)%/, ({ output }) => output / 75],
  [/受伤(?:再)?减少 (\d+)%/, ({ danger }) => danger / 100],
  [/闪避提高 (\d+)%/, ({ danger }) => danger / 100],
  [/攻击伤害提高 (\d+)%/, () => 0.4],
  // Of a stock that a later card spends.
  [/ \+([1-9])(?!\d)/, () => 12],
];

/** Every choice of one to `size` of the cards. */
function listCombinations(cards: readonly JudgedCard[], size: number): JudgedCard[][] {
  if (size < 1) return [];
  return cards.flatMap((card, place) =>
    [[], ...listCombinations(cards.slice(place + 1), size - 1)].map((rest) => [card, ...rest]),
  );
}

function worthOf(plan: readonly JudgedCard[]): number {
  return roundTo(sum(plan.map(({ worth }) => worth)), 4);
}

const standing = record<Standing>({
  hp: number,
  maxHp: number,
  ce: number,
  maxCe: number,
  domainActive: truth,
  domainAccess: truth,
});

const isTurn = record<Turn>({
  difficulty: oneOf(...CPU_DIFFICULTIES),
  maxSelections: number,
  actor: standing,
  opponent: standing,
  candidates: list(
    record<Card>({
      id: text,
      type: text,
      text,
      ceCost: number,
      available: truth,
      risk: text,
      summon: truth,
      damage: number,
      block: number,
      healing: number,
    }),
  ),
});
