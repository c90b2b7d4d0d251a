/*
 * Checks one round of a duel in its steps: the weighted options are built, one is drawn, its hit
 * or miss is decided, its cost and damage change both sides, and the result adds points, upkeep
 * and a log line. Most tests set up a nearly blank battle, change the few values that matter and
 * start at the step in question, passing a chosen option straight on instead of drawing it. The
 * random source is fixed wherever a roll decides. Effects are read from the battle itself and from
 * its logs, where the newest entry stands first.
 */
import { describe, expect, it } from 'vitest';
import { createEmptyDuelActionContext } from '../../../../game/duel/resources/action-context.ts';
import { applyDuelEventResourceDelta } from '../../../../game/duel/round/event-delta.ts';
import { type EventAttack, resolveDuelEvasionCheck } from '../../../../game/duel/round/event-evasion.ts';
import { getDuelRoundEventOutputScale } from '../../../../game/duel/round/event-output.ts';
import { getDuelRoundFactors } from '../../../../game/duel/round/factors.ts';
import {
  pickDuelOpponentTactic,
  resolveDuelInitiativeContest,
} from '../../../../game/duel/round/initiative.ts';
import { buildDuelProfileCombatHooks } from '../../../../game/duel/round/narration.ts';
import { buildDuelRoundOptions, drawWeightedDuelOption } from '../../../../game/duel/round/options.ts';
import { applyDuelRoundResult } from '../../../../game/duel/round/round-result.ts';
import type {
  DuelBattle,
  DuelCharacterProfile,
  DuelEventKind,
  DuelRoundOption,
} from '../../../../game/duel/types.ts';
import { newBattle, newFighter } from '../battle.ts';
import { titlesOf } from '../domains/opening.ts';
import { loadShippedDuel } from '../shipped.ts';

// Loaded once for the file and not before each test, so tests should change their own battle and
// leave the shared data alone.
loadShippedDuel();

/**
 * A roll up to the hit rate hits. Zero is therefore a hit at any rate in these tests, and 0.99
 * lies above 0.94, the highest rate in the table below.
 */
const HIT = { rng: () => 0 };
const MISS = { rng: () => 0.99 };

function optionOf(battle: DuelBattle, kind: DuelEventKind): DuelRoundOption {
  // The left side stands before the right for each kind, so the first match is the left side's
  // option.
  const option = buildDuelRoundOptions(battle).find((candidate) => candidate.kind === kind);
  if (!option) throw new Error(`no ${kind} is in the draw`);
  return option;
}

/** Of the left side. */
function land(battle: DuelBattle, kind: DuelEventKind) {
  const { p1, p2 } = battle.resourceState;
  return applyDuelEventResourceDelta(optionOf(battle, kind), p1, p2, battle);
}

