/*
 * Lets the CPU pick for the right side in battles between shipped fighters, and compares the
 * picked ids with the account that the planner leaves on the battle. The two can differ: the log's
 * actionIds hold the plan, while the returned ids also include cards added afterwards. The second
 * group goes through resolveDuelHandTurn, which asks for the pick itself unless told not to or
 * unless one has been made.
 */
import { beforeEach, describe, expect, it } from 'vitest';
import { resolveDuelHandTurn } from '../../../../game/duel/cpu/hand-turn.ts';
import { pickDuelCpuHandActions } from '../../../../game/duel/cpu/pick.ts';
import { lockHands } from '../../../../game/duel/field/hands.ts';
import { getActionId } from '../../../../game/duel/hand-card.ts';
import type { CpuPlannerLog, DuelBattle } from '../../../../game/duel/types.ts';
import { openDomain } from '../domains/opening.ts';
import { fighterIds, loadShippedDuel, shippedBattle } from '../shipped.ts';

beforeEach(loadShippedDuel);

const WITH_DOMAIN = 'morvane_velin';
const WITHOUT_DOMAIN = 'fenstrow_caldrewe_velin';

/**
 * Reads the log after the pick, because the pick writes it. A missing or 'cloud' log throws, so a
 * test cannot pass on an account that the local planner did not give.
 */
function pickRight(battle: DuelBattle): { ids: string[]; log: CpuPlannerLog } {
  const { p1, p2 } = battle.resourceState;
  const ids = pickDuelCpuHandActions(p2, p1, battle).map(getActionId);
  const log = battle.cpuPlannerLog;
  if (!log || log.source === 'cloud') throw new Error('the CPU left no account');
  return { ids, log };
}

