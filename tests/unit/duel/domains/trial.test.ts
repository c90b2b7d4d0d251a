/*
 * Puts a trial through its life one call at a time, without settling rounds: a domain opens over
 * fixed hands, cards are played straight into the court, and the trial, the status marks and both
 * hands are read afterwards. Opening puts the hands aside and deals the court's cards; a verdict,
 * a meltdown or a closed domain gives them back, less what was confiscated. The kind of the
 * accused decides the starting evidence, the moves and the sentences. The trial object is live, so
 * tests also set its pressures directly to reach a boundary.
 */
import { beforeEach, expect, test } from 'vitest';
import { triggerDuelDomainMeltdown } from '../../../../game/duel/round/domain-load.ts';
import { getRunningTrial } from '../../../../game/duel/sub-phase.ts';
import { type Accused, buildDuelTrialTargetProfile } from '../../../../game/duel/sub-phases/accused.ts';
import { syncDuelTrialSubPhaseLifecycle } from '../../../../game/duel/sub-phases/lifecycle.ts';
import { getDuelActiveTrialContext } from '../../../../game/duel/sub-phases/trial-context.ts';
import type { DuelAction, DuelCharacterProfile, HandCard } from '../../../../game/duel/types.ts';
import { idsOf } from '../battle.ts';
import { fighter, loadShippedDuel, shippedBattle } from '../shipped.ts';
import { DEFENCE, HUMAN, handOf, JUDGE, marksOf, movesOf, openDomain, PROSECUTION, play } from './opening.ts';

const CURSE = 'selvique_velin';
const INCARNATED = 'niphra_corlandis';
/**
 * The three cards differ in what a confiscation can see: a technique by its cardType, a tool by
 * its tag, and the fist by neither, so no sentence below takes it.
 */
const FIST: HandCard = { id: 'fist', label: '打击' };
const TECHNIQUE: HandCard = { id: 'cut', label: '十划', cardType: 'technique' };
const TOOL: HandCard = { id: 'knife', label: '短刀', tags: ['咒具'] };

beforeEach(loadShippedDuel);

/**
 * The kind is stated outright on a human profile, so nothing else about the fighter differs from
 * kind to kind.
 */
const asKind = (trialSubjectType: string): DuelCharacterProfile => ({ ...fighter(HUMAN), trialSubjectType });

/**
 * Hands and status effects are set before the domain opens, since opening puts these cards aside.
 * With the effects cleared, later marks come from the trial alone. The returned trial is the one
 * the battle uses, so writing to it changes what the next card meets.
 */
function inCourt(accused: string | DuelCharacterProfile, cards = [FIST, TECHNIQUE], response?: DuelAction) {
  const battle = shippedBattle(JUDGE, accused);
  battle.resourceState.p2.statusEffects = [];
  battle.handState.left.cards = [FIST];
  battle.handState.right.cards = cards;
  openDomain(battle, response);
  const trial = getRunningTrial(battle);
  // An accused who cannot be tried ends here, so the test of the cursed object builds its battle
  // without this helper.
  if (!trial) throw new Error('no trial opened');
  return { battle, trial, judge: battle.resourceState.p1, accused: battle.resourceState.p2 };
}

// The kind can come from the profile's own words: 自我 beside 咒灵之躯 makes an instinct curse an
// intelligent one. A stated eligibility counts only where it fits: an entry for shikigami leaves a
// human at full, while default applies to him.
test.each<[Accused, string, string]>([
  [{ notes: '一把咒具' }, 'cursed_tool', 'object_confiscation'],
  [{ name: '岚', notes: '带着咒具和式神' }, 'human', 'full'],
  [{ name: '奎布瑞' }, 'shikigami', 'redirect_to_controller'],
  [{ innateTraits: ['咒灵之躯'] }, 'instinct_curse', 'exorcism_ruling'],
  [{ innateTraits: ['咒灵之躯', '自我'] }, 'intelligent_curse', 'partial'],
  [{ notes: '诅咒师，受肉术师' }, 'incarnated', 'partial'],
  [{ notes: '敦瓦蒂' }, 'cursed_object', 'none'],
  [{ name: '岚', trialSubjectType: 'robot' }, 'unknown', 'partial'],
  [{ name: '岚', trialEligibility: 'limited' }, 'human', 'partial'],
  [{ name: '岚', trialEligibility: { shikigami: 'none' } }, 'human', 'full'],
  [{ name: '岚', trialEligibility: { default: 'no_trial' } }, 'human', 'none'],
])('the court takes %o for %s, with the eligibility %s', (accused, trialSubjectType, trialEligibility) => {
  expect(buildDuelTrialTargetProfile(accused, {})).toMatchObject({ trialSubjectType, trialEligibility });
});

