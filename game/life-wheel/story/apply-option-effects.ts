// What the stored consequences of an accepted option do to the life.
import { appendLimited } from '../../base/lists.ts';
import { state } from '../../state/state.ts';
import type { WheelTask } from '../types.ts';
import { shouldMarkDeathFromTask } from './endings.ts';
import { lockFaction } from './faction.ts';
import type { OptionEffect, OptionEffectTrace } from './option-effect-types.ts';
import { getOptionEffectTrace } from './option-effects.ts';

/**
 * The limit handed to appendLimited for the effect log. The lists of contributions and hidden
 * strength events further down grow without one.
 */
const REMEMBERED_EFFECTS = 40;

/**
 * Leaving the trace out looks it up; passing null, as updateFlags may, says there is none and
 * changes nothing.
 */
export function applyOptionEffects(
  task: WheelTask,
  text: string,
  trace: OptionEffectTrace | null = getOptionEffectTrace(task, text),
): OptionEffectTrace | null {
  if (!trace) return null;
  const { flags } = state;
  const { wheelId, optionText, resultTags, effects } = trace;
  flags.lastOptionEffect = trace;
  // The log keeps only the type names of the effects and its own copy of the tags; the full trace
  // is held just for the latest option.
  flags.optionEffectLog = appendLimited(
    flags.optionEffectLog,
    { wheelId, optionText, resultTags: [...resultTags], effects: effects.map(({ type }) => type) },
    REMEMBERED_EFFECTS,
  );
  // Nothing here takes the injury back. A later one only replaces the remembered text.
  if (resultTags.includes('severeInjury')) {
    flags.severeInjury = true;
    flags.lastSevereInjuryResult = text;
  }
  if (resultTags.includes('neutralRecord')) flags.neutralRecordCount = (flags.neutralRecordCount ?? 0) + 1;
  if (resultTags.includes('hiddenStrengthEligible')) flags.hiddenStrengthEligibleEvent = true;
  // The tag alone does not kill: a task in a stage such as 能力构建, or at a node such as binding, is
  // exempt.
  if (resultTags.includes('death') && shouldMarkDeathFromTask(task, text, trace)) flags.dead = true;
  // Effects run in stored order after the tags, so the last one to write a flag wins.
  for (const effect of effects) applySingleOptionEffect(effect, text, trace);
  return trace;
}

function applySingleOptionEffect(effect: OptionEffect, text: string, trace: OptionEffectTrace): void {
  const { flags } = state;
  switch (effect.type) {
    case 'skipPeriod':
      if (effect.value) flags.skipPeriods.add(effect.value);
      break;
    case 'setFlag':
      if (effect.flag) writeFlag(effect.flag, effect.value);
      break;
    case 'battleResult':
      if (!effect.target) break;
      // 未定 removes the flag instead of storing the word, so that readers find no result at all.
      if (effect.value === '未定') Reflect.deleteProperty(flags, effect.target);
      else writeFlag(effect.target, effect.value);
      break;
    case 'factionOutcome':
      applyFactionOutcomeEffect(effect);
      break;
    case 'playerContribution':
      recordPlayerContributionEffect(effect, trace);
      break;
    case 'hiddenStrengthEligibility':
      recordHiddenStrengthEligibility(effect, trace);
      break;
    case 'deathOutcome':
      // Takes the first text that is not empty: the method, the value, then the answer. It records
      // only how; shouldMarkDeathFromTask, which counts this effect as a death, decides whether
      // the life ends.
      flags.deathMethod = effect.method || effect.value || text;
      break;
    // These only weigh the option before it is drawn.
    case 'storyRisk':
    case 'storyBenefit':
    case 'weightPolicy':
      break;
  }
}

/** The document names the flag. */
function writeFlag(name: string, value: unknown): void {
  Object.assign(state.flags, { [name]: value });
}

/**
 * Picks the one member of the union with this type, so each helper sees only the fields of its own
 * effect.
 */
type EffectOf<Type extends OptionEffect['type']> = Extract<OptionEffect, { type: Type }>;

/** Tells by its name whether an outcome defeats the school; a school victory named later goes before. */
function applyFactionOutcomeEffect(effect: EffectOf<'factionOutcome'>): void {
  const { flags } = state;
  const outcome = effect.value;
  if (!outcome) return;
  flags.factionOutcome = outcome;
  flags.factionOutcomePerspective = effect.perspective ?? '';
  if (/highSchoolDefeated|morvaneWin|morvaneSideCounterWin/.test(outcome)) flags.highSchoolDefeated = true;
  // Tested second on purpose: an outcome naming both highSchoolDefeated and trovickSaved ends as
  // false. One that matches neither pattern leaves the flag as it was.
  if (/highSchoolWin|highSchoolCostlyWin|trovickSaved|defectsAndSavesTrovick/.test(outcome))
    flags.highSchoolDefeated = false;
  if (outcome.includes('joinsSelvique')) lockFaction('乌姆斯方');
}

function recordPlayerContributionEffect(
  effect: EffectOf<'playerContribution'>,
  trace: OptionEffectTrace,
): void {
  const { wheelId, optionText } = trace;
  state.flags.playerContributionEvents = [
    ...(state.flags.playerContributionEvents ?? []),
    { wheelId, optionText, value: effect.value ?? 'contextual', mode: effect.mode ?? '' },
  ];
}

function recordHiddenStrengthEligibility(
  effect: EffectOf<'hiddenStrengthEligibility'>,
  trace: OptionEffectTrace,
): void {
  const { wheelId, optionText } = trace;
  state.flags.hiddenStrengthEvents = [
    ...(state.flags.hiddenStrengthEvents ?? []),
    { wheelId, optionText, value: effect.value ?? 'eligible' },
  ];
  // The hiddenStrengthEligible tag sets the same flag, but without adding an event to the list.
  state.flags.hiddenStrengthEligibleEvent = true;
}
