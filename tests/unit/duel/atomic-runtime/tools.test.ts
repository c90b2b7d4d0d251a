/*
 * Plays written effects one card at a time and reads the outcome from the fighters, the hand, the
 * log and the stored effect state. Each test starts its own battle, and successive `play` calls
 * within it build on what the earlier ones left behind. Cards are played for the left side unless
 * another is named. Time does not pass by itself: a test moves `battle.round`, or reads through a
 * copy of the battle that carries another round. The shipped data is loaded once for all of them.
 */
import { describe, expect, it } from 'vitest';
import { getStoredCardTemplates } from '../../../../game/duel/actions/card-templates.ts';
import { defineCardCounters } from '../../../../game/duel/atomic-runtime/card-counters.ts';
import {
  getFormalCopyTechniqueTagPool,
  isFormalCopyTechniqueTag,
} from '../../../../game/duel/atomic-runtime/tools/borrowing.ts';
import { getCustomAtomicControllerSide } from '../../../../game/duel/atomic-runtime/tools/delegations.ts';
import { ensureCounter } from '../../../../game/duel/counters/state.ts';
import { getCustomAtomicState } from '../../../../game/duel/field/atomic-state.ts';
import { getExplicitDuelDistanceRange } from '../../../../game/duel/field/distance.ts';
import { getActiveTemporaryTechniqueGrants } from '../../../../game/duel/field/grants.ts';
import { getActiveDuelIncomingHpStatusScale } from '../../../../game/duel/field/status-scales.ts';
import { getActorFeatureSnapshot } from '../../../../game/duel/fighters/snapshot.ts';
import { newBattle, newFighter } from '../battle.ts';
import { loadShippedDuel } from '../shipped.ts';
import { cardWith, pick, play, use } from './play.ts';

loadShippedDuel();

const atOpponent = { target: 'opponent' };

/**
 * `me` and `foe` are the live resource objects of the battle, so they show each change without
 * being fetched again.
 */
function begin(changes?: Parameters<typeof newBattle>[0]) {
  const battle = newBattle(changes);
  return { battle, me: battle.resourceState.p1, foe: battle.resourceState.p2 };
}

