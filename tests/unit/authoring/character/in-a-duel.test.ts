// From what an author wrote, through check and projection, into a duel on the shipped documents.
import { describe, expect, it } from 'vitest';
import { projectCharacterToRuntime } from '../../../../game/authoring/character/projection.ts';
import { EFFECT_TOOL_DEFINITIONS, type EffectToolId } from '../../../../game/authoring/character/tools.ts';
import { deepFreeze, type JsonRecord } from '../../../../game/base/json.ts';
import { prepareDirectBattleCardRuntimeAction } from '../../../../game/duel/actions/preparation.ts';
import { listCardsOnOffer } from '../../../../game/duel/battle/availability.ts';
import { discardDuelCard, selectDuelCard } from '../../../../game/duel/battle/moves.ts';
import { createDuelBattle } from '../../../../game/duel/battle/start.ts';
import { readDuelCharacterCard } from '../../../../game/duel/fighters/character-card.ts';
import { evaluateDuelCharacterCard } from '../../../../game/duel/fighters/evaluation/evaluate.ts';
import { runDuelRound } from '../../../../game/duel/round/solo-round.ts';
import type { DuelBattle } from '../../../../game/duel/types.ts';
import { checkEnd } from '../../../../scripts/duels/checks.ts';
import { seat } from '../../duel/gates/seat.ts';
import { HIT, play } from '../../duel/settlement/bout.ts';
import { fighter, fighterIds, loadShippedDuel, shippedBattle } from '../../duel/shipped.ts';
import { build, handCard } from '../pool-card/workbench.ts';
import { attack, effectOf } from './written.ts';

// Runs while the module is evaluated, ahead of the next line, which already looks a fighter up.
// Every test below shares this one loaded duel.
loadShippedDuel();
/**
 * The fourth listed fighter stands in as the opponent wherever the author's character does not
 * face itself.
 */
const rival = fighter(fighterIds()[3] ?? '');

/**
 * Takes written cards the whole way to a character the duel can seat: projection, reading,
 * evaluation. The projection must report no errors, so a helper call with an invalid card fails
 * here and not later in the duel. Freezing the projected record makes a write by the reader or the
 * evaluator throw.
 */
function author(...cards: JsonRecord[]) {
  const projected = projectCharacterToRuntime({ id: 'own', name: '岚', cards });
  expect(projected.canonicalValidation.errors).toEqual([]);
  return evaluateDuelCharacterCard(readDuelCharacterCard(deepFreeze(projected)));
}

/** Plays rounds, and the card as soon as it is dealt. */
function playWhenDealt(battle: DuelBattle, actionId: string): void {
  // Thirty rounds bound the wait for a deal; after that the throw below names the card that never
  // came up.
  for (let presses = 0; presses < 30; presses++) {
    const { p1 } = battle.resourceState;
    // Refilled before each pick, so that wounds or energy spent in earlier rounds cannot be the
    // reason the card is refused.
    Object.assign(p1, { hp: p1.maxHp, ce: p1.maxCe, stability: 1 });
    // The offer is listed once, but the pending count is read again for each card, so discarding
    // stops as soon as the count reaches zero. Cards whose id starts with own_ are kept, or the
    // card waited for might be thrown away.
    for (const { id } of listCardsOnOffer(battle, 'left'))
      if (battle.handState.left.pendingDiscardCount && !id.startsWith('own_')) discardDuelCard(battle, id);
    // The pick comes before the round that plays it. The round runs even when the pick failed,
    // which moves the battle on to another deal, and the helper returns only after the round with
    // the card in it has been settled.
    const isPicked = selectDuelCard(battle, { actionId }).outcome === 'done';
    expect(runDuelRound(battle)).not.toBe('refused');
    if (isPicked) return;
  }
  throw new Error(`${actionId} could never be picked`);
}

/** What must have been played before a card with the tool can be. */
const PRELUDES: Partial<Record<EffectToolId, JsonRecord>> = {
  consume_counter: effectOf('adjust_counter'),
  require_status: effectOf('add_status', { statusId: 'custom_ready', rounds: 99 }),
};

