// From a player's words to whole rounds of a duel: a card does what its sentences say.
import { describe, expect, it } from 'vitest';
import { projectCharacterToRuntime } from '../../../../game/authoring/character/projection.ts';
import { compileAtomicEffectGraph } from '../../../../game/authoring/effects/graph.ts';
import { parseAtomicEffectDsl } from '../../../../game/authoring/effects/line-reader.ts';
import {
  compileUnderstoodEffects,
  normalizeChineseEffectText,
} from '../../../../game/authoring/effects/normalizer.ts';
import { stableIdentifier } from '../../../../game/authoring/effects/stable-id.ts';
import { compileEffectLines } from '../../../../game/authoring/hand-card/effect-text.ts';
import { previewEffectChain } from '../../../../game/authoring/hand-card/effect-words.ts';
import { normalizeAtomicEffect } from '../../../../game/duel/atomic-effects/protocol.ts';
import { listCounters } from '../../../../game/duel/counters/state.ts';
import { readDuelCharacterCard } from '../../../../game/duel/fighters/character-card.ts';
import { evaluateDuelCharacterCard } from '../../../../game/duel/fighters/evaluation/evaluate.ts';
import { snapshotDuelMemoState } from '../../../../game/duel/round/memo.ts';
import { finishRound, playCards } from '../../../../game/duel/round/round.ts';
import { orStandBy } from '../../../../game/duel/round/stand-by.ts';
import type { AtomicEffect } from '../../../../game/duel/types.ts';
import { seat } from '../../duel/gates/seat.ts';
import { plan, startDuel } from '../../duel/round/duel.ts';
import { loadShippedDuel } from '../../duel/shipped.ts';

// Loads the shipped duel data once for the module, before any test starts a battle.
loadShippedDuel();

/**
 * Keeps what the normalizer understood. A sentence it could not read gives an empty list instead
 * of an error, so its card would be played without that effect and the numbers below would give it
 * away.
 */
const said = (text: string) => compileUnderstoodEffects(normalizeChineseEffectText(text));

/** What else may come of a sentence. */
const RETELLINGS: [string, (text: string) => AtomicEffect[]][] = [
  ['a sentence', said],
  ['its copy', (text) => said(text).map((effect) => ({ ...effect, id: 'custom_effect_1' }))],
  [
    'its line in the preview',
    (text) => {
      // A preview that fails to compile becomes an empty list, so the card gains nothing and the
      // expected layers or losses do not come about.
      const lines = compileEffectLines(previewEffectChain(said(text), []));
      return lines.ok ? lines.value : [];
    },
  ],
  [
    'an older card',
    (text) =>
      said(text).map(({ params: { expiresAfterRounds: _, max: __, ...params }, ...effect }) =>
        normalizeAtomicEffect({ ...effect, params }),
      ),
  ],
];

/** The opponent stands by, and no blow misses. */
function duelWith(effectsByCard: Record<string, AtomicEffect[]>) {
  // The key serves as both id and name, which lets playRound and refusal address a card by it. All
  // cards share cost and power, so two of them differ in what they do through their effects alone.
  const cards = Object.entries(effectsByCard).map(([id, effects]) => ({
    id,
    name: id,
    cardType: 'attack',
    effects,
    cost: { ap: 1, ce: { value: 5 } },
    power: { attack: 40, defense: 0 },
  }));
  const own = projectCharacterToRuntime({
    schema: 'vesk.custom-character.v3',
    characterId: 'own',
    displayName: '岚',
    cards,
  });
  const battle = startDuel({ left: evaluateDuelCharacterCard(readDuelCharacterCard(own)) });
  // A constant roll also keeps chance out of the comparison of one round with another, on which
  // the ratios below rest.
  battle.rng = () => 0;
  const { offered, opponent } = seat(battle);
  return {
    refusal: (id: string) => offered(id).unavailableReason,
    told: () => battle.resourceState.resourceLog.map(({ title, delta }) => `${title} ${delta.hp}`),
    counters: () =>
      listCounters(battle, 'left', { namespace: 'custom', visibleOnly: true }).map(
        ({ label, value }) => `${label} ${value}`,
      ),
    /** Answers how the opponent stands after the cards, before the round's event. */
    playRound(ids: string | string[] = []) {
      // The snapshot and the hit points have to be taken before playCards changes the battle;
      // finishRound needs the state from before the cards.
      const before = snapshotDuelMemoState(battle);
      const { hp } = opponent;
      // One id, a list or nothing all become a list here. An empty plan goes through orStandBy, as
      // the opponent's does.
      const left = orStandBy(plan(battle, 'left', ...[ids].flat().map(offered)), 'left', battle);
      const hands = playCards(battle, { left, right: orStandBy([], 'right', battle) });
      // Read between playCards and finishRound, so that losses from the cards and from the closing
      // event stay apart. A status in its last round is still listed.
      const outcome = { lost: hp - opponent.hp, statuses: opponent.statusEffects.map(({ label }) => label) };
      const stood = opponent.hp;
      expect(finishRound(battle, before, hands)).toBe('played');
      return { ...outcome, lostAtTheEnd: stood - opponent.hp };
    },
  };
}

