/*
 * Plays the rules of the gauntlet on real battles between a picked team and the boss, in wheel and
 * in raid mode. The shipped duel data is loaded and the team picked once at the top; each test
 * then starts its own battle, sets HP, round or rng directly, and lets maybeResolveDuelBattle or
 * runDuelRound draw the consequences. In the resource state p1 is the challenger who stands, on
 * the left side, and p2 is the boss on the right. The last tests check the damage shares and the
 * record that a room sends.
 */
import { describe, expect, it } from 'vitest';
import { copyJson } from '../../../game/base/json.ts';
import { seededRandom } from '../../../game/base/random.ts';
import { updateDuelActionAvailability } from '../../../game/duel/battle/availability.ts';
import { maybeResolveDuelBattle, setDuelRound } from '../../../game/duel/battle/end-check.ts';
import { discardDuelCard, selectDuelCard } from '../../../game/duel/battle/moves.ts';
import { adjustCounter } from '../../../game/duel/counters/state.ts';
import { readAtomicCounterValue } from '../../../game/duel/field/atomic-counters.ts';
import { getCustomAtomicState } from '../../../game/duel/field/atomic-state.ts';
import { getActionId } from '../../../game/duel/hand-card.ts';
import { isDuelUnitAlive } from '../../../game/duel/resources/battlefield.ts';
import { buildDuelProfileCombatHooks } from '../../../game/duel/round/narration.ts';
import { runDuelRound } from '../../../game/duel/round/solo-round.ts';
import { addDuelScenario } from '../../../game/duel/scenario.ts';
import {
  type AtomicEffect,
  DUEL_SIDES,
  type DuelAction,
  type DuelActionResult,
  type DuelSide,
  type KarveltChallengeMode,
} from '../../../game/duel/types.ts';
import { buildKarveltMorvaneProfile, SLASH_GUARD } from '../../../game/gauntlet/boss.ts';
import type { GauntletBattle } from '../../../game/gauntlet/challenge.ts';
import {
  getKarveltActionRawDamageValue,
  recordKarveltRawDamage,
} from '../../../game/gauntlet/damage-shares.ts';
import { createKarveltGauntlet, readKarveltGauntlet } from '../../../game/gauntlet/record.ts';
import { findFighters } from '../../../scripts/duels/fighters.ts';
import { pickTeam, startGauntlet } from '../../../scripts/gauntlets/gauntlet.ts';
import { damageJson } from '../damage.ts';
import { newUnit } from '../duel/battle.ts';
import { loadShippedDuel } from '../duel/shipped.ts';

loadShippedDuel();
const team = pickTeam({ team: 'middling', seed: 1 });
/**
 * Just the first seat can be chosen; the rest stay those of the team, so team[1] is the next
 * challenger in every battle. The fixed seed makes a battle run the same way each time.
 */
const start = (mode: KarveltChallengeMode, first = '芬斯卓卡德（维林）') =>
  startGauntlet([...findFighters(first), ...team.slice(1)], mode, 'seed');
/**
 * The log holds the newest entry first, so it is turned round to read in the order of events.
 */
const titlesOf = ({ resourceLog }: GauntletBattle) => resourceLog.map(({ title }) => title).toReversed();
const guardOf = ({ resourceState }: GauntletBattle) =>
  resourceState.p2.statusEffects.find(({ id }) => id === SLASH_GUARD)?.value;

/**
 * The round is set one short, so that the next one played is the wanted turn. Bringing the boss to
 * 0 before the check then opens his second life with the attack announced for that turn.
 */
function secondLifeIn(turn: number, first?: string): GauntletBattle {
  const battle = start('wheel', first);
  setDuelRound(battle, turn - 1);
  battle.resourceState.p2.hp = 0;
  maybeResolveDuelBattle(battle);
  return battle;
}

const NO_EFFECT: AtomicEffect = {
  schema: 'vesk.atomic-effect.v2',
  id: 'later',
  tool: 'emit_battle_event',
  trigger: 'post-damage',
  target: 'self',
  when: [],
  params: {},
};