describe('resources and statuses', () => {
  // Resources start at 100. A flat -10 and a tenth of the maximum add up to -20, leaving 80 HP,
  // and a quarter of the current CE leaves 75. Gains stop at the top, which is 100 for HP and 1
  // for stability. A domain load of 40 also sets the meltdown risk to 0.4.
  it.each([
    [{ resource: 'hp', amount: -10, basis: 'max', ratio: -0.1 }, { hp: 80 }],
    [{ resource: 'ce', basis: 'current', ratio: -0.25 }, { ce: 75 }],
    [{ resource: 'hp', amount: 30 }, { hp: 100 }],
    [{ resource: 'stability', amount: 0.8 }, { stability: 1 }],
    [{ resource: 'domainLoad', amount: 40 }, { domain: { load: 40, meltdownRisk: 0.4 } }],
  ])('adjusts %j', (params, after) => {
    const { battle, foe } = begin();
    play(battle, [use('adjust_resource', params, atOpponent)]);
    expect(foe).toMatchObject(after);
  });

  // The status first has value 3 for 5 rounds, then comes again with 1 for 2. "refresh" takes the
  // new pair, "add" sums the values to 4 and keeps the longer time, and "max" keeps the larger of
  // each. In all three cases a single status remains.
  it.each([
    ['refresh', 1, 2],
    ['add', 4, 5],
    ['max', 3, 5],
  ])('stacks by "%s"', (stacking, value, rounds) => {
    const { battle, me } = begin();
    play(battle, [
      use('add_status', { statusId: 'a', value: 3, rounds: 5 }),
      use('add_status', { statusId: 'a', value: 1, rounds: 2, stacking }),
    ]);
    expect(me.statusEffects).toMatchObject([{ value, rounds, category: '增益状态' }]);
  });

  // Everything is counted from round 2. Two rounds starting next round end at 2 + 1 + 2 = 5, and
  // `expiresAfterRounds` takes precedence over `rounds`, giving 2 + 1 + 4 = 7.
  it.each([
    [{ rounds: 2, durationStartsNextRound: true }, { expiresRound: 5 }],
    [{ rounds: 2, durationStartsNextRound: true, expiresAfterRounds: 4 }, { expiresRound: 7 }],
    [
      { activationDelayRounds: 2, rounds: 2 },
      { triggerRound: 5, rounds: 3 },
    ],
    [
      { opponentSelectedTag: ' GUARD', roundsOnOpponentSelected: 3 },
      { rounds: 3, category: '减益状态' },
    ],
  ])('times a status %j', (params, status) => {
    const { battle, foe } = begin({ round: 2 });
    // The opponent's selection must be in place before the card is played, because the last case
    // reads it. " GUARD" finds "Guard", so spaces and case do not count.
    pick(battle, 'right', { id: 'block', tags: ['Guard'] });
    play(battle, [use('add_status', params, atOpponent)]);
    expect(foe.statusEffects).toMatchObject([status]);
  });

  // A missed card drops what targets the enemy, and deferring it to the turn's end does not save
  // it. `applyOnMiss` keeps an effect and gives it `roundsOnMiss`, here 4, but it does not make an
  // on-hit trigger fire. The on-miss effect on the fighter himself runs for its ordinary single
  // round.
  it('loses on a miss what is aimed at the enemy, unless its author says otherwise', () => {
    const { battle, me, foe } = begin();
    const add = (statusId: string, rest: object, applyOnMiss = false) =>
      use('add_status', { statusId, applyOnMiss, roundsOnMiss: 4 }, rest);
    const effects = [
      add('lost', atOpponent),
      add('late', { ...atOpponent, trigger: 'turn-end' }),
      add('hit', { ...atOpponent, trigger: 'on-hit' }, true),
      add('kept', atOpponent, true),
      add('own', { trigger: 'on-miss' }),
    ];
    play(battle, effects, { missed: true });
    expect(foe.statusEffects).toMatchObject([{ id: 'kept', rounds: 4 }]);
    expect(me.statusEffects).toMatchObject([{ id: 'own', rounds: 1 }]);
  });

  it('computes a status, changes it, and uses it up', () => {
    const { battle, me } = begin();
    const statusId = 'edge';
    // The scale is computed from CE as 100 × 0.02 = 2. Changing the status afterwards moves
    // `value` to 3 and leaves the computed scale alone.
    play(battle, [
      use('add_computed_status', { statusId, field: 'outgoingScale', sourceA: 'self.ce', multiplier: 0.02 }),
      use('modify_status', { statusId, amount: 2, rounds: 3 }),
    ]);
    expect(me.statusEffects).toMatchObject([{ outgoingScale: 2, value: 3, rounds: 3 }]);
    // The requirement is met first and the status is removed afterwards, so this card still plays.
    play(battle, [use('require_status', { statusId, consumeAfterUse: true })]);
    expect(me.statusEffects).toEqual([]);
  });

  it('sets the distance and shakes off what held the fighter', () => {
    const { battle, me } = begin();
    me.statusEffects.push({ id: 'held' }, { id: 'calm' });
    // The range is trimmed and lower-cased, and the ids to clear come as one comma-separated
    // string. Only ids that were present are reported as cleared. The result is read from
    // `runtime.pre`, since this effect runs before the post stage that fills `results`.
    const { runtime } = play(battle, [
      use('set_combat_range', { range: ' Far', clearStatusIds: 'held, other' }),
    ]);
    expect(runtime.pre[0]?.result).toMatchObject({
      fromRange: 'unknown',
      toRange: 'far',
      clearedStatusIds: ['held'],
    });
    expect([getExplicitDuelDistanceRange(battle), me.statusEffects]).toEqual(['far', [{ id: 'calm' }]]);
  });
});

