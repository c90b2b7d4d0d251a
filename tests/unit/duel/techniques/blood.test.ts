/*
 * Takes the shipped blood cards and the two conversions through gate, preview, reservation, play
 * and settlement, and checks layers, costs and damage at each stage. The cards are looked up while
 * the module loads, so the shipped data has to be loaded before them. `bleeder` builds the table
 * for an owner with chosen layers and HP. The runtime attached when a card is shown is what
 * settlement later consumes, which is why the tests show a card before settling it.
 */
import { describe, expect, it } from 'vitest';
import {
  getDuelSpecialCardByCardId,
  prepareDirectBattleCardHandAction,
} from '../../../../game/duel/actions/battle-cards.ts';
import { getDuelSelectedResourcePreview } from '../../../../game/duel/hand/play/forecast.ts';
import { toSelectedHandEntry } from '../../../../game/duel/hand/play/picks.ts';
import {
  applyBloodManipulationConversion,
  finishBloodConversion,
  forecastPayment,
} from '../../../../game/duel/techniques/blood-conversion.ts';
import { getBloodManipulationResourceSpec } from '../../../../game/duel/techniques/blood-layers.ts';
import { settleBloodManipulationResources } from '../../../../game/duel/techniques/blood-settlement.ts';
import {
  askTechniqueGates,
  listTechniqueCards,
  patchByTechniques,
  recheckTechniques,
} from '../../../../game/duel/techniques/orders.ts';
import type { DuelAction } from '../../../../game/duel/types.ts';
import { loadShippedDuel } from '../shipped.ts';
import { sitDown, sitDownAsOwner } from './table.ts';

// Must run before the `shipped` calls below, which execute at module level and throw when a card
// is not found.
loadShippedDuel();

function shipped(number: string): DuelAction {
  const card = getDuelSpecialCardByCardId(`card_blood_manipulation_${number}`);
  if (!card) throw new Error(`no blood card ${number}`);
  return prepareDirectBattleCardHandAction(card);
}
const [burst, finisher, builder, guard, piercer] = [
  shipped('007'),
  shipped('008'),
  shipped('009'),
  shipped('010'),
  shipped('011'),
];

/**
 * Gives the left seat 300 cursed energy and the requested layers. HP and its maximum are set
 * separately, so a test that lowers only `hp` gets a wounded fighter with a maximum of 600.
 */
function bleeder({ blood = 0, pierce = 0, hp = 600, maxHp = 600 } = {}) {
  const table = sitDownAsOwner('blood_manipulation');
  const { actor, opponent, battle } = table;
  Object.assign(actor, { hp, maxHp, ce: 300, maxCe: 300 });
  table.fill('blood', blood);
  table.fill('pierce', pierce);
  // Relies on the order of the list: the conversion into HP comes first, the one into cursed
  // energy second.
  const [toHp, toCe] = listTechniqueCards('core', actor, opponent, battle);
  if (!toHp || !toCe) throw new Error('an owner holds both conversions');
  // Shows the card first, because settlement works from the `bloodRuntime` that showing attaches.
  // It settles the runtime alone and does not play the card.
  const settle = (card: DuelAction) =>
    settleBloodManipulationResources(battle, 'left', table.show(card).bloodRuntime);
  return { ...table, toHp, toCe, settle };
}

