/*
 * Plays the exorcism of Blimmerath, which is won by opening the domain and then using the fire,
 * not by HP. Cards are sorted into phenomena; a hit by one turns the wheel, and the enemy then
 * takes less from that phenomenon. The tests run whole rounds through play() or playRound() and
 * read the scene's state between them, and some ask the scenario's hooks directly. The last group
 * follows the result into the card record, across reloads and closed pages.
 */
import { beforeEach, describe, expect, test } from 'vitest';
import { getCachedDuelActionPool } from '../../../../game/duel/hand/cards/offers.ts';
import { getActionId, getDuelActionEntry } from '../../../../game/duel/hand-card.ts';
import type { VelinBattle } from '../../../../game/expedition/battle/types.ts';
import {
  classifyMorvaneBlimmerathPhenomenon,
  isMorvaneBlimmerathDomainAction,
} from '../../../../game/expedition/bosses/blimmerath/phenomena.ts';
import { exorcism } from '../../../../game/expedition/bosses/blimmerath/scene.ts';
import { recordMorvaneBlimmerathPhenomenonHit } from '../../../../game/expedition/bosses/blimmerath/wheel.ts';
import { findReadyMember } from '../../../../game/expedition/bosses/contract/outcome.ts';
import { getTowerActionDamage } from '../../../../game/expedition/bosses/tower/cards.ts';
import { NIGHT_SCENARIO } from '../../../../game/expedition/encounter/scenario.ts';
import { connectNight, nightPorts } from '../../../../game/expedition/ports.ts';
import { getCardRecord } from '../../../../game/expedition/records/card-record.ts';
import { getLoginIdentity } from '../../../../game/expedition/records/identity.ts';
import { abandonCurrentRun, continueCurrentRun } from '../../../../game/expedition/scenes/start.ts';
import { makeMove } from '../../../../scripts/duels/replay.ts';
import { pickInOrder, planOrdinaryCards, playerOf } from '../../../../scripts/nights/answers.ts';
import { openBossFight } from '../../../../scripts/nights/boss-fight.ts';
import { closePage, playRound } from '../../../../scripts/nights/duel.ts';
import { given } from '../encounter/fight.ts';
import { openNight } from '../night-fixture.ts';

/**
 * SLASH and CLEAVE are different cards of the same phenomenon, so playing both in a round shows
 * whether the wheel counts cards or phenomena.
 */
const SLASH = 'shrine_dismantle';
const CLEAVE = 'shrine_cleave';
const DOMAIN = 'domain_expand';
const FIRE = 'shrine_furnace_open';

const open = (seed = 1) => openBossFight('morvane_death_battle', { seed });
const stateOf = (battle: VelinBattle) => given(exorcism.look(battle)).state;
const record = () => given(getCardRecord(getLoginIdentity()));
/**
 * The whole pool of the player's fighter, not his hand, so a card can be looked up in a round in
 * which it was not dealt.
 */
const poolOf = (battle: VelinBattle) =>
  getCachedDuelActionPool(battle.resourceState.p1, battle.resourceState.p2, battle);
const cardOf = (battle: VelinBattle, id: string) =>
  getDuelActionEntry(given(poolOf(battle).find((card) => card.id === id)));

/**
 * Plays one round for each list of ids. The ordinary cards are planned first and the named ones
 * picked after them, so an empty list means a round of ordinary cards alone.
 */
async function play(battle: VelinBattle, ...rounds: string[][]): Promise<void> {
  for (const ids of rounds)
    await playRound(battle, () => {
      planOrdinaryCards(battle);
      pickInOrder(battle, ids);
    });
}

beforeEach(() => void openNight());

test('each card of 摩沃恩 that can hurt counts as what it is', async () => {
  // Cards without damage are left out below, since they cannot hit and need no phenomenon.
  // Comparing sets of labels makes a card that changes its kind fail in two places.
  const pool = poolOf((await open()).battle());
  const hurting = pool.filter((card) => getTowerActionDamage(getDuelActionEntry(card)) > 0);
  const named = (phenomenon: string) =>
    new Set(
      hurting
        .filter((card) => classifyMorvaneBlimmerathPhenomenon(card) === phenomenon)
        .map(({ label }) => label),
    );
  expect(named('fire')).toEqual(new Set(['灶·开']));
  expect(named('slash')).toEqual(
    new Set(['解', '捌', '领域展开', '凯维斯坦斩压', '开放领域压制', '维持开放斩击']),
  );
  expect(named('physical')).toEqual(new Set(['体术打击', '简单咒力打击', '大功率咒力输出', '咒力强化']));
  expect(named('other')).toEqual(new Set(['强行维持领域']));
  // The other two need a domain that is already open: the enemy's, who has none, or his own.
  expect(new Set(pool.filter(isMorvaneBlimmerathDomainAction).map(({ label }) => label))).toEqual(
    new Set(['领域展开', '领域对抗', '凯维斯坦斩压']),
  );
});

