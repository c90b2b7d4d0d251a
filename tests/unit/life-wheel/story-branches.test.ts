/*
 * Hands answer texts to the setters of the story and checks which flags they leave behind. Each
 * case starts with beginLife, which gives a fresh life and returns its flags; the setters write
 * into that same object, so a test can keep reading it after several calls. Some tests give
 * starting flags, because a setter may respect what is already known. The comparisons are mostly
 * partial: flags that a case does not name may have changed as well.
 */
import { describe, expect, test } from 'vitest';
import {
  enterVarnothSide,
  enterVeskCouncil,
  lockFaction,
  parseFaction,
  setAncientMorvaneResultFlags,
  setCurseUserOrganizationBranchFlags,
  setFaction,
  setHighSchoolChoice,
  setOskvellVarnothResultFlags,
} from '../../../game/life-wheel/story/faction.ts';
import {
  setBattleResultFlags,
  setCorlandisParticipation,
  setKetrowVsMorvaneFlags,
  setMorvaneEntryFlags,
  setMorvaneSideAfterDefeatResultFlags,
  setMorvaneSideImpactFlags,
  setMorvaneSideKetrowFlags,
  setMorvaneSideLocationFlags,
  setPostMorvaneFightFlags,
  setSecondRoundFlags,
  setSelfTeamOpponentFlags,
  setSoloMorvaneResultFlags,
  setThirdRoundFlags,
  setWheelBattleResultFlags,
} from '../../../game/life-wheel/story/showdown.ts';
import {
  isCorlandisMorvaneAltered,
  isCorlandisParticipant,
  setFrostrendAwakeningFlags,
  setMorvaneRevivalStateFlags,
  setUlmstradPlanStateFlags,
  setVelinHighSchoolImpactFlags,
  setVelinKetrowRescueResultFlags,
  setVelinSealFailureResultFlags,
  setVelinWorldlineFlags,
} from '../../../game/life-wheel/story/story-branches.ts';
import { state } from '../../../game/state/state.ts';
import type { WheelStoryFlags } from '../../../game/state/story-flags.ts';
import { beginLife } from './life.ts';

// Naming a side is not enough to join it: the first two answers both speak of 摩沃恩 but stand on
// opposite sides. An answer without a side gives the empty string, which callers can treat as no
// choice.
test.each([
  ['加入摩沃恩对抗澜塾', '摩沃恩方'],
  ['洗心革面对抗摩沃恩', '澜塾方'],
  ['两不相帮乘机捡漏', '第三方'],
  ['第三方诅咒师', '第三方'],
  ['跟塞维克走', '乌姆斯方'],
  ['全都打一遍！', '自己一队'],
  ['回家睡觉', ''],
])('%s stands on the side %j', (text, faction) => {
  expect(parseFaction(text)).toBe(faction);
});