describe('counters', () => {
  const heat = { counterId: 'heat' };

  // A value of 9 is cut to the cap of 4 before 3 is taken away, which leaves 1; cutting only the
  // display would have left 6. Consuming without an amount empties the counter, and its status
  // goes with it.
  it('shows the true value when it falls, and nothing at 0', () => {
    const { battle, me } = begin();
    play(battle, [
      use('set_counter', { ...heat, value: 9, max: 4, label: '热' }),
      use('adjust_counter', { ...heat, amount: -3 }),
    ]);
    expect(me.statusEffects).toMatchObject([
      { id: 'customAtomicCounter:heat', label: '热', value: 1, max: 4 },
    ]);
    play(battle, [use('consume_counter', heat)]);
    expect(me.statusEffects).toEqual([]);
  });

  // The delay of 1 and duration of 1 open the window in round 1 alone, and outside it the scale is
  // a neutral 1. Inside, the first modifier gives 1 + 0.1 × 5 = 1.5. The total of 7.5 is five
  // times that, so the second modifier counts too, but not with the full 1 + 9 × 5 = 46.
  it('acts on the damage taken only inside its window', () => {
    const { battle, me } = begin();
    const modifier = { ...heat, offset: 1, perCounter: 0.1 };
    play(battle, [
      use('set_counter', { ...heat, value: 5, activationDelayRounds: 1, durationRounds: 1 }),
      use('register_counter_modifier', modifier),
      use('register_counter_modifier', { ...modifier, perCounter: 9 }),
    ]);
    // The round is changed on shallow copies, so the battle itself stays where it was.
    const scales = [0, 1, 2].map((round) => getActiveDuelIncomingHpStatusScale(me, { ...battle, round }));
    expect(scales).toEqual([1, 7.5, 1]);
  });

  it('takes name and cap from the cards that touch it, for this fighter and this battle only', () => {
    const smoke = { namespace: 'custom', counterId: 'smoke', label: '烟尘' };
    // The default profile is spread first, so only the custom cards differ from an ordinary
    // fighter.
    const withCard = (side: 'left' | 'right', ...effectTools: object[]) =>
      newFighter(side, {
        characterCardProfile: {
          ...newFighter(side).characterCardProfile,
          customHandCards: [{ effectTools }],
        },
      });
    const battle = newBattle({
      left: withCard(
        'left',
        use('adjust_counter', { ...smoke, amount: 1, max: 3 }),
        use('adjust_counter', { namespace: 'miracles', counterId: 'stockpile', max: 99 }),
      ),
      right: withCard('right', use('adjust_counter', { ...smoke, amount: 1, max: 9 })),
    });
    // Has to run before the counters are touched, since it is what reads name and cap from the
    // cards. Adding 50 then stops at the left side's 3, while the right side keeps its own cap of
    // 9. The card asking for 99 does not raise the cap of 3 in the "miracles" namespace, and a
    // battle without such cards falls back to the id and 9999.
    defineCardCounters(battle);
    play(battle, [use('adjust_counter', { ...smoke, amount: 50 })]);
    expect(ensureCounter(battle, 'left', 'custom', 'smoke')).toMatchObject({
      label: '烟尘',
      value: 3,
      max: 3,
    });
    expect(ensureCounter(battle, 'right', 'custom', 'smoke').max).toBe(9);
    expect(ensureCounter(battle, 'left', 'miracles', 'stockpile').max).toBe(3);
    expect(ensureCounter(newBattle(), 'left', 'custom', 'smoke')).toMatchObject({
      label: 'smoke',
      max: 9999,
    });
  });

  // These names are found on every plain object. Assigning to `__proto__` the ordinary way would
  // set a prototype and store no entry at all.
  it.each(['__proto__', 'constructor', 'toString'])(
    'counts under the name %s like under any other',
    (name) => {
      const { battle } = begin();
      const add = use('adjust_counter', { counterId: name, amount: 2 }, { id: name });
      play(battle, [
        add,
        use('register_counter_modifier', { counterId: name }, { id: name }),
        use('branch_on_value', {}, { id: name }),
        use('grant_temporary_technique_tag', { slotId: name }),
      ]);
      // The round trip through JSON keeps only own entries. The counter must therefore come back
      // with its 2, so that adding 2 more gives 4.
      const sent = JSON.parse(JSON.stringify(getCustomAtomicState(battle)));
      expect(play({ ...battle, customAtomicState: sent }, [add]).results).toMatchObject([{ value: 4 }]);
      // Exactly one key per record shows that the entry was stored under the given name and that
      // nothing else slipped in.
      for (const record of [sent.counterModifiers.left, sent.branches, sent.temporaryTechniqueTags.left])
        expect(Object.keys(record)).toHaveLength(1);
    },
  );

  // The stored state has no right side, no timers and no grants. Playing a card fills these in and
  // still counts on from the saved value, 2 + 1 = 3.
  it('mends a record that lost its empty parts', () => {
    const counters = { left: { heat: { id: 'heat', label: '热', value: 2, max: 9 } } };
    const battle = newBattle({ customAtomicState: JSON.parse(JSON.stringify({ counters })) });
    expect(play(battle, [use('adjust_counter', { ...heat, amount: 1 })]).results).toMatchObject([
      { value: 3 },
    ]);
    expect(battle.customAtomicState).toMatchObject({ timers: [], temporaryTechniqueTags: { right: {} } });
  });
});