const GAIN = said('伤害后获得1层瑟珀球，上限3层。');

describe('瑟珀球', () => {
  it('shows by name, stops at 3 and falls by one', () => {
    const { playRound, counters } = duelWith({ gain: GAIN, lose: said('回合结束失去1层瑟珀球。') });
    // Counters are read after the round has closed, so a loss at turn end already shows in its own
    // round: four gains give 1, 2, 3, 3, then 2, an idle round leaves 2, and the last loss gives
    // 1.
    const seen = ['gain', 'gain', 'gain', 'gain', 'lose', undefined, 'lose'].flatMap((id) => {
      playRound(id);
      return counters();
    });
    expect(seen).toEqual([1, 2, 3, 3, 2, 2, 1].map((count) => `瑟珀球 ${count}`));
  });

  // The id is derived from the name just as for a sentence, so this written line spends the same
  // counter that GAIN fills.
  const line = parseAtomicEffectDsl(
    `伤害后｜己方｜消耗计数〔命名空间=custom；计数器=${stableIdentifier('counter', '瑟珀球')}；名称=瑟珀球；层数=2〕`,
  );
  it.each([
    ['a sentence', said('消耗2层瑟珀球。')],
    ['a line', compileAtomicEffectGraph(line.graph)],
  ])('must be there before a card consumes it, by %s', (_, spend) => {
    // One layer is refused and two are accepted, with an empty string as the reason. The third
    // gain makes 3, so spending 2 leaves 1 and shows that the price is taken once.
    const { playRound, counters, refusal } = duelWith({ gain: GAIN, spend });
    playRound('gain');
    expect(refusal('spend')).toBe('瑟珀球不足（需要 2，当前 1）');
    playRound('gain');
    expect(refusal('spend')).toBe('');
    playRound('gain');
    playRound('spend');
    expect(counters()).toEqual(['瑟珀球 1']);
  });
});

describe('a counter', () => {
  // Plays the gain card four times and never the other one, which matters just by being among the
  // fighter's cards. A counter that is missing gives NaN and fails the comparison.
  const counts = (gain: AtomicEffect[], other: AtomicEffect[]) => {
    const { playRound, counters } = duelWith({ gain, other });
    return Array.from({ length: 4 }, () => {
      playRound('gain');
      return Number(counters()[0]?.replace('剑意 ', ''));
    });
  };

  // Where no sentence names a cap, 4 + 4 + 4 is cut to 10. A card that consumes 12 or waits for 14
  // raises that limit to its own number, while a cap of 3 named on either card holds for both,
  // even for a gain of 12 at once.
  it.each([
    ['获得4层剑意。', '失去1层剑意。', [4, 8, 10, 10]],
    ['获得2层剑意。', '获得1层剑意，上限3层。', [2, 3, 3, 3]],
    ['获得4层剑意。', '消耗12层剑意。', [4, 8, 12, 12]],
    ['获得12层剑意。', '获得1层剑意，上限3层。', [3, 3, 3, 3]],
    ['获得4层剑意。', '剑意达到14层时，伤害翻倍。', [4, 8, 12, 14]],
  ])('grows as far as its cards need it: %s %s', (gain, other, layers) => {
    expect(counts(said(gain), said(other))).toEqual(layers);
  });

  // The copy has another id and the older card has lost its max, so the limit may depend on
  // neither.
  it.each(RETELLINGS)('stops there too when it comes from %s', (_, retold) => {
    expect(counts(retold('获得4层剑意。'), said('失去1层剑意。'))).toEqual([4, 8, 10, 10]);
    expect(counts(retold('获得4层剑意。'), said('消耗12层剑意。'))).toEqual([4, 8, 12, 12]);
  });

  it('stops nowhere when its author chose the tool himself and named no cap', () => {
    const params = { namespace: 'custom', counterId: stableIdentifier('counter', '剑意'), label: '剑意' };
    // The partner card is the one that goes with a stop at 10 above; built directly without max,
    // the same gain runs on to 16.
    const gain = normalizeAtomicEffect({ tool: 'adjust_counter', params: { ...params, amount: 4 } });
    expect(counts([gain], said('失去1层剑意。'))).toEqual([4, 8, 12, 16]);
  });
});

it('keeps what two cards have coming, although their words were read before either had a name', () => {
  // Each sentence is compiled alone under the default source id, so ids made from it can coincide.
  // The second round is played without cards, and its loss comes from what is still pending.
  const lostAfter = (...cards: string[]) => {
    const burn = said('敌方每回合失去5点体力，持续2回合。');
    const { playRound } = duelWith({ burn, heal: said('每回合恢复7点咒力，持续2回合。') });
    playRound(cards);
    return playRound().lost;
  };
  // Healing 咒力 leaves hit points alone, so both cards together must cost as much as the burn by
  // itself; were one pending effect to replace the other, the 5 points would be gone.
  expect(lostAfter('burn', 'heal')).toBeCloseTo(lostAfter('burn'));
  expect(lostAfter('burn')).toBeCloseTo(lostAfter('heal') + 5);
});

