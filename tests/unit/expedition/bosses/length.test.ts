// A player who cannot fall and does nothing but guard is the longest that a boss has to bear.
import { beforeEach, expect, test } from 'vitest';
import { keysOf } from '../../../../game/base/json.ts';
import { sum } from '../../../../game/base/numbers.ts';
import type { VelinBattle } from '../../../../game/expedition/battle/types.ts';
import { TURNS_EACH } from '../../../../game/expedition/bosses/contract/battle.ts';
import { BOSS_PLAYERS, pickInOrder } from '../../../../scripts/nights/answers.ts';
import { openBossFight } from '../../../../scripts/nights/boss-fight.ts';
import { discardOverflow, listGuards } from '../../../../scripts/nights/care.ts';
import { openNight } from '../night-fixture.ts';

beforeEach(() => void openNight());

function guardUnhurt(battle: VelinBattle): void {
  const { p1 } = battle.resourceState;
  p1.hp = p1.maxHp;
  discardOverflow(battle);
  pickInOrder(battle, listGuards(battle));
}

test.each(
  keysOf(BOSS_PLAYERS).flatMap((id) => [
    [id, 'by whoever begins'],
    [id, 'by whoever takes over'],
  ]),
)('%s, guarded %s, ends in a time that a player bears', async (encounterId, who) => {
  const fight = await openBossFight(encounterId);
  const battles = await fight.play((battle) => {
    const { actorId, forcedActorId, fateHandoffUsed } = battle.activityContext;
    const falls = who !== 'by whoever begins' && actorId === forcedActorId && !fateHandoffUsed;
    if (falls) battle.resourceState.p1.hp = 0;
    else guardUnhurt(battle);
  });
  expect(sum(battles.map(({ round }) => round))).toBeLessThanOrEqual(2 * TURNS_EACH);
});