// battle.round counts finished rounds, so 2 means that his third turn is being dealt. Before that
// the hook answers undefined; from then on it says true, or false once the domain has been
// deployed.
test('the guest is given his domain from his third turn on, and only once', async () => {
  const battle = (await open()).battle();
  const isGivenAfter = (round: number) =>
    NIGHT_SCENARIO.canExpand?.(Object.assign(battle, { round }), battle.resourceState.p1);
  expect([1, 2].map(isGivenAfter)).toEqual([undefined, true]);
  stateOf(battle).domainDeployed = true;
  expect([1, 2].map(isGivenAfter)).toEqual([undefined, false]);
});

describe('the wheel', () => {
  // Two slashing cards a round still turn the wheel once. The adaptation climbs to 3 and stays
  // there while the wheel turns on to 4; the damage scale falls from 0.45 to 0.18 and no further.
  // Analysis gains 1 in the first round and 0.5 in each later one.
  test('turns once a round for a phenomenon, which then hurts less, and less again', async () => {
    const battle = (await open()).battle();
    const { p1, p2 } = battle.resourceState;
    const scaleOf = (id?: string, [actor, opponent] = [p1, p2]) =>
      NIGHT_SCENARIO.scaleDamage?.(id ? cardOf(battle, id) : undefined, actor, opponent, battle)?.scale;
    const seen = [];
    for (let rounds = 0; rounds < 4; rounds += 1) {
      await play(battle, [SLASH, CLEAVE]);
      const { adaptedPhenomena, wheelTurns, analysisProgress } = stateOf(battle);
      seen.push([adaptedPhenomena.slash, wheelTurns, analysisProgress, scaleOf(SLASH)]);
      expect(battle.cpuActions).toHaveLength(1);
    }
    expect(seen).toEqual([
      [1, 1, 1, 0.45],
      [2, 2, 1.5, 0.18],
      [3, 3, 2, 0.18],
      [3, 4, 2.5, 0.18],
    ]);
    // No scale is given for a phenomenon not met yet, for damage without a card, or when the enemy
    // is the one who strikes.
    expect([scaleOf(FIRE), scaleOf(), scaleOf(SLASH, [p2, p1])]).toEqual([undefined, undefined, undefined]);
  });

  // The domain strikes by a script rather than by a card from the hand, and its key carries round
  // 3, the round just played. The ordinary cards of these rounds turned nothing, so slash stands
  // alone.
  test('counts a hit from outside the hand to the round just played, and a phenomenon once in it', async () => {
    const battle = (await open()).battle();
    await play(battle, [], [], [DOMAIN]);
    const state = stateOf(battle);
    expect(state.phenomenonHitKeys).toEqual(['kelvistane:3:domain_script:slash']);
    expect([state.adaptedPhenomena, state.wheelTurns]).toEqual([{ slash: 1 }, 1]);

    // Reports hits by hand within the round that the domain has already marked. Slash is refused
    // because its phenomenon is recorded, fire is new and goes from 0 to 1, and the same fire
    // again is a duplicate.
    const hit = (id: string) => recordMorvaneBlimmerathPhenomenonHit(battle, cardOf(battle, id), 9);
    expect(hit(SLASH)).toMatchObject({ reason: 'phenomenon_already_recorded_this_round' });
    expect(hit(FIRE)).toMatchObject({ applied: true, before: 0, after: 1 });
    expect(hit(FIRE)).toMatchObject({ reason: 'duplicate_hit' });
    // The late hit joins the history entry of the round just played instead of opening another.
    expect(state.history.at(-1)?.successfulPhenomena).toEqual(['slash', 'fire']);
  });
});