describe('each tool, with its defaults', () => {
  it.each(EFFECT_TOOL_DEFINITIONS.map(({ id }) => id))('%s passes the check and is played', (tool) => {
    const prelude = PRELUDES[tool];
    // The prelude is written as a second card rather than a second effect, so it can be played
    // first and the trial card afterwards.
    const own = author(
      attack('own_trial', { name: '试招', effects: [effectOf(tool)] }),
      ...(prelude ? [attack('own_prelude', { effects: [prelude] })] : []),
    );

    const { battle: bare, offered } = seat(shippedBattle(own, rival, { rng: HIT }));
    if (prelude) {
      // A tool with a prelude must really be barred at the start. Without this line the prelude
      // could be needless and the test would still pass.
      expect(offered('own_trial').available).toBe(false);
      play(bare, offered('own_prelude'));
    }
    // toMatchObject compares arrays by length as well, so exactly one applied entry and no skipped
    // one is accepted.
    expect(play(bare, offered('own_trial')).customAtomic).toMatchObject({ applied: [{ tool }], skipped: [] });

    // The second half repeats the trial in an ordinary battle, where cards have to be dealt. The
    // tool id as seed and a clock fixed at 0 make a failure for one tool repeatable.
    const battle = createDuelBattle({
      left: own,
      right: own,
      cpuDifficulty: 'normal',
      cpuComputeMode: 'local',
      seed: tool,
      now: () => 0,
    });
    if (prelude) playWhenDealt(battle, 'own_prelude');
    playWhenDealt(battle, 'own_trial');
    // Both sides hold the same cards, so the side is part of the search; otherwise the opponent
    // playing its own 试招 would satisfy the check.
    expect(
      battle.resourceLog.some(
        ({ side, title, detail }) => side === 'left' && `${title}${detail}`.includes('试招'),
      ),
    ).toBe(true);
    // Plays on to see that the effect leaves a battle that can still be finished. The cap of 400
    // keeps an endless one from hanging the run before checkEnd looks at it.
    for (let presses = 0; !battle.resolved && presses < 400; presses++) runDuelRound(battle);
    checkEnd(battle, 1);
  });
});