describe('blood cards', () => {
  it('deals damage from its price and its layers, and no more for being patched again', () => {
    const { show, play } = bleeder({ blood: 4 });
    // Two shows and a play patch the same card three times. The damage must still be 97.3, so each
    // pass has to start from the unpatched value instead of adding to the last result.
    const { action } = play(show(show(burst)));
    expect(action).toMatchObject({
      damage: 97.3,
      effect: { damage: 97.3 },
      ceCost: 56.7,
      effects: { selfHpCostFlat: 18 },
    });
    expect(action.bloodRuntime?.previewLines).toEqual([
      '赤血资源｜「血」4层/8，「穿」0层/6',
      '资源变化｜血：4 → 0；穿：0 → 0',
      '失血折算｜预计实际失血18，软上限折算16.3',
    ]);
  });

  // The limits are 8 blood and 6 pierce. The burst takes 6 of 8 and leaves 2, the finisher 4 of 6
  // and leaves 2. Gains are reported after clipping: a builder at 7 blood reports 1 gained,
  // whatever its card promises.
  it.each([
    ['the burst spends six at most', burst, { blood: 8 }, { after: { blood: 2, pierce: 0 } }],
    ['the finisher spends four at most', finisher, { pierce: 6 }, { after: { blood: 0, pierce: 2 } }],
    [
      'pierce beyond the limit is lost',
      piercer,
      { blood: 1, pierce: 5 },
      { after: { blood: 0, pierce: 6 }, gainedPierce: 1 },
    ],
    [
      'blood beyond the limit is lost',
      builder,
      { blood: 7 },
      { after: { blood: 8, pierce: 0 }, gainedBlood: 1 },
    ],
  ])('%s', (_, card, held, settled) => {
    expect(bleeder(held).settle(card)).toMatchObject(settled);
  });

  it('pierces and guards by the layers that are spent', () => {
    const { show } = bleeder({ blood: 5, pierce: 3 });
    const pierced = show(show(finisher));
    expect(pierced.blockIgnoreRatio).toBe(0.6);
    // Filtering by id before comparing keeps the check to one matching status: the double show
    // must not stack a second armour break.
    expect(pierced.effects?.opponentStatuses?.filter(({ id }) => id === 'bloodArmorBreak')).toMatchObject([
      { label: '血线破防（承伤+12%）', incomingHpScale: 1.12, rounds: 2 },
    ]);
    expect(show(guard).effects).toMatchObject({
      damage: 0,
      outgoingScale: 1.24,
      incomingHpScale: 0.4,
      incomingHpReductionCapFromBloodHpCostMultiplier: 5,
    });
  });

  it('is refused for want of layers, at the gate, in a locked plan and in the settlement', () => {
    const { actor, battle, show, fill, reserve, stock } = bleeder({ blood: 2, pierce: 1 });
    expect(askTechniqueGates('early', burst, actor, battle).reason).toBe(
      '赤血资源不足：至少需要3层「血」（当前2层）',
    );
    expect(askTechniqueGates('early', finisher, actor, battle).reason).toBe(
      '赤血资源不足：至少需要2层「穿」（当前1层）',
    );
    // Asks for the recheck on a shown card, whose runtime is already attached; the gate calls
    // above take the bare card. The wording differs because the two checks word their refusals
    // separately.
    expect(recheckTechniques('patched', show(burst), actor, battle)?.reason).toBe('至少需要3层「血」');

    fill('blood', 4);
    const planned = show(burst);
    // A burst needs at least 3 layers but takes up to 6, so the first reservation uses up what is
    // there and the second finds too little.
    expect([reserve(planned), reserve(planned)]).toEqual([true, false]);
    // The runtime was worked out before the reservations, so it no longer fits the stock.
    // Settlement must refuse it as a whole, and the pierce layer is still there afterwards.
    expect(settleBloodManipulationResources(battle, 'left', planned.bloodRuntime)).toEqual({
      blocked: true,
      reason: '赤血资源在结算前发生变化',
    });
    expect(stock('pierce')).toBe(1);
  });

  it('counts what was really paid, also in the preview that follows', () => {
    const { actor, opponent, battle } = bleeder({ hp: 1 });
    // At 1 HP the fighter has paid no HP, whatever the printed price. Blood gain follows the
    // amount paid, hence 0, and the later preview must keep that result instead of reckoning it
    // again from the price.
    const paid = patchByTechniques('play', builder, actor, opponent, battle, {
      actualCeCost: 10,
      actualHpCost: 0,
    });
    expect(patchByTechniques('preview', paid, actor, opponent, battle)).toMatchObject({
      damage: 41.7,
      bloodRuntime: { bloodGain: 0 },
    });
  });

  it('prices a card without ratios by its holder, and leaves it alone in a stranger’s hand', () => {
    const card = { id: 'zozo_shot', damage: 10 };
    expect(bleeder({ hp: 400 }).show(card).bloodRuntime).toMatchObject({
      ceCost: 24,
      hpCost: 22,
      resourceRole: 'legacy_blood_action',
    });
    const { show, actor, opponent, battle } = sitDown();
    // Identity matters here: without the technique the very same object comes back, not an equal
    // copy.
    expect(show(card)).toBe(card);
    expect(listTechniqueCards('core', actor, opponent, battle)).toEqual([]);
  });

  it('knows the shipped cards by name as they describe themselves', () => {
    for (const { id, name = '', bloodResource } of [burst, finisher, builder, guard, piercer])
      expect(bloodResource).toMatchObject(getBloodManipulationResourceSpec({ id, name }));
    expect(getBloodManipulationResourceSpec({ id: 'blood_manipulation_011', name: '伊芙缇' }).role).toBe(
      'blood_burst',
    );
  });
});