describe('what waits', () => {
  // The parameters of the scheduled tool sit beside those of the timer. No resource is named, and
  // the tests below show that the 30 comes off HP.
  const bomb = use(
    'schedule_effect',
    { timerId: 'bomb', label: '引信', delayRounds: 2, scheduledTool: 'adjust_resource', amount: -30 },
    atOpponent,
  );

  // Set in round 3 with a delay of 2, the timer is due in round 5. It counts down and fires even
  // when the other side plays, and its target is still judged from its owner: the right side acts,
  // yet the right side loses the 30 HP.
  it("counts a timer down and fires it in its turn, before whoever's card comes first", () => {
    const { battle, me, foe } = begin({ round: 3 });
    play(battle, [bomb]);
    expect(me.statusEffects).toMatchObject([{ label: '引信（2回合）', value: 2 }]);
    battle.round = 4;
    expect(play(battle, [], { side: 'right' }).timers).toEqual([]);
    expect(me.statusEffects).toMatchObject([{ label: '引信（1回合）', value: 1 }]);
    battle.round = 5;
    expect(play(battle, [], { side: 'right' }).timers).toMatchObject([{ timerId: 'bomb' }]);
    expect([foe.hp, me.hp, me.statusEffects, battle.resourceLog[0]?.detail]).toEqual([
      70,
      100,
      [],
      '预约效果「引信」发动。',
    ]);
  });

  // The label given here is only the generic word for a scheduled effect, so it counts as no name
  // and the log falls back to the timer's id.
  it('is told by its id while its author has given it no name of its own', () => {
    const { battle } = begin();
    play(battle, [{ ...bomb, params: { ...bomb.params, label: '预约效果', delayRounds: 1 } }]);
    battle.round += 1;
    play(battle, []);
    expect(battle.resourceLog[0]?.detail).toBe('预约效果「bomb」发动。');
  });

  // The owner's first advance takes the timer from 2 to 1, and its status then shows the id. The
  // other side's advance and cancel find nothing of theirs, so the foe still has 100 HP. The
  // owner's second advance sets it off for 30. The last card schedules and cancels in one go,
  // leaving neither timer nor status, and HP stays at 70.
  it('lets only its owner advance or cancel a timer', () => {
    const { battle, me, foe } = begin();
    const advance = use('advance_timer', { timerId: 'bomb' });
    play(battle, [bomb, advance]);
    expect(me.statusEffects).toMatchObject([{ label: 'bomb（1回合）', value: 1 }]);
    play(battle, [advance, use('cancel_timer', { timerId: 'bomb' })], { side: 'right' });
    expect(foe.hp).toBe(100);
    play(battle, [advance]);
    play(battle, [bomb, use('cancel_timer', { timerId: 'bomb' })]);
    expect([foe.hp, battle.customAtomicState?.timers, me.statusEffects]).toEqual([70, [], []]);
  });

  it("runs a turn-end effect after its own side's last card", () => {
    const { battle, me } = begin();
    // With `selectedLast` false the effect is stored and not run. The opponent's turn leaves it
    // waiting, the owner's next card runs it, and the one after that must not repeat it: 95 CE,
    // not 90.
    play(
      battle,
      cardWith(
        [use('adjust_resource', { resource: 'ce', amount: -5 }, { id: 'debt', trigger: 'turn-end' })],
        { selectedLast: false },
      ),
    );
    play(battle, [], { side: 'right' });
    expect(me.ce).toBe(100);
    play(battle, []);
    play(battle, []);
    expect([me.ce, battle.resourceLog[0]?.detail]).toEqual([95, '回合结束效果「debt」发动。']);
  });

  // Three rounds from round 4 cover 4, 5 and 6, so in round 7 the right side controls itself
  // again. The status disappears only when a card is played in that round, because reading the
  // controller does not clear it.
  it('delegates for so many turns, this one included', () => {
    const { battle, foe } = begin({ round: 4 });
    play(battle, [use('delegate_control', { rounds: 3 }, atOpponent)]);
    expect([4, 6, 7].map((round) => getCustomAtomicControllerSide({ ...battle, round }, 'right'))).toEqual([
      'left',
      'left',
      'right',
    ]);
    expect(foe.statusEffects).toMatchObject([{ label: '控制权委托', rounds: 3 }]);
    battle.round = 7;
    play(battle, []);
    expect(foe.statusEffects).toEqual([]);
  });
});