test("a card of the court keeps all that its domain's document says of it", () => {
  const { battle } = inCourt(HUMAN);
  const { profile } = battle.domainProfileStates.left ?? {};
  const [said] = profile?.domainActions ?? [];
  const [held] = battle.handState.left.cards;
  expect(said?.role).toBe('prosecution');
  // Relies on the hand keeping the document's order, as both sides take their first entry. The
  // tags stand after the spread, so they are expected in place of any in the document.
  expect(held).toMatchObject({ ...said, tags: ['审判'], domainRole: 'prosecution' });
});

const ESSENTIALS = ['present_evidence', 'rule_pressure', 'request_verdict'];

// After the kind come the evidence at the start, whether a verdict may be asked at once, and the
// moves of either side. In these rows 0.4 is not ready and 1.2 is.
test.each([
  ['human', 0, false, PROSECUTION, DEFENCE],
  ['intelligent_curse', 0.4, false, PROSECUTION, ['curse_argument', 'distort_residue', 'curse_pressure']],
  [
    'instinct_curse',
    1.2,
    true,
    PROSECUTION.filter((id) => id !== 'press_charge'),
    ['instinctive_struggle', 'curse_fluctuation', 'flee_exorcism'],
  ],
  ['shikigami', 1.4, true, ['controller_redirect', 'summon_suppression', ...ESSENTIALS], []],
  [
    'cursed_tool',
    1.8,
    true,
    ['object_confiscation', 'wielder_liability', 'tool_function_lock', ...ESSENTIALS],
    [],
  ],
])(
  'the trial of a %s begins at evidence %f',
  (kind, evidencePressure, verdictReady, prosecution, defence) => {
    const { battle, trial } = inCourt(asKind(kind));
    expect(trial).toMatchObject({ evidencePressure, verdictReady });
    expect([idsOf(movesOf(battle, 'left')), idsOf(movesOf(battle, 'right'))]).toEqual([prosecution, defence]);
    // Whose kind has no say holds the domain's cards.
    const held = defence.length > 0 ? defence : DEFENCE;
    // The judge holds the same cards against each kind; the narrowing happens in the moves.
    // Against an instinct curse, press_charge is in hand but is not a move.
    expect([handOf(battle, 'left'), handOf(battle, 'right')]).toEqual([PROSECUTION, held]);
  },
);

test('a cursed object is not tried, and keeps its hand', () => {
  const battle = shippedBattle(JUDGE, asKind('cursed_object'));
  battle.handState.right.cards = [FIST];
  openDomain(battle);
  expect([battle.domainSubPhase, handOf(battle, 'right')]).toEqual([null, ['fist']]);
  // No sub-phase exists, yet the context still records why there was no trial.
  expect(battle.domainTrialContext).toMatchObject({
    trialStatus: 'none',
    trialEndReason: 'ineligibleTarget',
  });
  expect(marksOf(battle.resourceState.p2)).toEqual(['trialTargetIneligibleCandidate']);
});

test('an answer weakens the trial without preventing it', () => {
  const { battle, trial, accused } = inCourt(CURSE, [], { id: 'domain_clash', label: '领域对抗' });
  expect(trial).toMatchObject({ trialStatus: 'weakened', evidencePressure: 0.1 });
  expect(accused.statusEffects).toMatchObject([{ id: 'trialRulePressure', value: 0.4 }]);
  const told = {
    trialStatus: 'weakened',
    responseStatus: { responseType: 'domain_clash', responseLabel: '领域对抗' },
  };
  expect(battle.domainTrialContext).toMatchObject(told);
  // With the stored context taken away, the same facts must be derived from what the battle still
  // holds.
  expect(getDuelActiveTrialContext({ ...battle, domainTrialContext: null })).toMatchObject(told);
});

// The numbers are differences, not totals. Denying tips over between 3.5 and 3.6: at 3.5 it takes
// 0.8 off the evidence, at 3.6 it backfires and adds 0.8, with 0.8 heavyVerdictRisk on top.
test.each([
  ['defend', 3, { evidencePressure: -1.2, defensePressure: 1, verdictReady: false }],
  ['deny_charge', 3.5, { evidencePressure: -0.8, defensePressure: 0.7, heavyVerdictRisk: 0 }],
  ['deny_charge', 3.6, { evidencePressure: 0.8, heavyVerdictRisk: 0.8, verdictReady: true }],
  ['remain_silent', 3, { defensePressure: 0.4, heavyVerdictRisk: -0.4, selfIncriminationRisk: -1.2 }],
  ['delay_trial', 3, { trialRound: 0 }],
])('the accused plays %s against evidence %f', (id, evidencePressure, change) => {
  const { battle, trial, judge } = inCourt(HUMAN);
  // Both risks start above what a card takes off, so no cut reaches zero: silence leaves 1.5 - 1.2
  // = 0.3 of the one and 1 - 0.4 = 0.6 of the other.
  Object.assign(trial, { evidencePressure, heavyVerdictRisk: 1, selfIncriminationRisk: 1.5 });
  const { load } = judge.domain;
  expect(play(battle, 'right', id)).toMatchObject({ trial: change });
  // A delay is paid for by the judge: the load of his domain rises by 5, while the other answers
  // leave it as it was.
  expect(judge.domain.load - load).toBeCloseTo(id === 'delay_trial' ? 5 : 0);
});

