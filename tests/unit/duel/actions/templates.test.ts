/*
 * Covers the lookup tables behind duel actions and the price that a card asks for. Action
 * templates combine a loaded document with built-in domain controls and are served from an index
 * that is kept until its stamp changes or it is invalidated. Mechanics are found through the ids
 * on a card and merged into its effects, and card templates turn their own fields into effects.
 * The price tests stand apart and pass a fighter's maximum energy in directly.
 */
import { beforeEach, describe, expect, it } from 'vitest';
import {
  buildCardTemplateRuntimeEffects,
  getDuelCardTemplateByCardId,
} from '../../../../game/duel/actions/card-templates.ts';
import { DOMAIN_CONTROL_ACTION_IDS } from '../../../../game/duel/actions/kinds.ts';
import {
  collectDuelMechanicsForAction,
  getDuelMechanicTemplateIndex,
  mergeDuelMechanicEffects,
} from '../../../../game/duel/actions/mechanics.ts';
import { getBattleRuntimeActionCostCe } from '../../../../game/duel/actions/price.ts';
import {
  actionTemplateIndex,
  buildDuelActionTemplateIndexes,
  getBaseActionTemplates,
  getDuelActionTemplateIndex,
} from '../../../../game/duel/actions/templates.ts';
import type { HeldCard } from '../../../../game/duel/types.ts';
import { state } from '../../../../game/state/state.ts';
import { idsOf } from '../battle.ts';
import { loadShippedDuel } from '../shipped.ts';
import { battleCard } from './cards.ts';

// Some tests below overwrite state.duelActionRules, so the loading has to run before each test and
// not once for the file.
beforeEach(loadShippedDuel);

describe('action templates', () => {
  it('give every fighter five common actions and the ten domain controls', () => {
    const ids = idsOf(getBaseActionTemplates());
    expect(ids).toHaveLength(15);
    // The first five are the common actions. Comparing sets leaves the order of the ten controls
    // open but allows no foreign id among them.
    expect(new Set(ids.slice(5))).toEqual(DOMAIN_CONTROL_ACTION_IDS);
  });

  it('let the document replace a built-in control, and leave the controls when it failed to load', () => {
    state.duelActionRules = { version: 'own', templates: [{ id: 'domain_compress', label: '收' }] };
    // A single match proves that the document's record took the place of the built-in one and does
    // not stand beside it.
    expect(getBaseActionTemplates().filter(({ id }) => id === 'domain_compress')).toEqual([
      { id: 'domain_compress', label: '收' },
    ]);
    state.duelActionRules = {};
    // The stamp is the version and the number of templates with a bar between them; a document
    // with neither gives an empty version and 0.
    expect(getDuelActionTemplateIndex().stamp).toBe('|0');
    expect(getBaseActionTemplates()).toHaveLength(9);
  });

  it('are indexed by id, tag and context', () => {
    // The second a overrides the first by id, yet both stay in the context lists. Requiring a
    // domain files a template under that context, while "any" does not, and b is not listed as
    // normal because it needs the opponent's domain. The record without an id is counted but
    // appears in no list.
    const index = buildDuelActionTemplateIndexes({
      templates: [
        { id: 'a', tags: ['constructor'], contexts: 'normal', requirements: { domainActive: true } },
        { id: 'a', label: 'later', requirements: { domainActive: 'any' } },
        { id: 'b', requirements: { opponentDomainActive: true } },
        { label: 'without an id' },
      ],
    });
    expect(index.templateCount).toBe(4);
    expect(index.actionById.a?.label).toBe('later');
    // The tag constructor is also a property that plain objects inherit, so a careless lookup
    // would find a function where a list is expected.
    expect(Object.keys(index.actionsByTag)).toEqual(['constructor']);
    expect(Object.entries(index.actionsByContext).map(([context, list]) => [context, idsOf(list)])).toEqual([
      ['normal', ['a', 'a']],
      ['domain_active', ['a']],
      ['opponent_domain', ['b']],
    ]);
  });

  it('keep their index through a change of the same version and count, until it is invalidated', () => {
    state.duelActionRules = { version: 'v', templates: [{ id: 'old' }] };
    const before = getDuelActionTemplateIndex();
    state.duelActionRules = { version: 'v', templates: [{ id: 'new' }] };
    // Version and count are the same, so the stamp does not move and the old index is answered,
    // even though the template differs. Code that edits templates in place of a version change
    // must invalidate the index.
    expect(getDuelActionTemplateIndex()).toBe(before);
    actionTemplateIndex.invalidate(0);
    // Invalidating only drops the index; the next request, two lines further down, builds the new
    // one.
    expect(actionTemplateIndex.isReady()).toBe(false);
    expect(actionTemplateIndex.lastInvalidatedAt()).toBe('1970-01-01T00:00:00.000Z');
    expect(getBaseActionTemplates()[0]?.id).toBe('new');
  });
});

