// How a life ends: which answers kill, what is asked at the close, the line of wheels that replaces the story,
// and the face that startles 埃斯特.
import { includesAny } from '../../base/text.ts';
import { state } from '../../state/state.ts';
import { getAnswerText, parseRank } from '../answers.ts';
import { lifeWheelPorts } from '../ports.ts';
import { runHasChanged } from '../run-memo.ts';
import type { WheelTask } from '../types.ts';
import type { OptionEffectTrace } from './option-effect-types.ts';
import { getOptionEffectTrace } from './option-effects.ts';

/** Texts that speak of death while nobody dies. */
const NON_TERMINAL_DEATH_REFERENCE =
  /死亡概率|死去.*概率|只能在.*死去|根源恐惧（?死亡|生是死的开始|换自己不死|快被打死了极限跑路/s;

function isNonTerminalDeathReference(text: string): boolean {
  return NON_TERMINAL_DEATH_REFERENCE.test(text);
}

/** Stored consequences decide; only an answer without any is judged by its words. */
export function isDeathResult(
  text: string,
  task?: WheelTask | null,
  trace?: OptionEffectTrace | null,
): boolean {
  if (isNonTerminalDeathReference(text)) return false;
  const consequences = trace ?? getOptionEffectTrace(task, text);
  if (!consequences) return includesAny(text, state.flow?.endingRules?.deathKeywords ?? []);
  return (
    consequences.resultTags.includes('death') ||
    consequences.effects.some((effect) => effect.type === 'deathOutcome')
  );
}

const STAGES_WITHOUT_DEATH = ['基础生成', '能力构建', '自定义术式', '彩蛋', '结束'];
const NODES_WITHOUT_DEATH: ReadonlySet<string> = new Set([
  'binding',
  'specialTalent',
  'advancedTechniques',
  'curseFear',
  'postEvaluation',
  'endingMeta',
]);

/** Whether the accepted answer ends the life: a story can kill, a description of the character cannot. */
export function shouldMarkDeathFromTask(
  task: WheelTask | null | undefined,
  text: string,
  trace?: OptionEffectTrace | null,
): boolean {
  if (includesAny(task?.stage ?? '', STAGES_WITHOUT_DEATH)) return false;
  if (NODES_WITHOUT_DEATH.has(task?.nodeId ?? '')) return false;
  return isDeathResult(text, task, trace);
}

/** Aliens, the easter-egg line and the enemies of the school are not judged by later generations. */
export function shouldRunPostEvaluation(): boolean {
  const { enteredEasterEgg, isAlien, faction } = state.flags;
  return !enteredEasterEgg && !isAlien && faction !== '摩沃恩方' && faction !== '乌姆斯方';
}

const EASTER_EGG_WHEELS: readonly [wheelId: number, title: string][] = [
  [105, '彩蛋池'],
  [117, '境界（默认上下限都在这个境界）'],
  [118, '性格（彩蛋专属）'],
  [119, '降临后世界结局（彩蛋专属）'],
  [120, '饮食/物质喜好（彩蛋专属）'],
  [121, '精神/娱乐喜好（彩蛋专属）'],
  [122, '人际喜好（彩蛋专属）'],
  [123, '特殊癖好（彩蛋专属）'],
  [124, '宏大喜好（彩蛋专属）'],
];

export function enqueueEasterEggSubflow(): void {
  for (const [wheelId, title] of EASTER_EGG_WHEELS)
    state.taskQueue.push({
      type: 'wheel',
      nodeId: `easter-${wheelId}`,
      wheelId,
      title,
      stage: '彩蛋',
      why: '彩蛋线暂定独立。',
    });
}

const ESTRAVO_STARTLE_CHANCE = 0.35;

/** Rolls once in a life, and only when a face of rank E- really meets 埃斯特. */
export function shouldTriggerAppearanceEstravoEasterEgg(): boolean {
  const { flags } = state;
  if (flags.appearanceEstravoEasterEggSeen || flags.appearanceEstravoEasterEggChecked) return false;
  if (!hasEminusAppearance() || !hasEstravoOpponentEncounter()) return false;
  flags.appearanceEstravoEasterEggChecked = true;
  flags.appearanceEstravoEasterEggTriggered = lifeWheelPorts.random() < ESTRAVO_STARTLE_CHANCE;
  runHasChanged();
  return flags.appearanceEstravoEasterEggTriggered;
}

function hasEminusAppearance(): boolean {
  return parseRank(state.flags.appearance ?? getAnswerText('appearance')) === 'E-';
}

export function hasEstravoOpponentEncounter(): boolean {
  const { estravoOpponentEncountered, selfTeamOpponent = '' } = state.flags;
  return estravoOpponentEncountered === true || selfTeamOpponent.includes('埃斯特');
}

export function setAppearanceEstravoEasterEggFlags(): void {
  state.flags.appearanceEstravoEasterEggSeen = true;
  state.flags.appearanceEstravoDebuff = true;
}

/** An enemy of the school who lost still has to answer for it. */
export function shouldRunBattleDefeatEnding(): boolean {
  const { morvaneBattleResult, hostileToHighSchool, battleFlowClosed } = state.flags;
  return morvaneBattleResult === '败' && hostileToHighSchool === true && battleFlowClosed !== true;
}

export function setBattleDefeatEndingFlags(text: string): void {
  state.flags.battleFlowClosed = true;
  state.flags.selfTeamBattleResolved = true;
  if (text.includes('战至死亡')) state.flags.dead = true;
}