describe('the draw', () => {
  it('weighs two blank fighters alike', () => {
    const weights = buildDuelRoundOptions(newBattle()).map(({ weight }) => Number(weight.toFixed(2)));
    // Seven kinds come in pairs, left and then right, and equal fighters must weigh the same in
    // each pair. The single 7 at the end belongs to neither side.
    expect(weights).toEqual([8.78, 8.78, 4.7, 4.7, 5.5, 5.5, 3.4, 3.4, 0.6, 0.6, 3, 3, 0.8, 0.8, 7]);
  });

  it('lets a risky tactic backfire, and keeps a hopeless event', () => {
    const battle = newBattle({ selectedTactic: 'finish', opponentTactic: 'counter' });
    battle.resourceState.p1.statusEffects.push({ id: 'domainScriptNoCard' });
    const options = buildDuelRoundOptions(battle);
    // The ordinary draw has 15 options, so whatever stands behind them was added by the tactics: a
    // single event that the right side gains from the left side's risk.
    expect(options.slice(15)).toMatchObject([
      { actor: 'right', index: 15, weight: 6, detail: '岚 选择赌命收割时暴露节奏，霜用反制绕开主攻路线。' },
    ]);
    // The weight sinks from 0.6 to 0.05 and not to 0, so the event can still be drawn.
    expect(options[8]).toMatchObject({ kind: 'domain', actor: 'left', weight: 0.05 });
  });

  // A gap of 2 brings nothing yet, and one of 10 brings 1.4. The -0.22 is what the initiative of
  // this side amounts to without a comeback.
  it.each([
    [2, 0],
    [2.5, 0.45],
    [10, 1.4],
  ])('gives a side that trails by %d a comeback of %d', (rightScore, comeback) => {
    expect(getDuelRoundFactors(newBattle({ rightScore }), 'left').initiative).toBeCloseTo(comeback - 0.22);
  });

  it("leans on this round's cards and on statuses", () => {
    const battle = newBattle({
      actionContext: { left: { ...createEmptyDuelActionContext(1), weightDeltas: { melee: 2 } } },
    });
    battle.resourceState.p1.statusEffects.push(
      { id: 'techniqueImbalance' },
      { id: 'cursedToolConfiscated', value: 2 },
    );
    const factors = getDuelRoundFactors(battle, 'left');
    expect(factors.melee).toBe(2);
    // The sums are left unadded to show that the effects of the statuses pile up and do not
    // replace each other. The comparison is approximate because such sums are not exact in
    // floating point.
    expect(factors.technique).toBeCloseTo(-0.8 - 1.45 - 1.1);
    expect(factors.finisher).toBeCloseTo(-1.2 - 1.45 - 1.5);
    expect(factors.resource).toBeCloseTo(-0.6 - 2.1);
  });

  it('takes the earlier option on a boundary, and none from nothing', () => {
    const options = [{ weight: 1 }, { weight: 3 }];
    // The total weight is 4. A draw of 0.25 reaches 1, exactly the end of the first option, and
    // still takes it; 0.26 reaches 1.04 and takes the second.
    expect([0, 0.25, 0.26].map((draw) => drawWeightedDuelOption(options, () => draw)?.weight)).toEqual([
      1, 1, 3,
    ]);
    expect(drawWeightedDuelOption([{ weight: 0 }], () => 0)).toBeUndefined();
  });

  it('tells of a fighter in short phrases', () => {
    // A technique noted as unrecorded counts as none, so the domain becomes the primary phrase.
    // That one has 43 characters and is cut to 42 with dots behind it, and the line break in the
    // trait shrinks to one space.
    const hooks = buildDuelProfileCombatHooks({
      techniqueText: '术式未记录',
      domainProfile: '雪'.repeat(43),
      loadout: ['刀', ''],
      flags: ['soulDamage', 'techniqueDisruption'],
      innateTraits: ['怪 \n 力量'],
    });
    const domain = `${'雪'.repeat(42)}...`;
    expect(hooks).toMatchObject({
      technique: '',
      primary: domain,
      resource: '刀',
      counter: '术式干扰',
      body: '怪 力量',
    });
  });
});

// A phrase has to fit into a sentence, so explanations, ratings, remarks in brackets and all
// wordings of "nothing" are left out. What is missing is replaced by the next best: without
// technique and domain the loadout becomes primary. A domain described only by its traits has no
// name to show and is called 领域展开.
it.each<[string, Parameters<typeof buildDuelProfileCombatHooks>[0], object]>([
  [
    'that tells who he is',
    {
      techniqueText: '近身肉搏 / 拳头先到。 / 强度 B',
      innateTraits: [
        '近身肉搏',
        '体重秤站上去会报错',
        '耳朵很好',
        '没有力量',
        '体术差',
        '速度差。',
        '剑术天才',
        '没有',
      ],
      survivalRounds: 3,
    },
    { primary: '近身肉搏', rule: '剑术天才', body: '', defense: '耐活 3 回合' },
  ],
  [
    'without a technique',
    { techniqueText: '强度 无', domainProfile: '无', loadout: ['文德博'], externalResource: '无' },
    { technique: '', primary: '文德博', defense: '' },
  ],
  [
    'of somebody who has nothing, in whatever words',
    {
      techniqueText: '没有术式',
      domainProfile: '不懂领域展开',
      loadout: ['-'],
      innateTraits: ['没有术式', '无特质', 'none'],
    },
    { primary: '', rule: '', defense: '' },
  ],
  [
    'of an enemy without a name for it',
    { techniqueText: '无术式 / 只能使用基础牌。' },
    { technique: '', primary: '' },
  ],
  [
    'with asides',
    {
      domainProfile: '领域展开：杰索梅（封闭领域）、对手无法展开领域',
      innateTraits: ['天与咒缚（肉体强化型）'],
    },
    { defense: '杰索梅', body: '天与咒缚', rule: '天与咒缚' },
  ],
  [
    'with a sentence behind the name',
    { domainProfile: '领域展开:杰索梅。对手无法展开领域。' },
    { domain: '杰索梅' },
  ],
  [
    'of a life from the wheel',
    {
      techniqueText: '网站导出术式 / 无 / 强度 C',
      domainProfile: '领域展开：强控类、增幅自身、必中',
      externalResource: '存活到68年后 / 普通特级',
      innateTraits: ['六眼', '比较勤奋', '黑闪'],
    },
    { primary: '领域展开', resource: '', rule: '六眼、黑闪' },
  ],
])('a profile %s gives the sentence of a round only what can stand in it', (_, profile, hooks) => {
  expect(buildDuelProfileCombatHooks(profile)).toMatchObject(hooks);
});

