// What the night of 维林 and 霜裂巡礼 leave open for the showdown, and the questions that the flow asks about it.
import { state } from '../../state/state.ts';
import {
  applyTalentAutoDomainExpansion,
  applyZeroCeHeavenlyRestrictionCleanup,
  enqueueAwakenedInnateTechnique,
} from '../abilities/ability-tasks.ts';
import { isWeakGrade, isZeroCursedEnergyHeavenlyRestriction } from '../answers.ts';
import { storyRule } from './story-rule.ts';

/** Every wheel of the school's night marks its branch. */
function markVelinHighSchoolBranch(): void {
  // Passed as `always`, this runs before the answer is searched, so the branch is marked even when
  // no clue fits.
  state.flags.velinHighSchoolBranch = true;
}

export const setVelinHighSchoolOpeningFlags = storyRule({
  always: markVelinHighSchoolBranch,
  first: [['救柯特罗', { velinKetrowRescueAttempt: true }]],
});

/**
 * Cases add up here, and a later one overwrites what an earlier one wrote. An answer naming both
 * 抢到柯特罗盒 and 柯特罗封印失败 keeps `dunvaltisSecured` true but ends with `ketrowVelinState` 'unsealed'.
 */
export const setVelinHighSchoolImpactFlags = storyRule({
  always: markVelinHighSchoolBranch,
  each: [
    [
      '抢到柯特罗盒',
      { velinKetrowRescueAttempt: true, dunvaltisSecured: true, ketrowVelinState: 'dunvaltisSecured' },
    ],
    [
      '柯特罗封印失败',
      { velinKetrowRescueAttempt: true, ketrowSealFailed: true, ketrowVelinState: 'unsealed' },
    ],
    ['对战摩沃恩', { velinMorvaneEncounter: true }],
  ],
});

/**
 * The order decides: an answer with both 封印失败 and 抢到敦瓦蒂 counts as the failed seal. With no
 * `otherwise`, an answer that fits nothing leaves `ketrowVelinState` as it was.
 */
export const setVelinKetrowRescueResultFlags = storyRule({
  always: markVelinHighSchoolBranch,
  first: [
    ['封印失败', { ketrowSealFailed: true, ketrowVelinState: 'unsealed' }],
    ['抢到敦瓦蒂', { dunvaltisSecured: true, ketrowVelinState: 'dunvaltisSecured' }],
    [
      '原著发展',
      [
        { ketrowVelinState: 'sealedCanon' },
        () => {
          // `||=` fills a gap only, so a plan already recorded as 'stopped' or 'damaged' is not
          // reset to 'canon'.
          state.flags.ulmstradPlanState ||= 'canon';
        },
      ],
    ],
  ],
});

export const setVelinSealFailureResultFlags = storyRule({
  always: [markVelinHighSchoolBranch, { ketrowVelinState: 'unsealed' }],
  first: [
    ['乌姆斯被捕', { ulmstradCaptured: true, ulmstradPlanState: 'stopped' }],
    ['乌姆斯跑路', { ulmstradPlanState: 'damaged' }],
  ],
});

/**
 * Unlike the rescue result above, an answer without either clue still settles the matter, as
 * 'sealedCanon'.
 */
export const setVelinKetrowStateFlags = storyRule({
  always: markVelinHighSchoolBranch,
  first: [
    ['未被封印', { ketrowSealFailed: true, ketrowVelinState: 'unsealed' }],
    ['敦瓦蒂被澜塾夺回', { dunvaltisSecured: true, ketrowVelinState: 'dunvaltisSecured' }],
  ],
  otherwise: { ketrowVelinState: 'sealedCanon' },
});

/**
 * Of these outcomes, 'stopped' alone makes `canFrostrendGameOccur` false. The cases for 严重受损 and
 * 备用方案 and the fallback 'canon' leave `ulmstradCaptured` untouched.
 */
export const setUlmstradPlanStateFlags = storyRule({
  always: markVelinHighSchoolBranch,
  first: [
    ['被捕', { ulmstradCaptured: true, ulmstradPlanState: 'stopped' }],
    ['无法正常发动', { ulmstradCaptured: false, ulmstradPlanState: 'stopped' }],
    ['严重受损', { ulmstradPlanState: 'damaged' }],
    ['备用方案', { ulmstradPlanState: 'fallback' }],
  ],
  otherwise: { ulmstradPlanState: 'canon' },
});