describe('hands and units', () => {
  // Granting a card that is already held reports success but adds no second copy, while an unknown
  // id is refused. The transformation then swaps the held card for the other template.
  it('grants a card once, and turns it into another', () => {
    const { battle } = begin();
    const [first, second] = getStoredCardTemplates();
    const grant = use('grant_card', { cardId: first?.cardId });
    expect(
      play(battle, [grant, grant, use('grant_card', { cardId: 'nothing' })]).results.map(
        (result) => 'granted' in result && result.granted,
      ),
    ).toEqual([true, true, false]);
    expect(battle.handState.left.cards).toHaveLength(1);
    expect(
      play(battle, [use('transform_card', { cardId: first?.cardId, replacementCardId: second?.cardId })])
        .results,
    ).toMatchObject([{ removed: 0 }]);
    expect(battle.handState.left.cards).toMatchObject([{ cardId: second?.cardId }]);
  });

  // Both cards share the id "a", so only the instance id tells them apart. The order matters: the
  // second attempt on "1" fails because the first has already moved it to the discard pile.
  it('discards one physical card, but no permanent one', () => {
    const { battle } = begin();
    battle.handState.left.cards = [
      { id: 'a', cardInstanceId: '1' },
      { id: 'a', cardInstanceId: '2', retainedPermanent: true },
    ];
    const { results } = play(
      battle,
      ['', '1', '1', '2'].map((cardInstanceId) => use('discard_card', { cardInstanceId })),
    );
    expect(results).toMatchObject([
      { reason: 'cardInstanceId-required' },
      { discarded: true },
      { reason: 'cardInstanceId-not-in-hand' },
      { reason: 'permanent-card' },
    ]);
    expect(battle.handState.left.discardPile).toMatchObject([
      { actionId: 'a', reason: 'atomic-discard-card' },
    ]);
  });

  it('summons a unit, changes it, and may summon it again once it is gone', () => {
    const { battle } = begin();
    const summonId = 'dog';
    // The requirement comes first and blocks the whole card, so the summon beside it cannot put a
    // second unit on the field.
    const call = [
      use('require_summon', { summonId, presence: 'absent' }),
      use('summon_unit', { summonId, name: '纸犬', maxHp: 40, attack: 9, defense: 2 }),
    ];
    play(battle, call);
    // HP falls to 40 - 15 = 25, attack rises to 10, and defence stops at 0 instead of reaching -3.
    // The destroy effect looks on the opponent's side, so the caller's unit of the same id
    // survives.
    play(battle, [
      use('update_summon', { summonId, hpDelta: -15, attackDelta: 1, defenseDelta: -5 }),
      use('destroy_summon', { summonId }, atOpponent),
    ]);
    expect(battle.battlefieldUnits).toMatchObject([
      {
        name: '纸犬',
        active: true,
        hp: 25,
        damage: 10,
        unitStats: { block: 0 },
        zoneLabel: '召唤物区',
        maintenanceCeCost: 0,
      },
    ]);
    expect(play(battle, call).runtime.reason).toBe('所需召唤单位已在场');
    // A recalled unit stays in the list as inactive. The requirement of absence therefore has to
    // look at active units, or the second call would be blocked.
    play(battle, [use('recall_summon', { summonId })]);
    play(battle, call);
    expect(battle.battlefieldUnits).toMatchObject([
      { active: false, removedReason: 'custom-atomic-recall' },
      { hp: 40 },
    ]);
  });
});

