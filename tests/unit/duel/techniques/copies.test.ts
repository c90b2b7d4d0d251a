/*
 * Settles which technique cards may be copied, how a draw is made, and what a copy costs and
 * deals. Drawing needs the shipped cards, so they are loaded before any test is defined. Copies
 * then appear in two uses: a blade that resolves into a drawn attack at its own price, and an
 * arsenal that schedules a card for a later round.
 */
import { describe, expect, it } from 'vitest';
import {
  getYsmeerArsenalCopyDamageScale,
  isCopyBladeDrawAction,
  isYsmeerArsenalAction,
  markAsCopy,
} from '../../../../game/duel/actions/copy-kinds.ts';
import {
  getCopyableTechniqueCardPool,
  isCopyableTechniqueCard,
  pickCopyableTechniqueCard,
} from '../../../../game/duel/actions/copyable.ts';
import { scheduleYsmeerArsenalDraw } from '../../../../game/duel/techniques/arsenal.ts';
import {
  buildCopyBladeResolvedAction,
  reportCopyBlade,
} from '../../../../game/duel/techniques/copy-blade.ts';
import type { DuelAction } from '../../../../game/duel/types.ts';
import { newBattle } from '../battle.ts';
import { loadShippedDuel } from '../shipped.ts';
import { sitDown } from './table.ts';

// Has to run at module level. The first `describe` body draws its sample while tests are being
// collected, before any hook would run.
loadShippedDuel();

describe('what can be copied', () => {
  const [sample] = getCopyableTechniqueCardPool({ attacksOnly: true });

  // Each row changes one thing on a card known to be copyable, so a false result can only come
  // from that change. An empty `special` disqualifies it, while one with a `kind` does not.
  it.each<[Partial<DuelAction>, boolean]>([
    [{ requirements: { minFrame: 0, domainActive: null } }, true],
    [{ requirements: { domainActive: 'any' } }, false],
    [{ effect: { healing: 5 } }, true],
    [{ effect: { special: { kind: '咒具' } } }, true],
    [{ effect: { special: {} } }, false],
    [{ matchTags: ['public_baseline'] }, false],
    [{ contexts: ['domain'] }, false],
    [{ type: 'maintenance' }, false],
    [{ summonSpec: { unitCardId: 'dog' } }, false],
    [{ name: '伊斯蜜武库' }, false],
    [{ id: 'card_copy_086' }, false],
    [{ reviewStatus: 'needs_merge' }, false],
  ])('%j: %s', (change, expected) => {
    expect(isCopyableTechniqueCard({ id: '', ...sample, ...change })).toBe(expected);
  });

  it('draws alike for both peers, anew each turn, and for the blade only attacks', () => {
    const draws = () =>
      Array.from({ length: 30 }, (_, round) =>
        pickCopyableTechniqueCard(newBattle({ round }), 'left', 'blade', { attacksOnly: true }),
      );
    expect(draws()).toEqual(draws());
    expect(new Set(draws()).size).toBeGreaterThan(3);
    expect(draws().every((card) => (card?.effect?.damage ?? 0) > 0)).toBe(true);
  });

  // The reduced names count only when they stand for a single technique: joined to another by 与
  // the copy deals full damage.
  it.each([
    ['星之怒', 0.5],
    ['极之番·潘柏', 0.5],
    ['星之怒与伊芙缇', 1],
    ['斩击', 1],
  ])('a copy of %s deals %d of its damage', (name, scale) => {
    const copy = markAsCopy({ id: 'copy', name, ysmeerArsenalFreeUse: true });
    expect([copy.ysmeerArsenalCopyDamageScale, getYsmeerArsenalCopyDamageScale(copy)]).toEqual([
      scale,
      scale,
    ]);
    // The same name on a fighter's own card is not reduced; the scale belongs to copies.
    expect(getYsmeerArsenalCopyDamageScale({ id: 'own', name })).toBe(1);
  });
});

describe('the copy blade', () => {
  it('plays the drawn card at its own price, and does not draw again', () => {
    const { actor, battle } = sitDown();
    const blade = { id: 'blade', legacyCopyBladeDraw: true, cost: { ce: 7 } };
    const drawn = buildCopyBladeResolvedAction(blade, actor, battle);
    if (!drawn) throw new Error('the shipped cards hold attacks');
    expect(drawn).toMatchObject({
      label: expect.stringMatching(/^复制刀·./),
      ceCost: 7,
      cost: { ce: 7, ap: 2, hp: 0 },
    });
    // Spreading the drawn card over the blade would leave `legacyCopyBladeDraw` true unless the
    // drawn card overrides or outweighs it. Otherwise the resolved card would draw once more.
    expect([blade, { ...blade, ...drawn }].map(isCopyBladeDrawAction)).toEqual([true, false]);
    expect(reportCopyBlade(drawn, battle)).toMatchObject({ sourceActionId: 'blade', copiedCardId: drawn.id });
    expect(battle.actionUiMessage).toContain(drawn.name);
  });
});

describe('the arsenal', () => {
  it('promises a card for the next turn with every play, but not with a lent one', () => {
    const { actor, battle } = sitDown({ round: 3 });
    const arsenal = { id: 'open', effects: { ysmeerArsenalNextTurnSpecialHand: true } };
    expect([arsenal, { ...arsenal, ysmeerArsenalFreeUse: true }].map(isYsmeerArsenalAction)).toEqual([
      true,
      false,
    ]);
    // Scheduling twice in the same round must give two entries with separate ids. The round is 3
    // counted from 0, hence 4 in the id, and the card falls due in the following one, 5.
    scheduleYsmeerArsenalDraw(arsenal, actor, battle);
    scheduleYsmeerArsenalDraw(arsenal, actor, battle);
    expect(battle.ysmeerArsenalPending?.left).toMatchObject([
      {
        id: 'ysmeer_arsenal_left_4_1',
        triggerRound: 5,
        drawnCardId: expect.any(String),
      },
      { id: 'ysmeer_arsenal_left_4_2', consumed: false },
    ]);
    expect(actor.statusEffects).toHaveLength(2);
  });
});