/**
 * The two cases that write `participatesCorlandis: false` set the same states that
 * `canFightMorvaneInCorlandis` turns down, so a new state of that kind has to be added in both
 * places.
 */
export const setMorvaneRevivalStateFlags = storyRule({
  always: markVelinHighSchoolBranch,
  first: [
    ['没办法复活', { morvaneRevivalState: 'blocked', participatesCorlandis: false }],
    ['实力大减', { morvaneRevivalState: 'nerfed' }],
    [['减速带', '提前压制'], { morvaneRevivalState: 'ketrowSuppressed', participatesCorlandis: false }],
    ['恢复决战实力', { morvaneRevivalState: 'recovered' }],
  ],
});

export const setVelinWorldlineFlags = storyRule({
  keep: 'velinWorldlineState',
  always: markVelinHighSchoolBranch,
  each: [
    ['澜塾提前占优', { frostrendGameWeakened: true }],
    [
      '乌姆斯残党',
      () => {
        // Yields to a plan state settled by an earlier question.
        state.flags.ulmstradPlanState ||= 'fallback';
      },
    ],
    [
      '摩沃恩潜伏',
      () => {
        // The variant is marked in any case, while the revival state is filled in only if none was
        // recorded: 'nerfed' stays 'nerfed'.
        state.flags.corlandisVariant = true;
        state.flags.morvaneRevivalState ||= 'recovered';
      },
    ],
  ],
});

export const setVelinOutcomeFlags = storyRule({ keep: 'velinOutcome' });

/** A technique awakened in the game is drawn next; without 咒力 nothing awakens. */
export function setFrostrendAwakeningFlags(answer: string): void {
  const { flags } = state;
  // Must stay ahead of the answer checks: for such a character even 是 leads to the cleanup and
  // neither writes awakening flags nor queues a technique.
  if (isZeroCursedEnergyHeavenlyRestriction()) {
    applyZeroCeHeavenlyRestrictionCleanup('blocked-frostrend-awakening');
    return;
  }
  if (answer === '是') {
    Object.assign(flags, { hasTechnique: '是', awakenedTechnique: true, frostrendAwakenedTechnique: true });
    enqueueAwakenedInnateTechnique();
    applyTalentAutoDomainExpansion('talent-ss-frostrend-awakening');
  }
  if (answer.includes('被受肉')) flags.wasIncarnated = true;
}

/**
 * False for 'sealedCanon' and also while no state has been recorded.
 */
export function canKetrowAffectMorvaneAfterVelin(): boolean {
  const { ketrowVelinState } = state.flags;
  return ketrowVelinState === 'unsealed' || ketrowVelinState === 'dunvaltisSecured';
}

/**
 * A plan state that was never set counts as not stopped, so the game can take place by default.
 */
export function canFrostrendGameOccur(): boolean {
  return state.flags.ulmstradPlanState !== 'stopped';
}

/**
 * Here too a missing state means yes; it takes an explicit 'blocked' or 'ketrowSuppressed' to rule
 * the fight out.
 */
export function canFightMorvaneInCorlandis(): boolean {
  const { morvaneRevivalState } = state.flags;
  return morvaneRevivalState !== 'blocked' && morvaneRevivalState !== 'ketrowSuppressed';
}

/** The school goes to a showdown whose enemy never came. */
export function isCorlandisMorvaneAltered(): boolean {
  return state.flags.faction === '澜塾方' && !canFightMorvaneInCorlandis();
}

/** Who was never asked takes part with the school, unless they are weak; the council always does. */
export function isCorlandisParticipant(): boolean {
  const { participatesCorlandis, faction, veskCouncil } = state.flags;
  // The type check tells a recorded false from a missing answer. A false written by
  // `setMorvaneRevivalStateFlags` therefore ends the matter before faction or grade is looked at.
  if (typeof participatesCorlandis === 'boolean') return participatesCorlandis;
  return faction === '澜塾方' && (veskCouncil === true || !isWeakGrade());
}

/**
 * Takes `unknown` and compares strictly, so values such as 0 or false count as resolved.
 */
export function isUnresolvedBattleResult(result: unknown): boolean {
  return result === undefined || result === null || result === '' || result === '未定';
}
