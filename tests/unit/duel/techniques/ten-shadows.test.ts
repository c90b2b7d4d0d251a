/*
 * Checks the rules around a summoned general and its summoner, hiding in the shadows, and
 * contracts against an unfinished domain. The cases call the damage and technique functions
 * directly on a small arena instead of playing cards through a gate. The general's cases depend on
 * the order of calls: damage comes first, and the protection step then settles what it means for
 * the summoner.
 */
import { beforeEach, expect, test } from 'vitest';
import { applyDuelHpDamageToTarget, applyDuelInstantKillToTarget } from '../../../../game/duel/damage/hp.ts';
import { applyBlimmerathAdaptation, protectBlimmerathSummoners } from '../../../../game/duel/damage/proxy.ts';
import { characterTarget, unitTarget } from '../../../../game/duel/damage/targets.ts';
import {
  applyDuelMaintenanceAction,
  applyRecontractUnfinishedTenShadowsResolution,
} from '../../../../game/duel/techniques/ten-shadows.ts';
import { newFighter } from '../battle.ts';
import { arena, callGeneral } from '../damage/arena.ts';
import { loadShippedDuel } from '../shipped.ts';

beforeEach(loadShippedDuel);

test('the general keeps its summoner alive, and takes him down with it', () => {
  const field = arena();
  const { battle, defender } = field;
  const general = unitTarget(callGeneral(field));

  applyDuelHpDamageToTarget(characterTarget(defender), 30, battle);
  // After the hit, the summoner stands at 1 HP for as long as the general is on the field.
  protectBlimmerathSummoners(battle);
  expect([defender.hp, battle.actionUiMessage]).toEqual([1, '布丽默拉仍在场，召唤者伤害由调幅仪式保护。']);

  expect(applyDuelHpDamageToTarget(general, 480, battle).afterHp).toBe(200);
  expect(defender.hp).toBe(1);
  // The general has 200 left, so this second blow of 480 fells it, and the protection step that
  // follows ends the summoner and the proxy.
  applyDuelHpDamageToTarget(general, 480, battle);
  protectBlimmerathSummoners(battle);
  expect(defender).toMatchObject({ hp: 0, statusEffects: [] });
  expect(battle.blimmerathProxy?.right).toMatchObject({ active: false, endedRound: 1 });

  applyDuelInstantKillToTarget(general, battle);
  // Array lengths are compared too, so killing a general that has already fallen must not log the
  // defeat twice.
  expect(battle.resourceLog).toMatchObject([
    { title: '布丽默拉被击破', detail: '对方召唤的布丽默拉已被击败，体势崩解。' },
  ]);
});

test('an instant kill of the general ends its summoner too', () => {
  const field = arena();
  applyDuelInstantKillToTarget(unitTarget(callGeneral(field)), field.battle);
  // No protection step is called here: the instant kill has to reach the summoner by itself.
  expect(field.defender.hp).toBe(0);
});

// Plain objects treat '__proto__' and 'toString' specially, so a record keyed by the card's id
// must not mistake them for something already learnt.
test.each(['slash', '__proto__', 'toString'])('the general learns the attack "%s" in four hits', (id) => {
  const field = arena();
  const hit = (cardId: string) =>
    applyBlimmerathAdaptation({ id: cardId }, field.defender, field.battle, 100, 0.2);
  expect(hit(id)).toBeUndefined();
  callGeneral(field);
  const hits = [1, 2, 3, 4, 5, 6].map(() => hit(id));
  // Each hit takes off another quarter of the 100 until nothing is left. The shock shrinks alike,
  // so the fourth hit keeps a quarter of 0.2, and an unknown card starts again at full damage.
  expect(hits.map((learnt) => learnt?.adaptedDamage)).toEqual([100, 75, 50, 25, 0, 0]);
  expect(hits[3]?.adaptedStabilityShock).toBe(0.05);
  expect(hit('another')?.adaptedDamage).toBe(100);
});

test('hiding in the shadows spends the action points that are left', () => {
  const { battle, attacker } = arena();
  battle.actionPoints.left = { current: 2, max: 3, base: 3, spent: 1, round: 1, carryOver: false };
  const card = { id: 'hide', maintenanceSpec: { grantsState: 'hidden', apCostMode: 'all_remaining_ap' } };
  applyDuelMaintenanceAction(card, attacker, battle);
  // The second use finds no points to spend and must not stack a second hidden state. The 2 points
  // left join the 1 already spent, which makes 3.
  applyDuelMaintenanceAction(card, attacker, battle);
  expect(attacker.statusEffects).toMatchObject([{ id: 'hidden', label: '影中藏身', rounds: 1 }]);
  expect(battle.actionPoints.left).toMatchObject({ current: 0, spent: 3 });
});

// 80 is the 50 damage times 1.6. The rule needs one of the first two profiles: the completed
// domain and the bare word for an unfinished one do not count, and an open domain of the
// attacker's own cancels it.
test.each([
  ['十影·未完成领域', false, 80],
  ['维斯特哈', false, 80],
  ['十影·完整领域', false, undefined],
  ['未完成领域', false, undefined],
  ['维斯特哈', true, undefined],
])('a contract against the domain "%s", with an own one open: %s', (domainProfile, hasOwn, damageAfter) => {
  const { battle, attacker, defender } = arena({ right: newFighter('right', { domainProfile }) });
  defender.domain.active = true;
  attacker.domain.active = hasOwn;
  const card = {
    id: 'contract',
    specialResolution: { unfinishedTenShadowsDomainRule: { damageMultiplier: 1.6 } },
  };
  expect(
    applyRecontractUnfinishedTenShadowsResolution(card, attacker, defender, battle, 50)?.damageAfter,
  ).toBe(damageAfter);
});
