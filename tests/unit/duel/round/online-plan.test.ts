/*
 * Checks how cards and damage figures sent from an online room are brought into the shape that the
 * duel works with. Plain objects go straight into the normalizers, and the battle supplies just a
 * round number. Loose fields, numeric strings and absent values have to come out as complete cards
 * and real numbers.
 */
import { describe, expect, it } from 'vitest';
import {
  chooseObservedMitigationSummary,
  normalizeObservedMitigationSummary,
  normalizeOnlineLockedActionPlan,
  normalizeOnlineResolvedActions,
} from '../../../../game/duel/round/online-plan.ts';

/**
 * Two rounds are over, so the cards below are marked for round 3.
 */
const battle = { round: 2 };

describe('cards that come back from a room', () => {
  it('are completed from whichever layer names a thing', () => {
    const [snapshot, bare] = normalizeOnlineResolvedActions(
      [
        { actionId: 'punch', displayName: '一拳', actionSnapshot: { costCe: 7, initiativeInvestment: 10 } },
        {},
      ],
      'right',
      battle,
    );
    expect(snapshot).toMatchObject({
      id: 'punch',
      label: '一拳',
      ceCost: 7,
      initiativeInvestment: 10,
      selectedRound: 3,
      side: 'right',
      action: { id: 'punch', label: '一拳' },
    });
    expect(bare).toMatchObject({ actionId: 'online_right_2', label: 'online_right_2', ceCost: 0 });
  });

  it('stand by when none was locked', () => {
    expect(normalizeOnlineLockedActionPlan([], 'left', battle)).toMatchObject([
      { id: 'duel_pass_turn', selectedCount: 1, selectedIndex: 0, selectedLast: true },
    ]);
  });

  it.each([
    { id: 'range', effects: { rangeAdjustment: true } },
    { id: 'range', label: '范围调整', action: { id: 'range', label: '别名' } },
  ])('begin with a range adjustment, and know their places', (range) => {
    // The adjustment is sent second and has to come out first, while attack and guard keep their
    // order. Places are numbered after that move, so selectedLast falls on guard.
    const plan = normalizeOnlineLockedActionPlan([{ id: 'attack' }, range, { id: 'guard' }], 'left', battle);
    expect(plan.map(({ id, action }) => [id, action.selectedIndex, action.selectedLast])).toEqual([
      ['range', 0, false],
      ['attack', 1, false],
      ['guard', 2, true],
    ]);
  });
});

describe('prevented damage as a server reports it', () => {
  // Figures come out with one decimal: 1.26 reads as 1.3, and 3 + 1.26 as 4.3. A total that was
  // sent stands, here 10 although the one readable part is 4.
  it.each([
    [
      { panel: 3, shield: 1.26 },
      { total: 4.3, panel: 3, shield: 1.3, blocked: 0 },
    ],
    [
      { totalPrevented: 10, damageBlocked: '4', scale: 'x' },
      { total: 10, blocked: 4, scale: 0 },
    ],
    [undefined, { total: 0 }],
  ])('reads %j', (sent, read) => {
    expect(normalizeObservedMitigationSummary(sent)).toMatchObject(read);
  });

  it('holds unless the other figures show more', () => {
    // A tie at 5 keeps the first summary; 5.1 is enough to prefer the second.
    expect(chooseObservedMitigationSummary({ panel: 5 }, { shield: 5 }).panel).toBe(5);
    expect(chooseObservedMitigationSummary({ panel: 5 }, { shield: 5.1 }).shield).toBe(5.1);
  });
});