describe('sides', () => {
  test('the first faction wheel decides, and only an event of the story overrules it', () => {
    const flags = beginLife();
    // An answer without a side neither sets the faction nor uses up the lock, so the next answer
    // can still decide.
    setFaction('回家睡觉', { lock: true });
    expect(flags.faction).toBeUndefined();
    setFaction('全都打一遍！', { lock: true });
    expect(flags).toMatchObject({ faction: '自己一队', hostileToHighSchool: true, factionLocked: true });
    // The lock holds against a further wheel, even one that asks for a lock itself. lockFaction
    // goes past it and also settles the hostility anew, from true back to false.
    setFaction('加入澜塾', { lock: true });
    expect(flags.faction).toBe('自己一队');
    lockFaction('澜塾方');
    expect(flags).toMatchObject({ faction: '澜塾方', hostileToHighSchool: false });
  });

  // The life begins as a student so that the emptied status can be seen. Entering the council also
  // settles the side and the part in 科兰迪, without a further answer.
  test('the council belongs to the school, and its members are no students', () => {
    const flags = beginLife({ flags: { highSchoolStatus: '学生' } });
    enterVeskCouncil('W178-O1');
    expect(flags).toMatchObject({
      veskCouncil: true,
      identityOverride: '玄契高层',
      joinHighSchool: '是',
      highSchoolStatus: '',
      participatesCorlandis: true,
      faction: '澜塾方',
    });
  });

  test('who follows 瓦诺斯伊梅 leaves the school; who stood nowhere still does', () => {
    const flags = beginLife();
    // This life never joined the school. The departure is noted in joinHighSchool, but there is no
    // former membership and no side follows from it.
    enterVarnothSide('W076-O4', { defectionFromHighSchool: true });
    expect(flags).toMatchObject({ joinHighSchool: '叛离瓦诺斯伊梅方', formerHighSchool: false });
    expect(flags.faction).toBeUndefined();

    const student = beginLife();
    // Joining first makes the difference: the same call now records a former member and locks the
    // new side.
    setHighSchoolChoice('是');
    enterVarnothSide('W076-O4', { defectionFromHighSchool: true });
    expect(student).toMatchObject({ formerHighSchool: true, faction: '瓦诺斯伊梅方', factionLocked: true });
    // Being won over by the school ends the allegiance for good and changes the side although it
    // was locked a moment ago.
    setOskvellVarnothResultFlags('被澜塾诏安');
    expect(student).toMatchObject({ varnothSide: false, varnothSideResolved: true, faction: '澜塾方' });
  });

  // Meeting 摩沃恩 is not joining him: after the defeat the council's side stands. Joining turns the
  // current council seat into a former one and replaces the side that the council had set.
  test('joining 摩沃恩 a thousand years ago ends every tie to the school', () => {
    const flags = beginLife();
    enterVeskCouncil('legacy-identity');
    setAncientMorvaneResultFlags('被他打败');
    expect(flags.faction).toBe('澜塾方');
    setAncientMorvaneResultFlags('加入摩沃恩');
    expect(flags).toMatchObject({
      ancientMorvaneAlly: true,
      formerVeskCouncil: true,
      veskCouncil: false,
      joinHighSchool: '叛离摩沃恩方',
      faction: '摩沃恩方',
    });
  });

  // The first answer also contains 瓦诺斯, yet it belongs to the old 索梵教 and must not open the other
  // side. A flag expected as false must really be written, since toMatchObject does not take a
  // missing one for false.
  test.each([
    ['旧索梵教与瓦诺斯的旧部', { oldSollvaneSide: true, varnothSide: false }],
    ['瓦诺斯的残党', { oldSollvaneSide: false, varnothSide: true, varnothSideSource: 'W173-O2' }],
    ['自由职业', { oldSollvaneSide: false }],
  ])('the organisation %s', (answer, expected) => {
    beginLife();
    setCurseUserOrganizationBranchFlags(answer);
    expect(state.flags).toMatchObject(expected);
  });
});

type Setter = (answer: string) => void;

describe('the night of 维林', () => {
  // Each row is a setter, an answer and the flags it must leave. The plan can stop with 乌姆斯
  // captured or without: 乌姆斯被捕 sets ulmstradCaptured to true, 无法正常发动 sets it to false, and both
  // give stopped. If 摩沃恩 cannot return, the part in 科兰迪 is taken back too.
  test.each<[Setter, string, Partial<WheelStoryFlags>]>([
    [
      setVelinHighSchoolImpactFlags,
      '抢到柯特罗盒，顺便对战摩沃恩',
      { dunvaltisSecured: true, ketrowVelinState: 'dunvaltisSecured', velinMorvaneEncounter: true },
    ],
    [
      setVelinKetrowRescueResultFlags,
      '原著发展',
      { ketrowVelinState: 'sealedCanon', ulmstradPlanState: 'canon' },
    ],
    [setVelinSealFailureResultFlags, '不了了之', { ketrowVelinState: 'unsealed' }],
    [
      setVelinSealFailureResultFlags,
      '乌姆斯被捕',
      { ketrowVelinState: 'unsealed', ulmstradCaptured: true, ulmstradPlanState: 'stopped' },
    ],
    [setUlmstradPlanStateFlags, '无法正常发动', { ulmstradCaptured: false, ulmstradPlanState: 'stopped' }],
    [setUlmstradPlanStateFlags, '照常进行', { ulmstradPlanState: 'canon' }],
    [
      setMorvaneRevivalStateFlags,
      '没办法复活',
      { morvaneRevivalState: 'blocked', participatesCorlandis: false },
    ],
    [setMorvaneRevivalStateFlags, '实力大减', { morvaneRevivalState: 'nerfed' }],
    [
      setVelinWorldlineFlags,
      '乌姆斯残党与摩沃恩潜伏',
      { ulmstradPlanState: 'fallback', corlandisVariant: true, morvaneRevivalState: 'recovered' },
    ],
  ])('%o after %s', (setFlags, answer, expected) => {
    beginLife();
    setFlags(answer);
    // The mark of this branch is expected from every setter in the table, whatever else its answer
    // changes.
    expect(state.flags).toMatchObject({ ...expected, velinHighSchoolBranch: true });
  });

  // In a fresh life the first answer would give canon, and an answer with 乌姆斯残党 gives fallback in
  // the table above. Here both find damaged and leave it.
  test('what is already known of the plan stays', () => {
    const flags = beginLife({ flags: { ulmstradPlanState: 'damaged' } });
    setVelinKetrowRescueResultFlags('原著发展');
    setVelinWorldlineFlags('乌姆斯残党');
    expect(flags.ulmstradPlanState).toBe('damaged');
  });
});

