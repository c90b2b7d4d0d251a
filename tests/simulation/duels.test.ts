// Whole duels on the shipped documents, frozen. `npm run duels` plays the same by the thousand.
import { describe, expect, it } from 'vitest';
import { listHeldCards } from '../../game/duel/battle/availability.ts';
import { calculateActionNumericPreview } from '../../game/duel/gates/holder-numbers.ts';
import { getDuelHandCardViewModel } from '../../game/duel/hand/cards/offers.ts';
import { getDuelActionEntry } from '../../game/duel/hand-card.ts';
import { buildDuelBetaFeedbackPackage } from '../../game/duel/reports/feedback.ts';
import { addDuelScenario, type DuelScenario } from '../../game/duel/scenario.ts';
import { getDuelSideResources } from '../../game/duel/sides.ts';
import { DUEL_SIDES, type DuelBattle } from '../../game/duel/types.ts';
import { countDuel, createCensus } from '../../scripts/duels/census.ts';
import { playDuel } from '../../scripts/duels/duel.ts';
import { listFighters } from '../../scripts/duels/fighters.ts';
import { ANY_MATCH, prepareMatches } from '../../scripts/duels/match.ts';
import { logsOf, playReplay, type Replay } from '../../scripts/duels/replay.ts';
import { describeCensus } from '../../scripts/duels/report.ts';
import { tellDuel } from '../../scripts/duels/story.ts';
import { loadShippedDuel } from '../unit/duel/shipped.ts';

loadShippedDuel();
const matchOf = prepareMatches(ANY_MATCH);

describe('whole duels', () => {
  it('lets every fighter fight to a verdict, and can count and tell it', () => {
    const census = createCensus();
    // The place in the list serves as the seed, so the fighters meet different draws of the match,
    // while `left` seats each of them whatever was drawn.
    for (const [seed, { id }] of listFighters().entries()) {
      const duel = playDuel({ ...matchOf(seed), left: id });
      countDuel(census, duel);
      expect(tellDuel(duel)).not.toMatch(/undefined|NaN/);
    }
    expect(census.capped).toEqual([]);
    expect(describeCensus(census, { seconds: 1, cores: 1 })).not.toMatch(/undefined|NaN/);
  });

  it('gives the same logs for a replay, after other duels and however much is looked at between the moves', () => {
    // All sixteen duels are over before the first replay starts, and the replays run in reversed
    // order, so anything that a duel leaves behind in shared state would show as a different log.
    const duels = Array.from({ length: 16 }, (_, place) => playDuel(matchOf(1000 + place)));
    for (const { replay, battle } of duels.toReversed()) {
      // A replay has to survive being stored as text. What JSON drops, such as undefined members,
      // is gone before it is played.
      const stored: Replay = JSON.parse(JSON.stringify(replay));
      expect(logsOf(playReplay(stored)), replay.seed).toBe(logsOf(battle));
      expect(logsOf(playReplay(stored, lookAtEverything)), replay.seed).toBe(logsOf(battle));
    }
  });

  // Wraps a change to the battle as a scenario that strikes at the `ended` hook. `void` throws
  // away what the change returns, such as the new length from `push`.
  const atTheEnd = (spoil: (battle: DuelBattle) => unknown): DuelScenario => ({
    ended: (it) => void spoil(it),
  });

  it.each<[flaw: string, spoiler: DuelScenario, found: RegExp]>([
    [
      'a number out of bounds',
      atTheEnd(({ resourceState }) => Object.assign(resourceState.p1, { stability: 2 })),
      /stability is 2/,
    ],
    [
      'a number that is none',
      atTheEnd((battle) => Object.assign(battle, { finalRate: Number.NaN })),
      /finalRate: NaN/,
    ],
    [
      'a hole in a text',
      atTheEnd(({ log }) => log.push({ round: 1, title: '', detail: '造成 undefined 伤害' })),
      /detail: 造成/,
    ],
    [
      'a second verdict',
      atTheEnd(({ resourceLog }) => resourceLog.push(...resourceLog.slice(0, 1))),
      /2 verdicts/,
    ],
    [
      'a blow that no face has shown',
      {
        // Five more than the damage handed in, so 20 becomes 25 and no longer agrees with the
        // number shown beforehand.
        adjustDamage: (_card, _actor, _opponent, _battle, damage) => ({
          applied: true,
          damageAfter: damage + 5,
        }),
      },
      /shows \d+, and strikes with/,
    ],
    [
      'a loss of which the log says nothing',
      { afterRound: ({ resourceState: { p1 } }) => void Object.assign(p1, { hp: p1.hp - 3 }) },
      /HP changed by .* the log tells of/,
    ],
    [
      'a card that the fallen play',
      { recordHit: (_card, actor, _opponent, result) => void Object.assign(result, { actorHp: actor.hp }) },
      /had fallen, and played/,
    ],
    [
      'a guard that makes a blow heavier',
      {
        // Twice the damage before the guard plus 9 is heavier even for a damage of 0, which gives
        // 9; 10 gives 29. Hits that carry no damageScale are left as they are.
        recordHit: (_card, _actor, _opponent, { damageScale: scale }) =>
          void (
            scale &&
            Object.assign(scale, { damageAfterDefenderScale: 2 * scale.damageBeforeDefenderScale + 9 })
          ),
      },
      /A guard made .* heavier/,
    ],
  ])('names the seed of a duel with %s', (_flaw, spoiler, found) => {
    // The scenario stays registered until the returned function is called. The `finally` calls it
    // even when the expectation fails, or the flaw would leak into the rows after it.
    const stopSpoiling = addDuelScenario(spoiler);
    try {
      // The pattern of the row is joined behind the seed, so the message has to name seed 7 first
      // and the flaw after it on the same line.
      expect(() => playDuel(matchOf(7))).toThrow(new RegExp(`seed 7 .*${found.source}`));
    } finally {
      stopSpoiling();
    }
  });
});

/**
 * Calls the readers for both sides and drops what they return. Passed to `playReplay`, it shows
 * whether one of them alters the battle or uses up its chance, since the logs would then part from
 * the original.
 */
function lookAtEverything(battle: DuelBattle): void {
  for (const side of DUEL_SIDES) {
    const { actor, opponent } = getDuelSideResources(battle, side);
    for (const card of listHeldCards(battle, side)) {
      getDuelHandCardViewModel(card, actor, opponent, battle);
      calculateActionNumericPreview(getDuelActionEntry(card), actor, battle);
    }
  }
  buildDuelBetaFeedbackPackage(battle, { exportedAt: 'now' });
}