describe('the transitions', () => {
  // The limit is strict: exactly 150 HP is not yet low enough.
  it.each([
    [150, false],
    [149.9, true],
  ])('at %d HP the World Slash is granted: %s', (hp, isGranted) => {
    const battle = start('wheel');
    battle.resourceState.p2.hp = hp;
    maybeResolveDuelBattle(battle);
    expect(battle.karveltGauntlet.worldSlashGranted).toBe(isGranted);
  });

  it('goes on when both fall at once: the grant, a second life without the shield, the next challenger', () => {
    const battle = start('wheel');
    // Read before the check, because p1 is the next challenger afterwards. The damage taken must
    // come to the whole maximum of the fallen one.
    const { maxHp } = battle.resourceState.p1;
    battle.resourceState.p1.hp = 0;
    battle.resourceState.p2.hp = 0;
    maybeResolveDuelBattle(battle);
    expect(titlesOf(battle)).toEqual(['世界斩入手', '摩沃恩术式预兆', '第二命显现', '挑战者更替']);
    expect(battle.resourceState.p2.statusEffects.map(({ label }) => label)).toEqual([
      '卡维特第二命',
      '斩击护身·强化',
      '第二命斩击输出',
    ]);
    expect(battle).toMatchObject({
      resolved: false,
      resourceState: { p1: { name: team[1]?.name }, p2: { hp: 520 } },
      karveltGauntlet: { deaths: 1, totalDamageTaken: Math.round(maxHp) },
    });
  });

  it('gives a newcomer nothing that the fallen one had gathered, and leaves his wounds to the boss', () => {
    const battle = start('wheel');
    const counter = { namespace: 'custom', counterId: 'momentum' };
    const timer = (ownerSide: DuelSide, target: 'self' | 'opponent') => ({
      id: `${ownerSide} ${target}`,
      ownerSide,
      target,
      triggerRound: 9,
      effect: { ...NO_EFFECT, target },
    });
    for (const side of DUEL_SIDES) adjustCounter(battle, side, counter.namespace, counter.counterId, 4);
    const written = getCustomAtomicState(battle);
    written.counters.left.touch = { id: 'touch', label: '手感', value: 4, max: 4 };
    // What counts is whom a timer will strike. Left on self and right on opponent both aim at the
    // fallen challenger and go; left on opponent aims at the boss and stays, although its owner
    // has fallen.
    written.timers = [timer('left', 'self'), timer('left', 'opponent'), timer('right', 'opponent')];
    battle.specialConstitutionState = {
      left: { physicalAwakeningUsed: true },
      right: { morvaneAppealUsed: true },
    };
    battle.resourceState.p1.hp = 0;
    maybeResolveDuelBattle(battle);

    // The left counter falls to 0 with its owner, and the boss keeps his 4.
    expect(DUEL_SIDES.map((side) => readAtomicCounterValue(battle, side, counter))).toEqual([0, 4]);
    expect(readAtomicCounterValue(battle, 'left', { namespace: '', counterId: 'touch' })).toBe(0);
    expect(written.timers.map(({ id }) => id)).toEqual(['left opponent']);
    expect(battle.specialConstitutionState).toEqual({ left: {}, right: { morvaneAppealUsed: true } });
  });

  it('spends a press on a bound slash that is due, and sends in the next for whom it kills', () => {
    const battle = start('wheel');
    // A draw of 0 lies below the hit rate of 0.7, so the slash lands.
    battle.rng = () => 0;
    battle.karveltGauntlet.pendingBoundWorldSlash = {
      casterSide: 'right',
      targetSide: 'left',
      triggerTurn: 1,
      hitRate: 0.7,
      resolved: false,
    };
    // The press is used up by the slash: no round is played, the counter stays at 0, and the next
    // challenger stands ready.
    expect(runDuelRound(battle)).toBe('replaced');
    expect(battle).toMatchObject({
      round: 0,
      karveltGauntlet: { currentIndex: 1, pendingBoundWorldSlash: null },
    });
  });

  it('lets the allies of a raid strike once a turn, and hands command to the first who stands', () => {
    const battle = start('raid');
    const { damageBySlot } = battle.karveltGauntlet;
    // Slot 1 is out and slot 2 is hurt but standing, so command has to skip the one and pass to
    // the other with his 120 HP.
    Object.assign(damageBySlot[1] ?? {}, { defeated: true });
    Object.assign(damageBySlot[2] ?? {}, { hp: 120 });
    maybeResolveDuelBattle(battle);
    // Taken after the allies have struck. The second check falls in the same turn, so the boss
    // must not lose anything more.
    const bossHp = battle.resourceState.p2.hp;
    battle.resourceState.p1.hp = 0;
    maybeResolveDuelBattle(battle);
    // Slot 0 is the one in command, who has not attacked yet, and slot 1 is defeated; the other
    // three have struck.
    expect(damageBySlot.map(({ totalRawDamage }) => totalRawDamage > 0)).toEqual([
      false,
      false,
      true,
      true,
      true,
    ]);
    expect(battle).toMatchObject({
      resourceState: { p1: { hp: 120 }, p2: { hp: bossHp } },
      karveltGauntlet: { currentIndex: 2, deaths: 0 },
    });
  });
});