test('pressure and a partial trial take from a defence; who cannot defend is not heard', () => {
  const { battle, trial, accused } = inCourt(INCARNATED);
  // The same evidence at which a human's defend takes off 1.2 and gains 1. Here only 0.5 and 0.4
  // come of it.
  trial.evidencePressure = 3;
  accused.statusEffects.push({ id: 'trialRulePressure', value: 2, rounds: 1 });
  expect(play(battle, 'right', 'defend')).toMatchObject({
    trial: { evidencePressure: -0.5, defensePressure: 0.4 },
  });

  const mute = inCourt('krothub_frostrend');
  expect(play(mute.battle, 'right', 'instinctive_struggle')).toMatchObject({
    trial: { evidencePressure: -0.2 },
  });
  // Lends this accused the other one's cards, so the refusals below come from what he is and not
  // from a card missing in his hand.
  mute.battle.handState.right.cards.push(...battle.handState.right.cards);
  expect(play(mute.battle, 'right', 'defend')).toMatchObject({
    trial: { blocked: true, reason: 'cannotDefend' },
  });
  expect(play(mute.battle, 'right', 'remain_silent')).toMatchObject({
    trial: { reason: 'cannotRemainSilent' },
  });
  // The refused cards moved nothing: 1.2 at the start less 0.2 for the struggle is 1.
  expect(mute.trial).toMatchObject({ evidencePressure: 1, defensePressure: 0.2 });
});

const E = 'present_evidence';
/**
 * Four strengths of a case. THIN is compared by identity further down, so the table has to use
 * these very arrays and not equal copies.
 */
const [THIN, FAIR, STRONG, CRUSHING] = [['advance_trial'], [E, E], [E, E, 'advance_trial'], [E, E, E]];

// Only a STRONG case takes the technique card. A CRUSHING one leaves it and puts a sword in the
// judge's hand, except against the curse. Marks are matched exactly and in order.
test.each([
  [HUMAN, THIN, '证据不足', [], ['fist'], ['fist', 'cut']],
  [HUMAN, FAIR, '轻判', ['techniqueImbalance'], ['fist'], ['fist', 'cut']],
  [HUMAN, STRONG, '没收', ['techniqueConfiscated'], ['fist'], ['fist']],
  [HUMAN, CRUSHING, '处刑状态', ['defenseShakenByVerdict'], ['execution_sword', 'fist'], ['fist', 'cut']],
  [CURSE, THIN, '残秽证据不足', [], ['fist'], ['fist', 'cut']],
  [CURSE, FAIR, '咒灵裁定', ['trialRulePressure', 'techniqueImbalance'], ['fist'], ['fist', 'cut']],
  [CURSE, STRONG, '咒力罪证成立', ['curseTechniqueBound', 'trialRulePressure'], ['fist'], ['fist']],
  [CURSE, CRUSHING, '祓除令', ['exorcismOrderCandidate', 'curseTechniqueBound'], ['fist'], ['fist', 'cut']],
  [INCARNATED, THIN, '证据不足', [], ['fist'], ['fist', 'cut']],
  [
    INCARNATED,
    FAIR,
    '受肉稳定下降',
    ['incarnatedStabilityDown', 'techniqueImbalance'],
    ['fist'],
    ['fist', 'cut'],
  ],
  [
    INCARNATED,
    STRONG,
    '术式/咒物意识压制',
    ['techniqueConfiscated', 'incarnatedSuppressed'],
    ['fist'],
    ['fist'],
  ],
  [
    INCARNATED,
    CRUSHING,
    '处刑状态',
    ['incarnatedSuppressed', 'defenseShakenByVerdict'],
    ['execution_sword', 'fist'],
    ['fist', 'cut'],
  ],
])('%s, after %j, is sentenced to %s', (id, prosecution, verdict, marks, judgesHand, accusedHand) => {
  const { battle, trial, judge, accused } = inCourt(id);
  for (const card of prosecution) play(battle, 'left', card);
  expect(trial.verdictReady).toBe(true);
  const { load } = judge.domain;
  expect(play(battle, 'left', 'request_verdict')).toMatchObject({
    trial: { verdict, verdictResolved: true },
  });

  expect([marksOf(accused), handOf(battle, 'left'), handOf(battle, 'right')]).toEqual([
    marks,
    judgesHand,
    accusedHand,
  ]);
  // A verdict on a THIN case adds 6 to the judge's load, on a stronger one 4. The load was read
  // just before the request, so the prosecution's own cards do not count.
  expect(judge.domain.load - load).toBeCloseTo(prosecution === THIN ? 6 : 4);
  // The verdict also closes the domain and takes its moves away; the context still tells how the
  // trial ended.
  expect([judge.domain.active, battle.domainProfileStates, movesOf(battle, 'left')]).toEqual([false, {}, []]);
  expect(battle.domainTrialContext).toMatchObject({
    trialStatus: 'resolved',
    trialEndReason: 'verdictResolved',
    verdict,
  });
});