describe('灼烧', () => {
  it('lasts two rounds, in which blows hurt a fifth more', () => {
    const { playRound } = duelWith({
      burn: said('命中后，使敌方获得灼烧，持续2回合，受到伤害提高20%。'),
      blow: [],
    });
    // map also hands over the index, which playRound ignores because it takes one parameter.
    const rounds = ['burn', 'blow', 'blow'].map(playRound);
    expect(rounds.map(({ statuses }) => statuses)).toEqual([['灼烧'], ['灼烧'], []]);
    const [first = 0, burning = 0, healed = 0] = rounds.map(({ lost }) => lost);
    // The status comes after the hit, so the blow that brings it is as strong as one without it.
    expect(first).toBeCloseTo(healed);
    expect(burning / healed).toBeCloseTo(1.2, 1);
  });
});

// Each blow is struck before and after its condition is met. For 消耗全部剑意, two layers add 2 × 20 =
// 40 to an attack of 40, hence 2; for 破甲, five layers of 10% make 1.5, and the 0.01% is too small
// to show.
it.each([
  ['敌方有灼烧时，伤害提高50%。', '使敌方获得灼烧，持续2回合。', 1.5],
  ['敌方有流血时，伤害提高50%。', '使敌方流血，每回合失去1点体力，持续3回合。', 1.5],
  ['剑意达到3层时，伤害翻倍。', '获得3层剑意。', 2],
  ['消耗全部剑意，每层增加20点伤害。', '获得2层剑意。', 2],
  ['第2回合起，伤害提高50%。', '恢复10点体力。', 1.5],
  ['伤害提高0.01%。', '敌方获得5层破甲，每层受到伤害提高10%。', 1.5],
])('waits for its condition: %s', (sentence, condition, factor) => {
  const { playRound } = duelWith({ blow: said(sentence), condition: said(condition) });
  // The last round is played without cards, and its loss is the stake that falls due anyway.
  // Taking it from both blows leaves the part the card itself did.
  const [before = 0, , after = 0, stake = 0] = ['blow', 'condition', 'blow', undefined].map(
    (id) => playRound(id).lost,
  );
  // Zero digits accept a difference below 0.5, so an unchanged blow, factor 1, still fails against
  // 1.5.
  expect((after - stake) / (before - stake)).toBeCloseTo(factor, 0);
});

it('hurts in each of its rounds, and in no other', () => {
  const { playRound } = duelWith({ bleed: said('使敌方流血，每回合失去5点体力，持续3回合。'), blow: [] });
  const [first = 0, ...others] = ['bleed', 'blow', 'blow', 'blow'].map((id) =>
    Math.round(playRound(id).lost),
  );
  // The round of the bleed card already includes its 5 points, so rounds two and three equal it
  // and the fourth is 5 lower.
  expect(others).toEqual([first, first, first - 5]);
});

it('begins after two rounds, and then hurts in each of three', () => {
  const { playRound, told } = duelWith({ bomb: said('2回合后，敌方每回合失去5点体力，持续3回合。') });
  const lost = ['bomb', ...Array(5)].map((id) => Math.round(playRound(id).lost));
  // In the second round the bomb is still waiting, so its loss is the baseline. The damage then
  // falls in rounds three, four and five.
  const rest = lost[1] ?? 0;
  expect(lost.slice(1).map((each) => each - rest)).toEqual([0, 5, 5, 5, 0]);
  expect(told()).toContain('体力 -5');
});

it('comes late, and holds through the event that closes its last round', () => {
  const { playRound } = duelWith({ late: said('下回合敌方受到伤害提高50%。') });
  // Measures the closing event alone. Had the status ended before that event, both rounds would
  // lose the same and the ratio would be 1.
  const [, next = 0, after = 0] = ['late', [], []].map((ids) => playRound(ids).lostAtTheEnd);
  expect(next / after).toBeCloseTo(1.5, 1);
});

it.each(RETELLINGS)('comes late, and then stays its whole time, from %s', (_, retold) => {
  const { playRound } = duelWith({ late: retold('2回合后敌方受到伤害提高50%，持续2回合。'), blow: [] });
  const [plain = 0, ...lost] = ['late', 'blow', 'blow', 'blow', 'blow'].map((id) => playRound(id).lost);
  // Rounds to the nearest half, so 1.47 counts as 1.5. Played in round one, the effect covers
  // rounds three and four.
  expect(lost.map((each) => Math.round((each / plain) * 2) / 2)).toEqual([1, 1.5, 1.5, 1]);
});

it('strengthens the next round alone', () => {
  const { playRound } = duelWith({ blow: said('下回合伤害提高50%。'), plain: [] });
  const [first = 0, next = 0, after = 0] = ['blow', 'plain', 'plain'].map((id) => playRound(id).lost);
  // The card's own blow stays plain, as the last line shows by comparing it with the round after
  // the bonus.
  expect(next).toBeGreaterThan(first);
  expect(after).toBeCloseTo(first);
});