describe('the exorcism', () => {
  test.each([1, 2, 3, 4, 5])(
    'with seed %i deals the domain in turn 3 and the fire in turn 5, and he can pay for both',
    async (seed) => {
      const battle = (await open(seed)).battle();
      const firstTurn: Record<string, number> = {};
      while (!battle.resolved) {
        // Looked at before the round is played, hence round + 1 for the turn in progress. Domain
        // cards are listed apart from the other choices, and ??= keeps the first turn in which a
        // card appeared.
        for (const card of [...battle.actionChoices, ...battle.domainHandCandidates])
          firstTurn[getActionId(card)] ??= battle.round + 1;
        await playRound(battle, playerOf('best'));
      }
      // The fight is won in turn 5, the first in which the fire is dealt, which also means that
      // its cost and that of the domain could be paid.
      expect(firstTurn).toMatchObject({ [DOMAIN]: 3, [FIRE]: 5 });
      expect(stateOf(battle).totalRounds).toBe(5);
      expect(battle).toMatchObject({
        winnerSide: 'left',
        endReason: 'velin_morvane_blimmerath_canon_exorcism',
      });
    },
  );

  test('deals a discarded fire again, and adds no event of its own', async () => {
    const battle = (await open()).battle();
    await play(battle, [], [], [DOMAIN], []);
    // The fire is thrown away in turn 5 and is gone from the choices at once. It has to come back
    // in the next turn, because without it the fight could not be won by its own rule.
    await playRound(battle, () => {
      makeMove(battle, { kind: 'discard', actionId: FIRE });
      expect(battle.actionChoices.map(getActionId)).not.toContain(FIRE);
      planOrdinaryCards(battle);
    });
    expect(new Set(battle.log.map(({ title }) => title))).toEqual(new Set(['布丽默拉继续逼近']));
    await play(battle, [FIRE]);
    expect(battle.winnerSide).toBe('left');
  });

  // Both fighters stand at 0 HP and the battle goes on. The first fire hits and is adapted to, but
  // the domain is not open yet; it takes the domain and another fire after it to win.
  test('is ended neither by HP nor by fire without the domain', async () => {
    const battle = (await open()).battle();
    const { p1, p2 } = battle.resourceState;
    p1.hp = 0;
    p2.hp = 0;
    await play(battle, [SLASH], [], [], [], [FIRE]);
    expect([battle.resolved, stateOf(battle).adaptedPhenomena.fire]).toEqual([false, 1]);
    await play(battle, [DOMAIN], [FIRE]);
    expect(battle.winnerSide).toBe('left');
  });

  test('begun anew after a reload, ends the night as cleared', async () => {
    const fight = await open();
    await play(fight.battle(), [SLASH]);
    await fight.reload();
    // The reload starts this battle over: the turn of the wheel won before it is gone.
    expect(stateOf(fight.battle()).wheelTurns).toBe(0);
    await fight.play('best');
    expect(
      fight
        .dialogs()
        .slice(-3)
        .map(({ kind }) => kind),
    ).toEqual(['boon', 'story', 'ending']);
    expect(record().runs).toMatchObject([{ outcome: 'clear' }]);
  });

  // A player who plays ordinary cards alone is let through after ten rounds, and the record counts
  // a completed night, not a failed one.
  test('cannot fail the night, even when he never does what it takes', async () => {
    const fight = await open();
    const [battle] = await fight.play((each) => void planOrdinaryCards(each));
    expect(battle).toMatchObject({ round: 10, winnerSide: 'left' });
    expect(record()).toMatchObject({ completedRuns: 1, failedRuns: 0 });
  });

  test.each([
    ['going on', continueCurrentRun],
    ['even giving up', abandonCurrentRun],
  ])('told to a page that is then closed, is settled as cleared by %s', async (_name, comeBack) => {
    const fight = await open();
    // Taken before the port is replaced, so that other dialogs still reach the old ask; reading it
    // inside the new one would call itself without end.
    const { ask } = nightPorts;
    connectNight({
      ask: (dialog) => (dialog.title === '调伏仪式解除' ? Promise.reject(new Error('closed')) : ask(dialog)),
    });
    await expect(fight.play('best')).rejects.toThrow('closed');
    closePage();
    const { score, flags } = fight.run();
    // The result is already stored when the dialog breaks off: the member has been set to 3
    // percent of her maximum HP, and the flag for the route bonuses is up.
    const ysquell = given(findReadyMember(fight.run(), 'ysquell'));
    expect(ysquell.currentHp).toBe(Math.round(ysquell.maxHp * 0.03));
    expect(flags.combinedRouteBonusesGranted).toBe(true);

    // Both ways back find a night that is already won. Giving up must not turn it into a failure,
    // and settling it still adds to the score read before.
    await comeBack();
    expect(record()).toMatchObject({ activeRun: null, completedRuns: 1, failedRuns: 0 });
    expect(record().bestScore).toBeGreaterThan(score);
  });
});
