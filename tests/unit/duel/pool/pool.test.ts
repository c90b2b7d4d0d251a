/*
 * Checks finished pools, first against rules that must hold for all shipped fighters and then for
 * special cases, templates and cards written by players. A written card takes the longest path: it
 * is read as part of a character, evaluated, seated in a battle, offered by the pool and finally
 * settled against the opponent. The shipped cards sit in shared state, which has to be loaded
 * first, because some tests take their models from there.
 */
import { describe, expect, it } from 'vitest';
import type { JsonRecord } from '../../../../game/base/json.ts';
import { deepFreeze } from '../../../../game/base/json.ts';
import { randomPick, seededRandom } from '../../../../game/base/random.ts';
import { isBlimmerathTuningRitualAction } from '../../../../game/duel/actions/summon-kinds.ts';
import { readDuelCharacterCard } from '../../../../game/duel/fighters/character-card.ts';
import { evaluateDuelCharacterCard } from '../../../../game/duel/fighters/evaluation/evaluate.ts';
import { calculateActionNumericPreview } from '../../../../game/duel/gates/holder-numbers.ts';
import { buildDuelCardTemplateHandAction } from '../../../../game/duel/pool/template-cards.ts';
import { applyDuelActionEffect } from '../../../../game/duel/settlement/settle.ts';
import { state } from '../../../../game/state/state.ts';
import { newBattle, newFighter } from '../battle.ts';
import { HUMAN, JUDGE, openDomain } from '../domains/opening.ts';
import { seat } from '../gates/seat.ts';
import { fighterIds, loadShippedDuel, shippedBattle, shippedCard } from '../shipped.ts';

loadShippedDuel();

describe('a pool', () => {
  it('holds each card of each fighter once, priced, and with a reason where it is refused', () => {
    for (const id of fighterIds()) {
      const pool = seat(shippedBattle(id, HUMAN)).pool();
      // The set drops repeated ids, so equal sizes mean that there are none. The fighter's id is
      // passed as the message to show whose pool failed.
      expect(new Set(pool.map((card) => card.id)).size, id).toBe(pool.length);
      expect(
        pool.some((card) => card.available),
        id,
      ).toBe(true);
      for (const { costCe, available, unavailableReason } of pool) {
        expect(costCe, id).toBeGreaterThanOrEqual(0);
        // Compares two booleans and so checks both directions: a refused card needs a reason, and
        // an available one must not have any.
        expect(unavailableReason === '', id).toBe(available);
      }
    }
  });

  it('fills its gaps with the common cards', () => {
    const { offered } = seat();
    expect(offered('basic_physical_strike')).toMatchObject({
      type: 'card_template_runtime',
      cardId: 'card_basic_physical_strike',
    });
    expect(offered('defensive_frame').type).toBeUndefined();
  });

  it('prices and judges the moves of a trial', () => {
    const battle = shippedBattle(JUDGE, HUMAN);
    openDomain(battle);
    expect(seat(battle).offered('request_verdict')).toMatchObject({ unavailableReason: '判决尚未成熟' });
    // The same battle is now seen from the right, where the defending moves of the trial are
    // offered.
    expect(seat(battle, 'right').offered('defend')).toMatchObject({
      available: true,
      riskLabel: expect.stringContaining('风险'),
    });
  });

  it.each([
    [[], 0],
    [['ten_shadows'], 1],
  ])('of a fighter with %o holds %i tuning rituals, of his own family', (specialHandTags, count) => {
    const pool = seat(newBattle({ left: newFighter('left', { specialHandTags }) })).pool();
    const families = pool.filter(isBlimmerathTuningRitualAction).map((card) => card.sourceTechniqueFamily);
    // Comparing with a filled array checks number and family at once; a count of 0 gives the empty
    // list.
    expect(families).toEqual(Array(count).fill('ten_shadows'));
  });

  it('of a user of the ten shadows holds the ritual open when his cursed energy is gone', () => {
    const { actor, offered } = seat(
      newBattle({ left: newFighter('left', { specialHandTags: ['ten_shadows'] }) }),
    );
    // Nothing is left to pay with, so the ritual can stay available only at a price of 0.
    actor.ce = 0;
    expect(offered('blimmerath_tuning_ritual')).toMatchObject({ costCe: 0, available: true });
  });

  it('of one who has tamed the general holds none', () => {
    const tamer = newFighter('left', { traits: ['已调幅的布丽默拉'], specialHandTags: ['ten_shadows'] });
    expect(
      seat(newBattle({ left: tamer }))
        .pool()
        .filter(isBlimmerathTuningRitualAction),
    ).toEqual([]);
  });

  it('shows a blood card with the damage that its preview starts from', () => {
    const seats = fighterIds().map((id) => seat(shippedBattle(id, HUMAN)));
    // Pairs each blood card that deals damage with its own seat, since the preview needs the actor
    // and battle it came from. Other cards yield an empty array and vanish.
    const bloody = seats.flatMap((left) =>
      left.pool().flatMap((card) => (card.bloodRuntime && card.damage ? { ...left, card } : [])),
    );
    // Without this the loop below would pass on an empty list without checking anything.
    expect(bloody).not.toEqual([]);
    for (const { card, actor, battle } of bloody)
      expect(calculateActionNumericPreview(card, actor, battle)).toMatchObject({
        base: { damage: card.damage },
        bloodRuntime: card.bloodRuntime,
      });
  });
});