test('who awakens in the game draws a technique next; who has no 咒力 never does', () => {
  const flags = beginLife();
  setFrostrendAwakeningFlags('是');
  expect(flags).toMatchObject({ hasTechnique: '是', frostrendAwakenedTechnique: true });
  // The awakening only says that there is a technique. Which one it is comes from a wheel, so that
  // question is put in the queue.
  expect(state.taskQueue.map(({ nodeId }) => nodeId)).toEqual(['innateTechnique']);

  // The restriction outweighs the answer 是. The queue is empty again although the life before left
  // a task in it.
  beginLife({ flags: { heavenlyRestrictionType: '天与咒缚（肉体强化型）' } });
  setFrostrendAwakeningFlags('是');
  expect(state.flags).toMatchObject({ hasTechnique: '否', awakenedTechnique: false });
  expect(state.taskQueue).toEqual([]);
});

// On the school's side grade1 is enough and grade2 is not, unless the council lifts it. For the
// third side even specialGrade does not count without a decision to take part. A decision against
// it keeps a member of the school away.
test.each<[Partial<WheelStoryFlags>, boolean]>([
  [{ faction: '澜塾方', sorcererGrade: 'grade1' }, true],
  [{ faction: '澜塾方', sorcererGrade: 'grade2' }, false],
  [{ faction: '澜塾方', sorcererGrade: 'grade2', veskCouncil: true }, true],
  [{ faction: '第三方', sorcererGrade: 'specialGrade' }, false],
  [{ faction: '第三方', participatesCorlandis: true }, true],
  [{ faction: '澜塾方', participatesCorlandis: false }, false],
])('%j goes to 科兰迪: %s', (flags, takesPart) => {
  beginLife({ flags });
  expect(isCorlandisParticipant()).toBe(takesPart);
});

// Blocked means there is no opponent at all; a weakened 摩沃恩 is still one, so nerfed does not count
// as altered.
test('the school finds nobody to fight when 摩沃恩 never rose', () => {
  beginLife({ flags: { faction: '澜塾方', morvaneRevivalState: 'blocked' } });
  expect(isCorlandisMorvaneAltered()).toBe(true);
  state.flags.morvaneRevivalState = 'nerfed';
  expect(isCorlandisMorvaneAltered()).toBe(false);
});

