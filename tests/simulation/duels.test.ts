// Whole duels on the shipped documents, frozen. `npm run duels` plays the same by the thousand.
import { describe, expect, it } from 'vitest';
import { listHeldCards } from '../../game/duel/battle/availability.ts';
import { calculateActionNumericPreview } from '../../game/duel/gates/preview.ts';
import { getDuelHandCardViewModel } from '../../game/duel/hand/cards/offers.ts';
import { actionOf } from '../../game/duel/hand-card.ts';
import { buildDuelBetaFeedbackPackage } from '../../game/duel/reports/feedback.ts';
import { addDuelScenario } from '../../game/duel/scenario.ts';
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
    for (const [seed, { id }] of listFighters().entries()) {
      const duel = playDuel({ ...matchOf(seed), left: id });
      countDuel(census, duel);
      expect(tellDuel(duel)).not.toMatch(/undefined|NaN/);
    }
    expect(census.capped).toEqual([]);
    expect(describeCensus(census, { seconds: 1, cores: 1 })).not.toMatch(/undefined|NaN/);
  });

  it('gives the same logs for a replay, after other duels and however much is looked at between the moves', () => {
    const duels = Array.from({ length: 16 }, (_, place) => playDuel(matchOf(1000 + place)));
    for (const { replay, battle } of duels.toReversed()) {
      const stored: Replay = JSON.parse(JSON.stringify(replay));
      expect(logsOf(playReplay(stored)), replay.seed).toBe(logsOf(battle));
      expect(logsOf(playReplay(stored, lookAtEverything)), replay.seed).toBe(logsOf(battle));
    }
  });

  it.each<[flaw: string, spoil: (battle: DuelBattle) => unknown, found: RegExp]>([
    [
      'a number out of bounds',
      ({ resourceState }) => Object.assign(resourceState.p1, { stability: 2 }),
      /stability is 2/,
    ],
    ['a number that is none', (battle) => Object.assign(battle, { finalRate: Number.NaN }), /finalRate: NaN/],
    [
      'a hole in a text',
      ({ log }) => log.push({ round: 1, title: '', detail: '造成 undefined 伤害' }),
      /detail: 造成/,
    ],
    ['a second verdict', ({ resourceLog }) => resourceLog.push(...resourceLog), /2 verdicts/],
  ])('names the seed of a duel with %s', (_flaw, spoil, found) => {
    const stopSpoiling = addDuelScenario({ ended: spoil });
    try {
      expect(() => playDuel(matchOf(7))).toThrow(new RegExp(`seed 7 .*${found.source}`));
    } finally {
      stopSpoiling();
    }
  });
});

function lookAtEverything(battle: DuelBattle): void {
  for (const side of DUEL_SIDES) {
    const { actor, opponent } = getDuelSideResources(battle, side);
    for (const card of listHeldCards(battle, side)) {
      getDuelHandCardViewModel(card, actor, opponent, battle);
      calculateActionNumericPreview(actionOf(card), actor, battle);
    }
  }
  buildDuelBetaFeedbackPackage(battle, { exportedAt: 'now' });
}