describe('conversions', () => {
  it('heals above the maximum, as foretold, and says so', () => {
    const { actor, battle, toHp, settle, show } = bleeder({ hp: 480, maxHp: 500 });
    expect(toHp.sourceTechniqueFamily).toBe('blood_manipulation');
    expect(show(toHp).ceCost).toBe(60);
    expect(settle(toHp)).toMatchObject({ gainedBlood: 2 });
    // 60 cursed energy becomes 39 HP, a rate of 0.65, so 480 rises to 519 although the maximum is
    // 500. The 19 above it is recorded below as `temporaryHpOverCap`.
    expect(forecastPayment(toHp, actor, { ceCost: 60, hpCost: 0 })).toMatchObject({ hp: 519, ce: 240 });

    // The test pays the 60 itself: the conversion is told what was paid and grants the return, but
    // does not deduct the price. The energy therefore ends at 240, not 180.
    actor.ce -= 60;
    const conversion = applyBloodManipulationConversion(toHp, actor, 60, 0);
    if (conversion) finishBloodConversion(battle, actor, conversion);
    expect(actor).toMatchObject({ hp: 519, ce: 240, temporaryHpOverCap: 19 });
    expect(battle.resourceLog[0]?.detail).toBe(
      '我方岚 将咒力转化为体势，咒力 -60，体势 +39.0；当前 519.0 / 500.0。',
    );
  });

  it('foretells the whole plan once a blood card is in it: the bid, and what the other cards cost', () => {
    const { actor, battle, toHp, show } = bleeder({ hp: 400, maxHp: 500 });
    const heal = show(toHp);
    const plan = (...cards: DuelAction[]) => {
      // Replaces the whole selection on each call, so a later check on `selectedHandActions` sees
      // only the latest plan.
      battle.selectedHandActions.left = cards.map((card) => toSelectedHandEntry(card, actor, battle));
      return getDuelSelectedResourcePreview(actor, battle);
    };
    const jab = { id: 'jab', ceCost: 20 };
    battle.initiativeInvestmentSelections.left = 10;
    expect(plan(jab)).toBeUndefined();
    const [alone, both] = [plan(heal), plan(heal, jab)];
    expect(both?.hp).toBe(alone?.hp);
    // Reads the jab's entry from the plan made last, so `plan(heal, jab)` must come second in the
    // array above. The entry's own `ceCost` is used because pricing may differ from the 20 on the
    // card. A missing preview would also fail here, as 0 less 0 is not that cost.
    expect((alone?.ce ?? 0) - (both?.ce ?? 0)).toBe(battle.selectedHandActions.left[1]?.ceCost);
    battle.initiativeInvestmentSelections.left = 0;
    // `alone` was forecast with a bid of 10; dropping the bid to 0 gives back exactly those 10 HP.
    expect((plan(heal)?.hp ?? 0) - (alone?.hp ?? 0)).toBe(10);
  });

  // Paying 50 HP returns 32.5, again 0.65 each, but 200 returns 54 where the flat rate would give
  // 130, so large payments yield less. At 1.5 HP only 0.5 can be paid, since 1 HP is kept. The
  // return may pass the maximum of 300.
  it.each([
    [500, 50, { hp: 450, ce: 332.5 }],
    [500, 200, { hp: 300, ce: 354 }],
    [1.5, 1, { hp: 1, ce: 300.3, paidHp: 0.5 }],
  ])('at %d HP turns a price of %d into cursed energy', (hp, hpCost, after) => {
    const { actor, toCe } = bleeder({ hp });
    expect(forecastPayment(toCe, actor, { ceCost: 0, hpCost })).toMatchObject(after);
  });
});
