// A player who cannot fall and does nothing but guard is the longest that a boss has to bear.
import { beforeEach, expect, test } from 'vitest';
import { keysOf } from '../../../../game/base/json.ts';
import { sum } from '../../../../game/base/numbers.ts';
import { TURNS_EACH } from '../../../../game/expedition/bosses/contract/battle.ts';
import { BOSS_PLAYERS, onlyGuard } from '../../../../scripts/nights/answers.ts';
import { openBossFight } from '../../../../scripts/nights/boss-fight.ts';
import { openNight } from '../night-fixture.ts';

beforeEach(() => void openNight());

// Each boss is run twice, because a handoff adds a second fighter whose turns count towards the
// same limit.
test.each(
  keysOf(BOSS_PLAYERS).flatMap((id) => [
    [id, 'by whoever begins'],
    [id, 'by whoever takes over'],
  ]),
)('%s, guarded %s, ends in a time that a player bears', async (encounterId, who) => {
  const fight = await openBossFight(encounterId);
  const battles = await fight.play((battle) => {
    const { p1 } = battle.resourceState;
    const { actorId, forcedActorId, fateHandoffUsed } = battle.activityContext;
    // Only the fighter who has to begin falls, and only before the handoff is used. Whoever takes
    // over has his HP filled up every turn and so cannot fall.
    const falls = who !== 'by whoever begins' && actorId === forcedActorId && !fateHandoffUsed;
    p1.hp = falls ? 0 : p1.maxHp;
    onlyGuard(battle);
  });
  // The rounds of all battles in the fight are added up, and two fighters' worth of turns is the
  // most allowed.
  expect(sum(battles.map(({ round }) => round))).toBeLessThanOrEqual(2 * TURNS_EACH);
});