describe('the showdown', () => {
  // All four answers contain 参加, so finding the word proves nothing. The second round is open at
  // the start to show that staying away closes it while taking part leaves it open.
  test.each([
    ['参加', true],
    ['能否参加看心情', false],
    ['云参加', false],
    ['不参加', false],
  ])('%s means taking part: %s', (answer, takesPart) => {
    const flags = beginLife({ flags: { canSecondRound: true } });
    setCorlandisParticipation(answer);
    expect(flags).toMatchObject({ participatesCorlandis: takesPart, canSecondRound: takesPart });
  });

  test('who fights before 柯特罗 hands the fight to him, and his defeat opens it again', () => {
    const flags = beginLife();
    setMorvaneEntryFlags('柯特罗前打十影摩沃恩');
    expect(flags).toMatchObject({
      soloMorvane: true,
      morvaneEntryStage: 5,
      morvaneBattleUnitMultiplier: 0.62,
    });
    // A bare 再战 in a fresh life opens the second round, as the table below shows. After this entry
    // the fight passes to 柯特罗 instead, so no second round and no result are awaited yet.
    setSoloMorvaneResultFlags('重伤和澜塾众人再战');
    expect(flags).toMatchObject({
      ketrowAfterPlayerFirstFight: true,
      canSecondRound: false,
      needsMorvaneBattleResult: false,
    });
    // A result is put in by hand so that its removal can be seen. The defeat, drawn as 负, is
    // stored as 败, and the old result disappears from the flags because the fight is open again.
    flags.morvaneBattleResult = '败';
    setKetrowVsMorvaneFlags('负');
    expect(flags).toMatchObject({ ketrowBattleResult: '败', ketrowAfterPlayerFirstFight: false });
    expect(flags).not.toHaveProperty('morvaneBattleResult');
  });

  test('his victory closes the war', () => {
    const flags = beginLife({ flags: { needsMorvaneBattleResult: true } });
    setKetrowVsMorvaneFlags('胜');
    expect(flags).toMatchObject({
      corlandisWarOutcome: '澜塾胜',
      battleFlowClosed: true,
      needsMorvaneBattleResult: false,
    });
  });

  // 单挑 says how one fights but not when. The solo fight is noted and stage 2 stays, rather than
  // being cleared.
  test('an entry that no stage knows leaves the last one standing', () => {
    const flags = beginLife({ flags: { morvaneEntryStage: 2 } });
    setMorvaneEntryFlags('单挑');
    expect(flags).toMatchObject({ soloMorvane: true, morvaneEntryStage: 2 });
  });

  // The same word can mean opposite things: 胜 for setMorvaneSideKetrowFlags is a win for 摩沃恩,
  // whereas in setKetrowVsMorvaneFlags above it wins the war for the school. Rounds lead on from
  // one another: 再战 opens the next round and keeps the result awaited, while 终结 settles it and
  // awaits nothing more. 再起不能，不敌 opens no third round, though the result is still awaited.
  test.each<[Setter, string, Partial<WheelStoryFlags>]>([
    [setSoloMorvaneResultFlags, '战胜并终结rezu', { morvaneBattleResult: '胜' }],
    [setSoloMorvaneResultFlags, '重创摩沃恩后被腰斩', { dead: true, morvaneBattleResult: '败' }],
    [setSoloMorvaneResultFlags, '再战', { canSecondRound: true, needsMorvaneBattleResult: true }],
    [setPostMorvaneFightFlags, '摩沃恩？借过一下', { morvaneBattleResult: '胜' }],
    [setPostMorvaneFightFlags, '见势不妙，跑路', { corlandisCombatParticipant: false }],
    [setPostMorvaneFightFlags, '稍占下风二番战', { canSecondRound: true, needsMorvaneBattleResult: true }],
    [
      setSecondRoundFlags,
      '战而胜之，终结rezu',
      { morvaneBattleResult: '胜', needsMorvaneBattleResult: false },
    ],
    [setSecondRoundFlags, '僵持不下，再战', { canThirdRound: true, needsMorvaneBattleResult: true }],
    [setSecondRoundFlags, '再起不能，不敌', { canThirdRound: false, needsMorvaneBattleResult: true }],
    [setThirdRoundFlags, '击败摩沃恩', { morvaneBattleResult: '胜' }],
    [setBattleResultFlags, '惨胜，负伤', { morvaneBattleResult: '败' }],
    [
      setMorvaneSideLocationFlags,
      '自己一队',
      { faction: '自己一队', hostileToHighSchool: true, morvaneSideWithMorvaneGroup: false },
    ],
    [setMorvaneSideKetrowFlags, '胜', { ketrowBattleResult: '摩沃恩方胜', morvaneSideOneWin: true }],
    [
      setMorvaneSideImpactFlags,
      '澜塾惨烈获胜',
      { corlandisWarOutcome: '澜塾惨胜', highSchoolDefeated: false, battleFlowClosed: true },
    ],
    [
      setMorvaneSideAfterDefeatResultFlags,
      '跑路了（没打过跑了）',
      { retreatAfterMorvaneDefeat: true, corlandisWarOutcome: '澜塾胜' },
    ],
    [
      setMorvaneSideAfterDefeatResultFlags,
      '收菜时间（澜塾败）',
      { corlandisWarOutcome: '摩沃恩胜', highSchoolDefeated: true },
    ],
    [
      setSelfTeamOpponentFlags,
      '车轮战，第一个是埃斯特',
      { wheelEmptyPerson: true, estravoOpponentEncountered: true },
    ],
    [
      setWheelBattleResultFlags,
      '重创柯特罗后战败',
      { hostileContributionAgainstHighSchool: true, morvaneBattleResult: '败' },
    ],
    [setWheelBattleResultFlags, '战胜澜塾', { corlandisWarOutcome: '澜塾败', battleFlowClosed: true }],
  ])('%o after %s', (setFlags, answer, expected) => {
    beginLife();
    setFlags(answer);
    expect(state.flags).toMatchObject(expected);
  });

  // The table above closes the war on this very answer. With curseAllFight the school still counts
  // as defeated and the fight as won, but the flow of battles stays open.
  test('a 咒灵 that fights everybody has not won the war with the school', () => {
    const flags = beginLife({ flags: { identity: '咒灵', curseAllFight: true } });
    setWheelBattleResultFlags('战胜澜塾');
    expect(flags).toMatchObject({ morvaneBattleResult: '胜', highSchoolDefeated: true });
    expect(flags.battleFlowClosed).toBeUndefined();
  });
});
