// Whole nights on the shipped documents. `npm run nights` plays the same by the hundred.
import { describe, expect, it } from 'vitest';
import { describeCensus, outcomeOf } from '../../scripts/nights/census.ts';
import { loadShippedNight, playNight } from '../../scripts/nights/night.ts';
import { drawPlan } from '../../scripts/nights/plan.ts';
import { tellNight } from '../../scripts/nights/story.ts';
import { loadShippedDuel } from '../unit/duel/shipped.ts';

loadShippedDuel();
loadShippedNight();

const SAFE = { character: 'strong', road: 'gate-a', reload: '0' };

describe('whole nights', () => {
  it('ends on every branch, and can count and tell it', async () => {
    const census = [];
    // The place in the list is the seed, and the even ones, N-A and N-D, are played with `shift`.
    for (const [seed, branch] of ['N-A', 'N-C', 'N-D', 'N-E'].entries()) {
      const night = await playNight(drawPlan(seed, { branch, shift: seed % 2 === 0 }));
      expect(tellNight(night)).not.toMatch(/undefined|NaN|\[object/);
      census.push(outcomeOf(night));
    }
    expect(describeCensus(census, { seconds: 1, cores: 1 })).not.toMatch(/undefined|NaN/);
  });

  it('tells the same night for the same seed', async () => {
    // Each call draws the plan and plays the night anew, so the comparison covers both.
    const tell = async () => tellNight(await playNight(drawPlan(11, SAFE)));
    const story = await tell();
    expect(story).toContain('clear: 闭门');
    expect(await tell()).toBe(story);
  });

  it('goes on after the page is closed at every ninth dialog or round, wherever the count begins', async () => {
    for (let first = 0; first < 9; first += 1) {
      let chances = 0;
      // Counts its own calls and closes at every ninth, beginning with `first`: for 2 these are
      // the calls 2, 11, 20 and so on, counted from 0. The counter has already been raised when it
      // is compared with 120, so from the 120th call on the page stays open.
      const closesPage = () => chances++ % 9 === first && chances < 120;
      const { moments } = await playNight(drawPlan(11, SAFE), { closesPage });
      // A night without a single reload would prove nothing, so at least one has to be recorded.
      expect(moments.filter(({ kind }) => kind === 'reload').length).toBeGreaterThan(0);
    }
  });
});
