// The plans by which `npm run duels -- --plans` plays the fighters.
import { expect, it } from 'vitest';
import { getActionLabel } from '../../game/duel/actions/words.ts';
import { playDuel } from '../../scripts/duels/duel.ts';
import { listRoster } from '../../scripts/duels/fighters.ts';
import { listHoldings } from '../../scripts/duels/holdings.ts';
import { ANY_MATCH, prepareMatches } from '../../scripts/duels/match.ts';
import { nameOf } from '../../scripts/duels/plan-player.ts';
import { planOf } from '../../scripts/duels/plans.ts';
import { logsOf, playReplay } from '../../scripts/duels/replay.ts';
import { loadShippedDuel } from '../unit/duel/shipped.ts';

loadShippedDuel();

it('names only cards that the fighter has', () => {
  const missing = listRoster().flatMap((fighter) => {
    // Holdings with a denial are dropped, so a plan that names a denied card is reported as well.
    const held = listHoldings(fighter).flatMap(({ card, denial }) => (denial ? [] : getActionLabel(card)));
    // She hands it over when she comes.
    if (held.includes('奎隆伊斯蜜完全显现')) held.push('真-纯爱大炮');
    // Leaves one line of fighter and card for each planned name that is not held.
    return planOf(fighter)
      .map(nameOf)
      .flatMap((name) => (held.includes(name) ? [] : `${fighter.displayName}: ${name}`));
  });
  expect(missing).toEqual([]);
});

it('plays from either seat, and the same again from the record', () => {
  const matchOf = prepareMatches({ ...ANY_MATCH, plans: true, fighters: '瓦诺斯伊梅' });
  for (const seed of [0, 1, 2, 3]) {
    const { match, replay, battle } = playDuel(matchOf(seed));
    // `match.seat` names the side, so the check holds whichever seat the draw has given the
    // fighter.
    expect(match[match.seat]).toBe('varnoth_ysmay_volume0');
    // At least one selection has to come from that side, or the duel would say nothing about the
    // plan.
    expect(replay.moves).toContainEqual(expect.objectContaining({ kind: 'select', side: match.seat }));
    // Comparing down to a boolean keeps two whole logs out of the failure message, which names the
    // seed instead.
    expect(logsOf(playReplay(replay)) === logsOf(battle), `seed ${seed}`).toBe(true);
  }
});