describe('borrowed techniques', () => {
  // `params` is spread last, so a test can replace the source or the slot.
  const borrow = (params: object) => [
    use('grant_temporary_technique_tag', { source: 'opponent', slotId: 'copy', ...params }),
  ];
  const against = (...specialHandTags: string[]) =>
    begin({ round: 4, right: newFighter('right', { specialHandTags }) });

  // Two turns from round 4 are 4 and 5, or 5 and 6 when the loan starts next turn. Of the
  // opponent's two tags only ten_shadows can be lent, so the outcome does not hang on chance.
  it.each([
    [false, [true, true, false, false]],
    [true, [false, true, true, false]],
  ])('holds for two turns (starting next turn: %s)', (durationStartsNextRound, held) => {
    const { battle, me } = against('ten_shadows', 'cursed_tool_user');
    play(battle, borrow({ durationRounds: 2, durationStartsNextRound }));
    // Unlike a read through a copy, this moves the battle's own round, so the rounds are asked in
    // rising order. No status of the loan is left after the last one.
    const holds = (round: number) =>
      getActorFeatureSnapshot(me, Object.assign(battle, { round })).explicitSpecialHandTags.includes(
        'ten_shadows',
      );
    expect([4, 5, 6, 7].map(holds)).toEqual(held);
    expect(me.statusEffects).toEqual([]);
  });

  it('picks the other of two, and takes back the cards of the first', () => {
    const { battle, me } = against('ten_shadows', 'limitless');
    const tagsHeld = () => getActiveTemporaryTechniqueGrants(me, battle).map(({ tag }) => tag);
    play(battle, borrow({}));
    const first = tagsHeld();
    // One card belongs to the slot that is about to be overwritten. It must leave both the hand
    // and the selection, or a card of the first technique could still be played after the
    // exchange.
    battle.handState.left.cards = [{ id: 'own' }, { id: 'lent', temporaryTechniqueSlot: 'copy' }];
    pick(battle, 'left', ...battle.handState.left.cards);
    play(battle, borrow({}));
    // Which technique comes first is not fixed, so the two are sorted. Both must appear, which
    // shows that the second loan passes over the one already held.
    expect([...first, ...tagsHeld()].sort()).toEqual(['limitless', 'ten_shadows']);
    expect([battle.handState.left.cards, battle.selectedHandActions.left]).toMatchObject([
      [{ id: 'own' }],
      [{ id: 'own' }],
    ]);
  });

  // Whether a technique can be borrowed depends on the borrower too: vondrecol is refused unless
  // he uses cursed tools, while limitless is open to a fighter without them. A refusal blocks the
  // whole card and gives a reason.
  it.each([
    ['star_rage', false, true],
    ['vondrecol', false, true],
    ['vondrecol', true, false],
    ['limitless', false, false],
  ])('is refused where no card would open: %s, used to tools: %s', (tag, usesCursedTools, blocked) => {
    const { battle, me } = against(tag);
    Object.assign(me, { characterCardProfile: { ...me.characterCardProfile, usesCursedTools } });
    const { runtime } = play(battle, borrow({}));
    expect(runtime).toMatchObject({ blocked, reason: blocked ? '对手没有可复制的正式术式' : '' });
  });

  it('lends at random only real techniques', () => {
    expect(getFormalCopyTechniqueTagPool()).toContain('limitless');
    expect(getFormalCopyTechniqueTagPool()).not.toContain('public_baseline');
    // Upper case, a card id, the tag for tools, a padded "none" and an empty string must all be
    // refused, so the filter has to leave nothing.
    expect(['YSMEER_RING', 'card_x', 'cursed_tools', ' none ', ''].filter(isFormalCopyTechniqueTag)).toEqual(
      [],
    );
  });
});
