// Chooses a turn's cards for the CPU of a solo duel. It knows only what the page tells of the fighters and the cards,
// and keeps nothing. The page checks every card of the answer by its own rules, and plans by itself where none comes.
import { roundTo, sum } from '../game/base/numbers.ts';
import { list, number, oneOf, record, text, truth } from '../game/base/shape.ts';
import {
  chooseDuelCpuStrategy,
  getDuelCpuTargetSelectionCount,
  hpShareOf,
  STRATEGY_WEIGHTS,
  type Standing,
} from '../game/duel/cpu/strategy.ts';
import type { CandidateSummary } from '../game/duel/reports/cpu-plan-request.ts';
import type { CpuDifficulty, CpuStrategy } from '../game/duel/types.ts';
import { CPU_DIFFICULTIES } from '../game/state/settings.ts';
import { Refusal, type Route } from './http.ts';

type Card = Pick<
  CandidateSummary,
  'id' | 'text' | 'ceCost' | 'available' | 'risk' | 'domain' | 'domainExpand' | 'functional' | 'summon'
> &
  Pick<CandidateSummary, 'damage' | 'block' | 'healing' | 'hitRate'>;
type ScoredCard = Card & { score: number };

interface Turn {
  difficulty: CpuDifficulty;
  maxSelections: number;
  actor: Standing;
  opponent: Standing;
  candidates: Card[];
}

/** Among how many of its best cards a level tries every combination, and how many it plays at most. */
const LEVELS: Readonly<Record<CpuDifficulty, { horizon: number; picks: number }>> = {
  easy: { horizon: 2, picks: 2 },
  normal: { horizon: 5, picks: 3 },
  hard: { horizon: 12, picks: 3 },
};

export const planCpuTurn: Route = async ({ readBody }) => {
  const turn = await readBody();
  if (!isTurn(turn)) throw new Refusal(400, 'invalid-field', '出牌请求的内容不完整。');
  const { actor, opponent, candidates, difficulty } = turn;
  const playable = candidates.filter(({ available, ceCost }) => available && ceCost <= actor.ce);
  const strategy = chooseDuelCpuStrategy(
    actor,
    opponent,
    playable.map((card) => ({ expectedDamage: card.damage * card.hitRate, isExpansion: card.domainExpand })),
  );
  const plan = choosePlan(playable, strategy, turn);
  if (plan.length === 0) throw new Refusal(422, 'no-playable-hand-actions', '没有可以打出的手札。');
  const actionIds = plan.map(({ id }) => id);
  const log = { difficulty, strategy, actionIds, playableCount: playable.length, score: scoreOf(plan) };
  return { body: { ok: true, actionIds, log } };
};

/** A domain is answered with a domain and nothing else. In any other plan what prepares comes before what strikes. */
function choosePlan(playable: readonly Card[], strategy: CpuStrategy, turn: Turn): ScoredCard[] {
  const { horizon, picks } = LEVELS[turn.difficulty];
  const scored = playable.map((card) => ({ ...card, score: scoreCard(card, strategy, turn) }));
  if (strategy === 'DOMAIN') return scored.filter((card) => card.domainExpand).slice(0, 1);

  const canBlock = playable.some(({ block }) => block > 0);
  const size = getDuelCpuTargetSelectionCount(
    strategy,
    turn.actor,
    Math.min(picks, turn.maxSelections),
    canBlock,
  );
  const [best = []] = listCombinations(
    scored.sort((one, other) => other.score - one.score).slice(0, horizon),
    size,
  )
    .filter((plan) => sum(plan.map(({ ceCost }) => ceCost)) <= turn.actor.ce)
    .filter((plan) => plan.length === 1 || !plan.some(standsAlone))
    .sort((one, other) => scoreOf(other) - scoreOf(one));
  return best.sort((one, other) => Math.sign(one.damage) - Math.sign(other.damage));
}

/** That a card allows no other beside it, only a tag in its text tells. */
function standsAlone(card: Card): boolean {
  return card.risk === 'critical' || card.text.includes('单独使用');
}

function scoreCard(card: Card, strategy: CpuStrategy, { actor, opponent }: Turn): number {
  const weights = STRATEGY_WEIGHTS[strategy];
  const opens = card.domainExpand && !actor.domainActive;
  const answers = card.domain && opponent.domainActive;
  return sum([
    card.damage * card.hitRate * weights.damage,
    card.block * weights.block,
    card.healing * 1.8 * (1 - hpShareOf(actor)),
    opens || answers ? 45 * (1 + weights.domain) : 0,
    card.functional ? 18 * weights.support : 0,
    card.summon ? 20 : 0,
    (card.ceCost / Math.max(1, actor.maxCe)) * -18 * weights.conserve,
  ]);
}

/** Every choice of one to `size` of the cards. */
function listCombinations(cards: readonly ScoredCard[], size: number): ScoredCard[][] {
  if (size < 1) return [];
  return cards.flatMap((card, place) =>
    [[], ...listCombinations(cards.slice(place + 1), size - 1)].map((rest) => [card, ...rest]),
  );
}

function scoreOf(plan: readonly ScoredCard[]): number {
  return roundTo(sum(plan.map(({ score }) => score)), 4);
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
      text,
      ceCost: number,
      available: truth,
      risk: text,
      domain: truth,
      domainExpand: truth,
      functional: truth,
      summon: truth,
      damage: number,
      block: number,
      healing: number,
      hitRate: number,
    }),
  ),
});