describe('what the author paid for', () => {
  // Plays one altered attack and returns the health it took, the card as prepared, and the battle
  // afterwards. Health and card are both read before `play`, because `play` changes the opponent
  // in place.
  function strike(changes: JsonRecord) {
    const { battle, opponent, offered } = seat(
      shippedBattle(author(attack('own', changes)), rival, { rng: HIT }),
    );
    const { hp } = opponent;
    const card = prepareDirectBattleCardRuntimeAction(offered('own'));
    play(battle, offered('own'));
    return { dealt: hp - opponent.hp, card, battle };
  }
  const piercing = (scope: string, penetrationRatio: number) =>
    strike({ damage: { scope, type: 'penetrate', penetrationRatio } }).dealt;

  it('pierces as deeply as it is written', () => {
    // Only the ratio differs between the two strikes, so the extra damage comes from the deeper
    // piercing.
    expect(piercing('solo', 0.8)).toBeGreaterThan(piercing('solo', 0.3));
    expect(piercing('aoe', 0.8)).toBe(piercing('solo', 0.8));
  });

  // Both summaries mention special abilities in plain prose. The text must reach the prepared card
  // unchanged, while the card stays available and no arsenal loan is opened.
  it.each(['快得像投射咒法。', '从伊斯蜜武库里学来的一招。'])(
    'shows "%s", and no rule reads it',
    (summary) => {
      const { card, battle } = strike({ summary });
      expect(card).toMatchObject({ flavorSummary: summary, available: true });
      expect(battle.ysmeerArsenalPending?.left ?? []).toEqual([]);
    },
  );

  it('reads no technique into the summary of a card from the form either', () => {
    const summary = '快得像投射咒法。';
    // This card goes through `build` and `handCard` instead of `author`, so the rule is held on
    // the second way into a duel too.
    const own = build({ customHandCards: [handCard(attack('own', { summary }))] });
    const { offered } = seat(shippedBattle(evaluateDuelCharacterCard(own), rival, { rng: HIT }));
    expect(prepareDirectBattleCardRuntimeAction(offered('own'))).toMatchObject({
      flavorSummary: summary,
      available: true,
    });
  });

  it('never turns on its author what is meant for the enemy, nor hits with what is meant for a miss', () => {
    const effectsOf = (...written: Parameters<typeof effectOf>) =>
      strike({ effects: [effectOf(...written)] }).card.effects;
    const halved = { stage: 'outgoing', value: 0.5 };
    // If any of these three landed on the card itself, the author's own output would be halved.
    // The property has to be absent, not merely 1.
    for (const changes of [{ target: 'opponent' }, { target: 'all-enemies' }, { trigger: 'on-miss' }])
      expect(effectsOf('modify_scale', halved, changes)).not.toHaveProperty('outgoingScale');
    // Aimed at the opponent, the same 0.5 has to turn up under an opponent field, which shows the
    // effect is redirected and not simply dropped.
    expect(effectsOf('modify_scale', { ...halved, stage: 'ceRegen' }, { target: 'opponent' })).toMatchObject({
      opponentRegenInterference: 0.5,
    });
    expect(
      effectsOf('modify_weight', { family: 'melee', delta: -2 }, { target: 'all-enemies' }),
    ).toMatchObject({
      opponentWeightDeltas: { melee: -2 },
    });
  });

  it.each<[EffectToolId, JsonRecord, object]>([
    ['modify_scale', { stage: 'incomingHp', value: 0.5 }, { incomingHpScale: 0.5 }],
    ['modify_weight', { family: 'melee', delta: 2 }, { weightDeltas: { melee: 2 } }],
    ['adjust_action_resource', { resource: 'jackpotGauge', amount: 9 }, { jackpotGaugeDelta: 9 }],
  ])('has %s act once, and never against its condition', (tool, params, effects) => {
    const { card } = strike({ effects: [effectOf(tool, params)] });
    expect(card).toMatchObject({ effects, effectTools: [{ tool }] });
    // The strike happens well before round 51, so this condition is unmet and the effect must not
    // show on the card.
    const when = [{ source: 'round', operator: '>', threshold: 50 }];
    expect(strike({ effects: [effectOf(tool, params, { when })] }).card.effects).not.toMatchObject(effects);
  });

  it('has a scale and a loan wait for their condition', () => {
    // Holds from the round after the given one: 0 is met at once, 50 is not met within a single
    // strike.
    const beyond = (round: number) => ({ when: [{ source: 'round', operator: '>', threshold: round }] });
    const dealt = (changes: JsonRecord) =>
      strike({ effects: [effectOf('modify_scale', { stage: 'cardOutput', value: 2 }, changes)] }).dealt;
    // A met condition gives the same doubled damage as no condition; an unmet one gives the damage
    // of a strike without the effect.
    expect(dealt(beyond(0))).toBe(dealt({}));
    expect(dealt(beyond(50))).toBe(strike({}).dealt);

    const lends = (changes: JsonRecord) =>
      strike({ effects: [effectOf('unlock_card_pool', { pool: 'specialHand' }, changes)] }).battle
        .ysmeerArsenalPending?.left?.length;
    // With the condition unmet the optional chain finds no list for the left side, hence undefined
    // rather than 0.
    expect([lends({}), lends(beyond(0)), lends(beyond(50))]).toEqual([1, 1, undefined]);
  });

  it('lets a card be picked beside the usual three, if it says so', () => {
    // Each costs 1 and 1, so that the selection limit and not the price decides how many can be
    // picked.
    const cards = ['one', 'two', 'three', 'own'].map((id) =>
      attack(id, { name: id, cost: { ap: 1, ce: 1 } }),
    );
    const picks = (params: JsonRecord) => {
      const effects = [effectOf('selection_rule', { mode: 'conflict-group', ...params })];
      const own = author(...cards.slice(0, 3), { ...cards[3], effects });
      const battle = createDuelBattle({ left: own, right: rival, seed: 'picks', now: () => 0 });
      // Picks run in the order of `cards`, so the card with the rule is tried fourth, when three
      // are already chosen. Without a flag it is refused and the count is 3; either flag lets it
      // in and makes 4.
      return cards.filter(({ id }) => selectDuelCard(battle, { actionId: String(id) }).outcome === 'done')
        .length;
    };
    expect(
      [{}, { ignoreSelectionLimit: true }, { doesNotCountTowardSelectionLimit: true }].map(picks),
    ).toEqual([3, 4, 4]);
  });

  it('tells a loss before the blow as it tells one after it, and an area by who has defended himself', () => {
    const told = (...effects: JsonRecord[]) => {
      const { battle } = strike({ effects });
      return battle.resourceLog.find(({ title }) => title.includes('手法'))?.detail;
    };
    const loss = (trigger: string) =>
      effectOf('adjust_resource', { resource: 'hp', amount: -20 }, { target: 'opponent', trigger });
    // Both moments must give the same line in the log, so the wording may not depend on whether
    // the loss was settled before or after the blow.
    expect(told(loss('pre-damage'))).toBe(told(loss('post-damage')));
    expect(told(effectOf('set_targeting', { scope: 'all-enemies' }))).toContain(`${rival.name}防御抵消伤害`);
  });

  it('loads the domain once', () => {
    const effects = [effectOf('adjust_resource', { resource: 'domainLoad', amount: 7 })];
    const { battle, actor, offered } = seat(
      shippedBattle(author(attack('own', { effects })), rival, { rng: HIT }),
    );
    // The domain is opened by hand before the play, so the card has something to load. An effect
    // applied twice would leave 14 here instead of 7.
    Object.assign(actor.domain, { active: true, threshold: 100 });
    play(battle, offered('own'));
    expect(actor.domain.load).toBe(7);
  });
});