it('strikes the wounded alone with the World Slash, once, and only announces what follows', () => {
  const battle = start('wheel');
  battle.rng = () => 0.5;
  // The title has to end exactly so. A bound slash puts other characters between the colon and 世界斩
  // and is not counted.
  const slashes = () => titlesOf(battle).filter((title) => title.endsWith('手法：世界斩')).length;
  // The first number is the challenger's share of his maximum, the second the slashes seen so far.
  // At full HP nothing happens, at 40% the slash falls, and two more rounds with a wounded
  // challenger bring no second one.
  for (const [share, struck] of [
    [1, 0],
    [0.4, 1],
    [0.4, 1],
    [0.4, 1],
  ] as const) {
    // Fetched anew each round, since p1 may be the next challenger by now. The boss is set to 140
    // each time, which is below the 150 at which the slash is granted.
    const { p1, p2 } = battle.resourceState;
    p1.hp = p1.maxHp * share;
    p2.hp = 140;
    runDuelRound(battle);
    expect(slashes()).toBe(struck);
  }
  expect(battle.handState.right.cards.map(getActionId)).not.toContain('karvelt_world_slash');
  expect(battle.karveltGauntlet).toMatchObject({ currentIndex: 1, worldSlashUsed: true });
});

it('tells after each round of a raid all that the boss has lost in it, to the allies too', () => {
  const battle = start('raid');
  const { p2: boss } = battle.resourceState;
  for (let round = 1; round <= 4; round += 1) {
    // The last falls before his turn.
    if (round === 4) battle.resourceState.p1.hp = 1;
    const { hp } = boss;
    runDuelRound(battle);
    const { rightChange, leftDeeds = [], rightDeeds } = battle.lastRoundMemo ?? {};
    // The memo must match the difference over the whole round, allies included. A precision of 0
    // allows less than half a point, which leaves room for rounding.
    expect(rightChange?.hp).toBeCloseTo(boss.hp - hp, 0);
    expect(leftDeeds.at(-1)).toMatchObject({
      label: '协同攻击',
      outcome: expect.stringMatching(/^打掉\d+$/),
    });
    // A remainder under this name would mean that some of the boss's change was not put down to
    // any deed.
    expect(JSON.stringify(rightDeeds)).not.toContain('其他效果');
  }
  expect(battle.lastRoundMemo?.leftDeeds[0]?.label).toBe('来不及出手');
});

it('begins a new round with the next challenger, and tells no recovery of him', () => {
  const battle = start('wheel');
  // At 1 HP nearly any hit fells the first challenger. The limit of 30 keeps the test from running
  // on if none lands.
  for (let rounds = 0; battle.karveltGauntlet.currentIndex === 0 && rounds < 30; rounds += 1) {
    battle.resourceState.p1.hp = 1;
    runDuelRound(battle);
  }
  expect(battle.resourceState.p1.name).toBe(team[1]?.name);
  expect(battle.standingHand).toBeUndefined();
  // The newcomer's HP differs from that of the one who began the round. That difference must not
  // be told as a change, nor as recovery.
  expect(battle.lastRoundMemo).toMatchObject({ leftChange: { hp: 0, ce: 0 }, leftDelta: '刚刚上阵' });
  expect(JSON.stringify(battle.lastRoundMemo?.leftDeeds)).not.toContain('恢复');
});