describe('evading an event', () => {
  // The left side attacks and the right side defends with a fixed score of 6. The default battle
  // is made anew for each call, so checks do not share a log unless a test passes its own battle.
  function check(martial: number, changes: Partial<EventAttack> = {}, battle = newBattle()) {
    const { p1: actor, p2: opponent } = battle.resourceState;
    battle.left.raw.martialScore = martial;
    battle.right.raw.martialScore = 6;
    return resolveDuelEvasionCheck({ battle, actor, opponent, profile: 'melee', damage: 5, ...changes });
  }

  it.each([
    [0, 'melee', 0.25],
    [3.5, 'melee', 0.49],
    [8.5, 'melee', 0.86],
    [10, 'melee', 0.9],
    [10, 'technique_projectile', 0.94],
  ] as const)('a martial score of %d against 6 hits in %s at %d', (martial, profile, hitRate) => {
    expect(check(martial, { profile }).hitRate).toBe(hitRate);
  });

  it('counts cards and the statuses that are in force, and a roll at the rate hits', () => {
    const battle = newBattle({
      round: 3,
      actionContext: { right: { ...createEmptyDuelActionContext(3), evasionBonus: 10 } },
    });
    battle.resourceState.p2.statusEffects.push(
      { id: 'now', evasionBonus: 0.05, triggerRound: 3 },
      { id: 'later', evasionBonus: 0.2, triggerRound: 4 },
    );
    // The 10 from the cards comes to 0.10 and the active status adds 0.05; the one for round 4 is
    // not counted yet. Equal scores hit at 0.66, and less 0.15 that is 0.51.
    expect(check(6, {}, battle)).toMatchObject({ defenderEvasionBonus: 0.15, hitRate: 0.51 });
    expect(check(6, {}, newBattle({ rng: () => 0.66 })).evaded).toBe(false);
  });

  it('draws nothing where nothing can miss', () => {
    const battle = newBattle();
    expect([check(6, { damage: 0 }, battle), check(6, { profile: 'none' }, battle)]).toMatchObject([
      { checked: false },
      { checked: false },
    ]);
    // An unnecessary roll would use up a random number and shift all the later ones of a seeded
    // battle.
    expect(battle.randomLog).toEqual([]);
  });

  it("leaves nothing of an area attack on the amber's body, unless it is a sure hit", () => {
    const battle = newBattle();
    battle.resourceState.p2.statusEffects.push({ id: 'mythicalBeastAmber', evasionBonus: 0.1 });
    // The kind of attack is recognised from its label: the same attack leaves 0 on a miss, but
    // 0.45 if it is called a sure hit.
    const grazes = ['爆风', 'Sure-Hit'].map((label) =>
      check(6, { profile: 'technique_area', label }, battle),
    );
    expect(grazes.map(({ damageScaleOnMiss }) => damageScaleOnMiss)).toEqual([0, 0.45]);
  });
});