describe('mechanics', () => {
  // An id may carry the card_ prefix twice, and a single mechanicId is trimmed and listed before
  // the mechanic of the card's own id. Unknown ids are dropped, and names such as constructor or
  // toString find nothing, although objects inherit them.
  it.each<[HeldCard, string[]]>([
    [{ id: 'impact_timing_window' }, ['black_flash_window']],
    [{ id: '', cardId: 'card_card_impact_timing_window' }, ['black_flash_window']],
    [{ id: 'shadow_terrain_pressure', mechanicIds: ['shadow_storage'] }, ['shadow_storage']],
    [{ id: 'melee_chain_pressure', mechanicId: ' curse_miasma ' }, ['curse_miasma', 'melee_chain_pressure']],
    [{ id: 'x', effect: { special: { mechanicIds: ['unknown', 'zero_ce_entry'] } } }, ['zero_ce_entry']],
    [{ id: 'constructor', mechanicId: 'toString' }, []],
  ])('of %j are %j', (action, ids) => {
    expect(idsOf(collectDuelMechanicsForAction(action))).toEqual(ids);
  });

  it('are found by trigger and by the status that they put on', () => {
    const index = getDuelMechanicTemplateIndex();
    expect(idsOf(index.mechanicsByTrigger.cursed_tool_combo)).toEqual(['tool_breakthrough']);
    expect(idsOf(index.mechanicsByStatusEffect.soulBoundaryExposed)).toEqual(['soul_touch_pressure']);
  });

  it('multiply factors, add amounts and append statuses, in a record of its own', () => {
    const base = {
      outgoingScale: 1.12,
      stabilityDelta: -0.012,
      weightDeltas: Object.freeze({ finisher: 0.8 }),
      selfStatus: { id: 'own' },
    };
    const merged = mergeDuelMechanicEffects(base, [
      ...collectDuelMechanicsForAction({ id: 'impact_timing_window' }),
      {
        id: 'm',
        effectPatch: { stabilityDelta: -0.006, damageScale: 0, releaseDomain: true, selfCeRestoreFlat: 9 },
      },
    ]);
    // The factors give 1.12 × 1.04 = 1.1648 and the amounts -0.012 - 0.006 = -0.018. A damageScale
    // of 0 counts as no factor, so it leaves 1 and does not wipe out the damage.
    expect(merged).toMatchObject({
      outgoingScale: 1.1648,
      stabilityDelta: -0.018,
      damageScale: 1,
      releaseDomain: true,
      weightDeltas: { finisher: 1.05 },
      opponentStatuses: [],
    });
    // The single selfStatus of the base becomes the first entry of the list, before the one that
    // the mechanic appends.
    expect(idsOf(merged.selfStatuses)).toEqual(['own', 'burstTimingWindowCandidate']);
    // The merge does not carry this field over from a patch.
    expect(merged.selfCeRestoreFlat).toBeUndefined();
  });
});

describe('card templates', () => {
  it('are found by card id or action id, before the battle cards', () => {
    expect(getDuelCardTemplateByCardId('card_residue_reading')?.actionId).toBe('residue_reading');
    expect(getDuelCardTemplateByCardId('ratio_measure')?.id).toBe('card_ratio_measure');
    expect(getDuelCardTemplateByCardId('')).toBeUndefined();
  });

  it('lay what they say on themselves over their effects', () => {
    // The card's own 1.5 beats the 1.1 in its effects, but NaN is no number to use and leaves 0.9
    // standing. An explicit false is kept, and rangeAdjustment brings its damage scale of 0.6
    // along.
    const effects = buildCardTemplateRuntimeEffects({
      effects: { outgoingScale: 1.1, incomingHpScale: 0.9, rangeAdjustment: true },
      outgoingScale: 1.5,
      incomingHpScale: Number.NaN,
      consumeOutgoingScaleOnDamage: false,
      delayedSelfStatuses: [{ id: 'debt', triggerDelayTurns: 1 }],
    });
    expect(effects).toEqual({
      outgoingScale: 1.5,
      incomingHpScale: 0.9,
      rangeAdjustment: true,
      rangeAdjustmentDamageScale: 0.6,
      consumeOutgoingScaleOnDamage: false,
      delayedSelfStatuses: [{ id: 'debt', triggerDelayTurns: 1 }],
    });
  });
});

describe('the printed price, for a fighter with 150 cursed energy', () => {
  // A share is taken from the maximum and not rounded: 150 × 0.03 = 4.5, raised to 6 where the
  // floor is higher. After shares, a plain ceCost of 18 beats cost.ce, but a battle card trusts
  // its own cost of 10 over 99. costCe counts only when nothing else is printed, so a price of 27
  // from an earlier pricing cannot be used as the base again.
  it.each<[string, Partial<HeldCard>, number]>([
    ['a share', { costType: 'percentage', cost: { ceRatio: 0.03, minCe: 0 }, ceCost: 99 }, 4.5],
    ['a share under its floor', { cost: { ceRatio: 0.03, minCe: 6 } }, 6],
    ['a share on the card', { ceCostRatio: 0.5, cost: { ce: 0 } }, 75],
    ['a number', { ceCost: 18, cost: { ce: 5 } }, 18],
    ['a battle card', { ...battleCard(), ceCost: 99 }, 10],
    ['a cursed tool', { ...battleCard(), tags: ['咒具'] }, 0],
    ['a floor alone', { cost: { minCe: 7 } }, 7],
    ['a card that a pool has priced before', { cost: { ce: 30 }, costCe: 27 }, 30],
    ['a card that says nothing else', { costCe: 12 }, 12],
  ])('of %s', (_, card, price) => {
    expect(getBattleRuntimeActionCostCe({ id: 'x', ...card }, { maxCe: 150 })).toBe(price);
  });
});