describe('the CPU’s pick', () => {
  it('opens its domain against a domain, and does nothing else', () => {
    expect(pickRight(shippedBattle('selvique_velin', WITH_DOMAIN))).toMatchObject({
      ids: ['domain_expand'],
      log: { fastPath: 'forced-domain-against-domain-user', strategy: 'DOMAIN', finalSelectedCount: 1 },
    });
  });

  it('finishes when it can, and tops the turn up', () => {
    const battle = shippedBattle(WITHOUT_DOMAIN, WITH_DOMAIN);
    battle.resourceState.p1.hp = 5;
    battle.resourceState.p2.domain.active = true;
    const { ids, log } = pickRight(battle);
    // One blow is enough against 5 health, so the plan names only the first id. The other two of
    // the three cards were added to fill the turn.
    expect(log).toMatchObject({ fastPath: 'lethal-confirmed', actionIds: [ids[0]], finalSelectedCount: 3 });
    // The optional call gives undefined when there is no list of failures, so the list must exist,
    // and each entry in it must name a reason.
    expect(log.selectionFailures?.every(({ reason }) => reason !== '')).toBe(true);
  });

  it.each([
    [0.2, false],
    [0.9, true],
  ])('at a load of %d, releases its domain: %s', (load, isReleased) => {
    const battle = shippedBattle(WITHOUT_DOMAIN, WITH_DOMAIN);
    const { p1, p2 } = battle.resourceState;
    p1.hp = 5;
    Object.assign(p2.domain, { active: true, load: load * p2.domain.threshold });
    const { ids } = pickRight(battle);
    // The card is in hand at both loads, so its absence from the picks at 0.2 of the threshold is
    // a decision and not bad luck in the deal.
    expect(battle.domainHandState.right.cards.map(getActionId)).toContain('domain_release');
    expect([ids.length, ids.includes('domain_release')]).toEqual([3, isReleased]);
  });

  it('stands by while a domain locks its hand', () => {
    const battle = shippedBattle(WITH_DOMAIN, WITHOUT_DOMAIN);
    lockHands(battle, 'right', { round: 1, message: '无法行动', sourceDomainName: '领域' });
    expect(pickRight(battle)).toMatchObject({ ids: [], log: { reason: 'no-playable-hand-actions' } });
  });

  it.each([
    ['calvenne_thimbrel_corlandis', true],
    [WITHOUT_DOMAIN, false],
  ])('shells a spirit against %s: %s', (opponent, isShelled) => {
    const battle = shippedBattle(opponent, 'krothub_frostrend');
    const { ids } = pickRight(battle);
    // Held against both opponents, which leaves the opponent as the only reason to play it or not.
    expect(battle.handState.right.cards.map(getActionId)).toContain('curse_positive_energy_shell');
    expect(ids.includes('curse_positive_energy_shell')).toBe(isShelled);
  });

  it('plays on top of its three cards what takes no pick', () => {
    const battle = shippedBattle(WITHOUT_DOMAIN, 'smallpox_deity_velin');
    openDomain(battle, undefined, 'right');
    const free = 'smallpox_wait_your_turn';
    // Four rounds, because the card need not be in hand in each of them. The round is moved on by
    // hand and nothing is played.
    const hands = Array.from({ length: 4 }, () => {
      battle.round += 1;
      const { ids } = pickRight(battle);
      return { ids, isHeld: battle.handState.right.cards.some((card) => getActionId(card) === free) };
    });
    // Only the rounds with the card count: there the pick must have four ids, the free one among
    // them. Two empty lists would also be equal, so the last check demands at least one such
    // round.
    const held = hands.filter(({ isHeld }) => isHeld);
    expect(held.map(({ ids }) => [ids.length, ids.includes(free)])).toEqual(held.map(() => [4, true]));
    expect(held).not.toEqual([]);
  });

  it('plans only with cards that it holds, turn after turn, whoever it is', () => {
    let discarded = 0;
    for (const id of fighterIds()) {
      const battle = shippedBattle(WITHOUT_DOMAIN, id);
      for (; battle.round < 3; battle.round += 1) {
        const { ids, log } = pickRight(battle);
        // Read after the pick and from both hands, since a plan may mix ordinary and domain cards.
        const held = [...battle.handState.right.cards, ...battle.domainHandState.right.cards].map(
          getActionId,
        );
        expect(held, id).toEqual(expect.arrayContaining(log.actionIds));
        expect(ids.length, id).toBeGreaterThan(0);
        expect(battle.handState.right.pendingDiscardCount ?? 0, id).toBe(0);
        discarded += log.overflowAutoDiscarded?.length ?? 0;
      }
    }
    // Summed over all fighters, as a single one may never overflow its hand. Without this the
    // check for pending discards could pass with nothing ever discarded.
    expect(discarded).toBeGreaterThan(0);
  });
});

describe('a turn of both hands', () => {
  it('lets the CPU pick for the right side, and plays what it picked', () => {
    const battle = shippedBattle(WITHOUT_DOMAIN, WITHOUT_DOMAIN);
    // The left side has chosen nothing and says so, yet the turn is ok because the right side
    // could act.
    const { ok, left, right } = resolveDuelHandTurn(battle, { difficulty: 'hard' });
    expect([ok, left.reason, right.applied]).toEqual([true, '尚未选择手札', true]);
    expect(battle).toMatchObject({
      currentAction: null,
      cpuAction: right.actions[0],
      cpuActions: right.actions,
    });
    expect(battle.cpuPlannerLog?.difficulty).toBe('hard');
  });

  it('does not ask the CPU when told not to, or when it has picked', () => {
    const battle = shippedBattle(WITHOUT_DOMAIN, WITHOUT_DOMAIN);
    expect(resolveDuelHandTurn(battle, { autoPickCpu: false })).toMatchObject({
      ok: false,
      reason: '尚未选择手札',
    });
    const { log } = pickRight(battle);
    expect(resolveDuelHandTurn(battle).ok).toBe(true);
    // Compared by identity: a second pick would have left a new log.
    expect(battle.cpuPlannerLog).toBe(log);
  });
});