test.each([
  ['cursed_tool', 10, '咒具没收', ['cursedToolConfiscated', 'toolFunctionLocked']],
  ['shikigami', 10, '操控者责任裁定', ['controllerRedirectPressure', 'summonSuppressed']],
  ['shikigami', 3, '召唤链压制', ['summonSuppressed']],
])('a %s with evidence %f gets %s, and its judge no sword', (kind, evidencePressure, verdict, marks) => {
  const { battle, trial, accused } = inCourt(asKind(kind));
  // These kinds open ready for a verdict, so no prosecution is needed and the evidence is simply
  // set. For the shikigami, 10 and 3 lead to different sentences.
  trial.evidencePressure = evidencePressure;
  play(battle, 'left', 'request_verdict');
  expect([trial.verdict, marksOf(accused), handOf(battle, 'left')]).toEqual([verdict, marks, ['fist']]);
});

test.each([
  ['left', '对方没有有效硬防线', '对手进入短暂术式失衡'],
  ['right', '我方没有有效硬防线', '我方进入短暂术式失衡'],
] as const)('on the %s, the court opens with %s and closes with %s', (onlinePlayerSide, opened, sentence) => {
  // The mode has to be set before the domain opens, as the opening entry is already worded for its
  // reader. The judge sits on the left in both rows, so a left reader sees the accused as 对方 and a
  // right one as 我方.
  const battle = Object.assign(shippedBattle(JUDGE, HUMAN), { mode: 'online', onlinePlayerSide });
  openDomain(battle);
  expect(battle.resourceLog[0]?.detail).toContain(opened);
  for (const card of [...FAIR, 'request_verdict']) play(battle, 'left', card);
  // Index 0 holds the newest entry, so the same place now shows the sentence.
  expect(battle.resourceLog[0]?.detail).toContain(sentence);
});

test('who carries a cursed tool loses that and keeps his technique', () => {
  const { battle, trial } = inCourt(HUMAN, [FIST, TECHNIQUE, TOOL]);
  // Enough evidence for a confiscation. A tool in hand draws it away from the technique, which a
  // STRONG case takes from a hand without tools.
  trial.evidencePressure = 4.4;
  play(battle, 'left', 'request_verdict');
  expect(handOf(battle, 'right')).toEqual(['fist', 'cut']);
  expect(battle.handState.right.discardPile).toEqual([
    { actionId: 'knife', label: '短刀', reason: 'cursed_tool-confiscated' },
  ]);
  expect(battle.resourceLog[0]?.detail).toContain('手牌没收：检测到咒具标签，没收所有咒具手札，共 1 张。');
});

test.each(['domainMeltdown', 'domainManuallyEnded'])(
  'a trial ended by %s gives the hands back, and so does the next',
  (reason) => {
    const { battle, trial, judge } = inCourt(HUMAN);
    if (reason === 'domainMeltdown') triggerDuelDomainMeltdown(judge, battle);
    else judge.domain.active = false;
    // The two endings differ in what was done to the domain before this call; after it, the trial
    // and the context must both name the right reason.
    syncDuelTrialSubPhaseLifecycle(battle);
    expect(trial).toMatchObject({ verdictResolved: true, violenceRestricted: false, trialEndReason: reason });
    expect(battle.domainTrialContext).toMatchObject({ trialStatus: 'resolved', trialEndReason: reason });
    expect([handOf(battle, 'left'), handOf(battle, 'right')]).toEqual([['fist'], ['fist', 'cut']]);

    // A second trial, in a later round and over a new hand. Getting fist and cut back here would
    // mean that the first trial's hand had been kept.
    battle.round = 4;
    judge.domain.load = 0;
    battle.handState.right.cards = [TOOL];
    openDomain(battle);
    play(battle, 'left', 'request_verdict');
    expect(handOf(battle, 'right')).toEqual(['knife']);
  },
);