describe('the second life', () => {
  it('has lost the ten shadows: no shikigami of the first guards him, and the challenger keeps his own', () => {
    const battle = start('wheel');
    // One unit on each side: the boss's must be gone when his second life begins, while the
    // challenger's lives on.
    battle.battlefieldUnits = [newUnit('right'), newUnit('left')];
    battle.resourceState.p2.hp = 0;
    maybeResolveDuelBattle(battle);
    expect(battle.battlefieldUnits.map(isDuelUnitAlive)).toEqual([false, true]);
  });

  // Four attacks take turns, so turn 9 brings back that of turn 5. The guard stands at 2.8; the
  // counter of turn 5 lowers it by a tenth to 2.52, that of turn 6 by a fifth to 2.24, and the
  // other two leave it and weaken the attack alone.
  it.each([
    [5, '解', { effects: { damageScale: 0.2 } }, 2.52],
    [6, '捌', { effects: { damageScale: 0.3 } }, 2.24],
    [7, '灶·开', { karveltForcedHitRate: 0.1 }, 2.8],
    [8, '束缚世界斩', { karveltForcedHitRate: 0, damage: 0, instantKillOnHit: false }, 2.8],
    [9, '解', { effects: { damageScale: 0.2 } }, 2.52],
  ])('announces in turn %d %s, once, and its counter blunts it', (turn, label, blunted, guard) => {
    // His own style is denied 防御构筑.
    const battle = secondLifeIn(turn, '瓦诺斯伊梅（0卷）');
    updateDuelActionAvailability(battle);
    const actionId = battle.karveltGauntlet.secondLifeIntent?.counterId ?? '';
    // A pending discard is paid first with any card but the counter, which has to stay in hand to
    // be chosen below. The ids are listed beforehand, because the hand shrinks during the loop.
    for (const id of battle.handState.left.cards.map(getActionId))
      if (battle.handState.left.pendingDiscardCount && id !== actionId) discardDuelCard(battle, id);
    expect(titlesOf(battle).filter((title) => title === '摩沃恩术式预兆')).toHaveLength(1);
    expect(selectDuelCard(battle, { actionId }).outcome).toBe('done');

    const seen: { attack?: DuelAction; guard?: number | undefined } = {};
    // Watches from inside the round: the boss's hit yields his blunted attack, and the
    // challenger's hit the guard at that moment. After the round the guard is back at 2.8, so it
    // could not be read then.
    const stopWatching = addDuelScenario({
      recordHit(action, { side }) {
        if (side === 'right') seen.attack = action;
        else seen.guard = guardOf(battle);
      },
    });
    runDuelRound(battle);
    // Ends the watching, so that later battles do not call it.
    stopWatching();
    expect(seen).toMatchObject({ attack: { label, ...blunted }, guard: expect.closeTo(guard) });
    expect([guardOf(battle), battle.karveltGauntlet.deaths]).toEqual([2.8, 0]);
  });
});

it.each([
  ['lands', { damageTarget: { type: 'character' } }, 60],
  ['is evaded', { evasion: { evaded: true } }, 0],
  ['meets a unit', { damageTarget: { type: 'unit' } }, 0],
])('counts a card that %s towards the share of the boss, or not', (_what, outcome, counted) => {
  // The two amounts differ on purpose: the share is taken from the 60 before scaling, not from the
  // 40 dealt.
  const result = { directDamageBeforeScale: 60, directDamage: 40, ...outcome } as DuelActionResult;
  expect(getKarveltActionRawDamageValue(result)).toBe(counted);
});

it('broadcasts each share of the boss once, and keeps the first of two equal hits', () => {
  const battle = start('wheel');
  // The two hits make 744, which is 60% of 1240. The first alone is 30% and passes 10 and 25, the
  // second passes 50; the newest broadcast stands in front. An equal hit does not displace the
  // earlier action as the greatest.
  recordKarveltRawDamage(battle, '先', 372);
  recordKarveltRawDamage(battle, '后', 372);
  const { damageBroadcasts, damageBySlot, maxRawDamageAction } = battle.karveltGauntlet;
  expect([
    damageBroadcasts.map(({ threshold }) => threshold),
    damageBySlot[0]?.percent,
    maxRawDamageAction,
  ]).toEqual([[50, 25, 10], 60, '先']);
});

// Both lives are tried, as the profile is built for a given life.
it.each([1, 2] as const)(
  'tells nothing of the remark that is the resource of the boss in life %d',
  (life) => {
    expect(buildDuelProfileCombatHooks(buildKarveltMorvaneProfile(life)).resource).toBe('');
  },
);

it('makes the boss tougher for a room, and reads the record that a room sends', () => {
  const made = createKarveltGauntlet({
    roster: team,
    challengeMode: 'raid',
    online: true,
    humanPlayerCount: 3,
  });
  // Three players give the factor 1.36, and 1240 × 1.36 = 1686.4 is rounded.
  expect(made.bossTotalHpBudget).toBe(1686);
  // The roster travels apart from the record, and the reader gets it as its second argument. Put
  // together again, both must equal what was made.
  const { roster, ...sent } = copyJson(made);
  expect(readKarveltGauntlet(sent, roster)).toEqual(made);

  // Returning undefined drops the key, so the damage falls on the record's other fields and not
  // inside the snapshots.
  const json = JSON.stringify(sent, (key, value) => (key === 'resourceSnapshot' ? undefined : value));
  const random = seededRandom(1);
  for (let trial = 0; trial < 100; trial += 1) {
    const damaged = damageJson(json, random);
    const read = readKarveltGauntlet(JSON.parse(damaged.json), roster);
    // A damaged record may be refused altogether. If it is accepted, all five slots must still
    // have a number as HP.
    if (read)
      expect(
        read.damageBySlot.map(({ hp }) => typeof hp),
        damaged.how,
      ).toEqual(Array(5).fill('number'));
  }
  // The five seats have the places 0 to 4, so 5 points past the last, and the record is refused
  // rather than corrected.
  expect(readKarveltGauntlet({ ...sent, currentIndex: 5 }, roster)).toBeUndefined();
});