describe('a card template', () => {
  it.each([{ playableInHandBeta: false }, { futureTemplate: true }, { name: '强制输出' }, { actionId: '' }])(
    'with %o is not dealt',
    (changes) => expect(buildDuelCardTemplateHandAction({ actionId: 'jab', ...changes })).toBeUndefined(),
  );

  it('says its numbers in one record, and a 0 is no weight', () => {
    // The nested damage of 9 beats the outer 7, while the outer outgoingScale is taken over
    // because the effect has none. Both apCost and weight are raised from 0 to 1.
    const template = {
      actionId: 'jab',
      apCost: 0,
      weight: 0,
      ceCost: 4,
      damage: 7,
      outgoingScale: 1.2,
      effect: { damage: 9 },
    };
    // The same record is expected under effect and effects, with zeros for the numbers that the
    // template leaves out.
    const effects = { damage: 9, block: 0, domainLoadDelta: 0, outgoingScale: 1.2 };
    expect(buildDuelCardTemplateHandAction(template)).toMatchObject({
      apCost: 1,
      weight: 1,
      cost: { ce: 4 },
      damage: 9,
      effect: effects,
      effects,
    });
  });
});

describe('the cards that a player wrote', () => {
  // The input is frozen, so any step that tried to write to the player's record would throw. The
  // list of his cards comes from a function, which builds the pool only when it is called.
  function authorOf(customHandCards: unknown[]) {
    const card = readDuelCharacterCard(
      deepFreeze({ characterId: 'ab.cd', name: '岚', customDuel: true, customHandCards }),
    );
    const left = seat(shippedBattle(evaluateDuelCharacterCard(card), HUMAN));
    return { ...left, own: () => left.pool().filter((action) => action.customDuelCard) };
  }

  // A complete card in stored form. It can be played outside a domain and cannot be evaded, and
  // its 20 cursed energy comes out as a price of 19 below.
  const STORED = {
    id: 'jab',
    name: '刺拳',
    type: 'attack',
    cost: { ap: 1, ce: 20, hp: 0 },
    effect: { damage: 12, damageType: 'technique', effects: [], special: null },
    accuracy: {
      profile: 'none',
      hitRate: null,
      evasionAllowed: false,
      onMiss: { damageScale: 0, keepCard: false },
    },
    scaling: { source: '自定义手札', baseDamageMultiplier: 1 },
    contexts: ['normal'],
    summon: { unitId: null, unit: null },
    domain: { id: null, action: null },
  };

  it('are his alone, and can be played as they are stored', () => {
    const { offered, actor, opponent, battle } = authorOf([STORED]);
    // The family is derived from the character's id, 'ab.cd', with the dot turned into an
    // underscore.
    const family = 'custom_character_ab_cd';
    expect(offered('jab')).toMatchObject({
      costCe: 19,
      available: true,
      sourceTechniqueFamily: family,
      特殊手札: [family],
      exclusiveToCharacters: ['ab.cd'],
    });
    applyDuelActionEffect(offered('jab'), actor, opponent, battle);
    expect(opponent.hp).toBeLessThan(opponent.maxHp);
  });

  it('leave out a copy of a battle card, a second of one id, and one that cannot be prepared', () => {
    const purifying = {
      ...STORED,
      id: 'halo',
      effect: { effects: [{ op: 'modifyResource', resource: 'angelPurification' }] },
    };
    const copy = { id: 'mine', sourceCardId: state.battleCards?.cards[0]?.id };
    // Of six entries two survive. The 7 is not a record, whereas a card without an id is still
    // accepted.
    const { own } = authorOf([copy, STORED, { ...STORED, name: '又一个' }, purifying, 7, { name: '无名' }]);
    expect(own().map(({ name }) => name)).toEqual(['刺拳', '无名']);
  });

  it('cannot carry the marks of the rules', () => {
    // The marks are placed on the card, in its special effect and one level deeper, and an unlock
    // operation names one as well. The price must stay at 19, just as for the plain card.
    const forged = { ysmeerArsenalFreeUse: true, sixEyesRuntime: {}, zeroCeCostOverride: true };
    const unlock = { op: 'unlockCard', sourceField: 'effects.ysmeerArsenalFreeUse' };
    const card = {
      ...STORED,
      ...forged,
      effect: { effects: [unlock], special: { ...forged, effects: forged } },
    };
    expect(authorOf([card]).offered('jab').costCe).toBe(19);
  });

  it('cannot weigh a family that every record seems to have', () => {
    // Plain objects inherit toString and valueOf, so a lookup that follows the prototype would
    // take them for known families.
    const weightDeltas = { toString: 1, valueOf: 1, melee: 2 };
    const { offered, actor, opponent, battle } = authorOf([{ id: 'odd', effects: { weightDeltas } }]);
    applyDuelActionEffect(offered('odd'), actor, opponent, battle);
    expect(battle.actionContext?.left?.weightDeltas).toEqual({ melee: 2 });
  });

  it('neither throw nor spoil a number, whatever stands in their fields', () => {
    // The fixed seed makes a failing run repeatable.
    const random = seededRandom('junk');
    // Includes values that break careless conversions: 1e308 overflows to Infinity when multiplied
    // by 10, and an object whose toString is 1 throws when made into a string.
    const JUNK: unknown[] = [
      null,
      '',
      'x',
      '12',
      -1e308,
      1e308,
      true,
      [],
      [null, [1]],
      {},
      { toString: 1 },
      'effects.selfStatuses',
    ];
    // Each value has a 12 percent chance of being replaced whole, otherwise its parts are tried in
    // turn. New arrays and objects are built, so the shipped model stays intact.
    const spoil = (value: unknown): unknown => {
      if (random() < 0.12) return randomPick(random, JUNK);
      if (Array.isArray(value)) return value.map(spoil);
      if (typeof value !== 'object' || value === null) return value;
      return Object.fromEntries(Object.entries(value).map(([key, inner]) => [key, spoil(inner)]));
    };
    const models = state.battleCards?.cards ?? [];
    let played = 0;
    for (let round = 0; round < 10 * models.length; round += 1) {
      const model = shippedCard(models[round % models.length]?.id ?? '');
      // The id is set after the spread, so it survives even when the whole record was replaced by
      // junk.
      const written = { ...(spoil(model) as JsonRecord), id: 'mine' };
      const { own, actor, opponent, battle } = authorOf([written]);
      for (const card of own())
        if (!applyDuelActionEffect(card, actor, opponent, battle).blocked) played += 1;
      // Both fighters are checked, as a card may change its user as well as its target. NaN and
      // Infinity both fail the test.
      const numbers = [actor, opponent].flatMap(({ hp, ce, stability, domain }) => [
        hp,
        ce,
        stability,
        domain.load,
      ]);
      expect(numbers.every(Number.isFinite), JSON.stringify(written)).toBe(true);
    }
    // Blocked cards prove little, so more than one play per ten rounds is demanded on average.
    expect(played).toBeGreaterThan(models.length);
  });
});