describe('an event that lands', () => {
  const sentBy = ({ resourceLog }: DuelBattle) => resourceLog[0]?.delta.damageMitigation;
  /** Under the balanced tactic, a blow leaves its attacker at 97 %. */
  const blowOf = (damage: number) => ({ incomingBeforeDefense: Number((damage * 0.97).toFixed(1)) });

  // Each row multiplies the plain damage of its kind by one factor. Paying 6 of 15 keeps 0.58 of
  // the technique: 16.16 × 0.58 × 0.97 is 9.09, told as 9.1. The jackpot protects the side that is
  // struck, while the other statuses sit on the attacker.
  it.each<[string, DuelEventKind, (battle: DuelBattle) => unknown, number]>([
    ['plainly', 'initiative', () => {}, 8.08],
    [
      'when 6 of 15 can be paid',
      'technique',
      ({ resourceState }) => Object.assign(resourceState.p1, { ce: 6 }),
      16.16 * 0.58,
    ],
    [
      'out of balance',
      'finisher',
      (b) => b.resourceState.p1.statusEffects.push({ id: 'techniqueImbalance' }),
      24.6 * 0.72,
    ],
    [
      'in a jackpot',
      'melee',
      (b) => b.resourceState.p2.statusEffects.push({ id: 'jackpotStateCandidate', value: 2 }),
      14.44 * 0.45,
    ],
    [
      'as an executioner',
      'counter',
      (b) => b.resourceState.p1.statusEffects.push({ id: 'executionStateCandidate' }),
      10.52 * 1.22,
    ],
  ])('strikes %s', (_, kind, arrange, damage) => {
    const battle = newBattle(HIT);
    // This has to come first, because the option is built from the battle as it stands when the
    // event lands.
    arrange(battle);
    land(battle, kind);
    expect(sentBy(battle)).toMatchObject(blowOf(damage));
  });

  it('shakes who cannot pay, which makes the recoil of a finisher worse', () => {
    const battle = newBattle(MISS);
    battle.resourceState.p1.ce = 6;
    // The energy is spent down to 0 and the recoil is suffered although the blow misses; the
    // opponent loses nothing.
    expect(land(battle, 'finisher')).toEqual({ actorHp: -2.7, actorCe: -6, opponentHp: 0, opponentCe: 0 });
    expect(battle.resourceState.p1).toMatchObject({
      stability: 0.465,
      statusEffects: [{ id: 'ceStrain', value: 16 }],
    });
    expect(battle.resourceLog[0]?.detail).toBe(
      '我方岚 咒力 -6；对方霜 体势 +0、咒力 +0。未命中！霜 完成闪避（命中率 66%，判定 99%）。',
    );
    expect(battle.evasionLog).toMatchObject([{ eventKind: 'finisher', opponentSide: 'right' }]);
    expect(battle.floatingCombatText).toMatchObject({ text: '未命中！', side: 'right' });
  });

  it('grazes with a technique that misses', () => {
    const battle = newBattle(MISS);
    expect(land(battle, 'technique').opponentCe).toBe(-1);
    // Unlike the finisher above, a missed technique still sends 0.18 of its damage: 16.16 × 0.18 ×
    // 0.97 is 2.82, told as 2.8.
    expect(sentBy(battle)).toMatchObject(blowOf(16.16 * 0.18));
  });

  it('splits a domain into three parts, of which a guard weakens one, and opens it', () => {
    const battle = newBattle({
      actionContext: { right: { ...createEmptyDuelActionContext(), sureHitScale: 0.5 } },
    });
    // The guard halves only the sure-hit part, so the whole is not halved: 3.036 + 4.272 + 2.5632
    // is 9.8712, which is 0.7648 of the unguarded 12.9071.
    land(battle, 'domain');
    // A domain of unknown form hits surely at 0.82.
    expect(battle.resourceLog[0]?.detail).toContain(
      '必中 6.0719、领域压制 4.272、手动攻击/环境 2.5632；反领域组件倍率 0.7648。',
    );
    expect(battle.resourceState.p1.domain.active).toBe(true);
  });

  it.each([true, false])('loads only a domain that is open (%s) with a counter', (active) => {
    const battle = newBattle();
    battle.resourceState.p2.domain.active = active;
    land(battle, 'counter');
    expect(battle.resourceState.p2.domain.load).toBe(active ? 12 : 0);
    expect(titlesOf(battle).includes('领域受扰')).toBe(active);
  });

  // A factor built up over several cards is reduced to its root: the cube root of 1.5 is 1.1447,
  // and that of 0.5 is 0.7937. The result is held between 0.72 and 1.18, which is why the square
  // root of 1.5, about 1.22, becomes 1.18. A factor of 0 counts as none and gives 1.
  it.each([
    [1.5, 2, 1.18],
    [1.5, 3, 1.1447],
    [0.5, 1, 0.72],
    [0.5, 3, 0.7937],
    [0, 1, 1],
  ])('spreads a factor of %d over %i cards', (outgoingScale, cards, scale) => {
    expect(getDuelRoundEventOutputScale({ outgoingScale, actionLabels: Array(cards).fill('牌') })).toBe(
      scale,
    );
  });
});

describe('the result of a round', () => {
  it('gives points, momentum and a line with the last residue', () => {
    const battle = newBattle({ momentum: 6 });
    // Half empty, so that there is room for the flow that the last line tells of; a full side
    // would regain nothing.
    battle.resourceState.p2.ce = 50;
    applyDuelRoundResult(battle, optionOf(battle, 'neutral'));
    expect(battle).toMatchObject({ round: 1, leftScore: 0.45, rightScore: 0.45, momentum: 6 });
    applyDuelRoundResult(battle, optionOf(battle, 'resource'));
    applyDuelRoundResult(battle, optionOf(battle, 'resource'));
    // The neutral event gave each side 0.45. The two resource events give the left side 2 points
    // each and bring its momentum from 6 to 8.
    expect(battle).toMatchObject({
      leftScore: 4.45,
      rightScore: 0.45,
      momentum: 8,
      resourceState: { round: 3 },
    });
    // The interference holds for the flow of the same round, and is gone after it.
    expect(battle.log[0]?.detail).toMatch(/^岚 调动.*多点压迫。 残秽记录：对方霜 回流 8.2 咒力/);
    // Nothing may be left over for the next round.
    expect(battle.resourceState.p2.statusEffects).toEqual([]);
  });

  it('melts down a domain that its upkeep has brought to the threshold', () => {
    const battle = newBattle();
    // One short of the threshold of 100, so the upkeep of this round is enough to reach it.
    Object.assign(battle.resourceState.p2.domain, { active: true, load: 99 });
    applyDuelRoundResult(battle, optionOf(battle, 'neutral'));
    expect(battle.resourceState.p2.domain.active).toBe(false);
    // Read from the end: the event comes first, then the upkeep of the domain, its collapse, and
    // last the flow, which the collapse has already cut off.
    expect(titlesOf(battle)).toEqual(['咒力回流断裂', '领域崩解 / 术式烧断', '领域维持', '互相试探']);
  });
});

describe('the opening of a round', () => {
  const axes = (body: number, vesk: number) => ({ axes: { body, vesk, insight: 0, build: 0 } });

  // The CPU plays the right side, so a left score means that it is behind. Being 2.1 behind in
  // round 3 calls for a finish, but in round 2 even 9 does not. The domain goes before a high
  // disruption score, and that before the jackpot. Half a point less body turns the assault into a
  // balanced tactic.
  it.each<[string, Partial<DuelCharacterProfile>, Partial<DuelBattle>?]>([
    ['finish', {}, { round: 3, leftScore: 2.1 }],
    ['technique', {}, { round: 2, leftScore: 9 }],
    ['domain', { flags: ['topDomain'], disruptionScore: 7 }],
    ['counter', { disruptionScore: 7, flags: ['jackpotSustain'] }],
    ['delay', { flags: ['trueYsmeerResource'] }],
    ['assault', axes(8.5, 7.5)],
    ['balanced', axes(8, 7.5)],
  ])('has the CPU take %s', (tactic, right, changes) => {
    expect(pickDuelOpponentTactic(newBattle({ right: newFighter('right', right), ...changes }))).toBe(tactic);
  });

  it('holds the contest once a turn', () => {
    const battle = newBattle({ opponentTactic: 'assault' });
    // The second call returns the very same result and ignores its new stake of 15. Otherwise a
    // side could raise its stake once the outcome is known.
    expect(resolveDuelInitiativeContest(battle)).toBe(resolveDuelInitiativeContest(battle, { left: 15 }));
    // The stakes are paid in body, 5 and 15 of 100, and only once despite two calls.
    expect([battle.resourceState.p1.hp, battle.resourceState.p2.hp]).toEqual([95, 85]);
    expect(battle.operations).toEqual(['initiative:1:left:5:right:15:first:right']);
    // The tie roll is drawn even though the stakes differ, so the number of draws does not depend
    // on them.
    expect(battle.randomLog).toMatchObject([{ label: 'initiativeTie:1' }]);
    expect(battle.resourceLog).toMatchObject([
      {
        title: '先手争夺：对方先攻',
        detail:
          '我方投入 5 体势，对方投入 15 体势；投入较高。先手本回合 CE 消耗-5%，后手本回合承伤-10%；投入体势不返还。',
      },
    ]);
  });
});
