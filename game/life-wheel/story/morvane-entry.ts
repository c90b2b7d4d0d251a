// The order in which 摩沃恩 is worn down at 科兰迪: the earlier a character enters, the less he has lost.
import { includesAny } from '../../base/text.ts';

export interface MorvaneEntryStage {
  /** 5 meets him untouched; the lower, the later. */
  stage: number;
  nerfStage: string;
  label: string;
  /** How much more the character's strength counts against him. */
  battleUnitMultiplier: number;
  nerfDetails: readonly string[];
}

/** The first stage with one of the words counts. */
const MORVANE_ENTRY_STAGES: readonly (MorvaneEntryStage & { words: readonly string[] })[] = [
  {
    words: ['柯特罗前'],
    stage: 5,
    nerfStage: 'fullTenShadows',
    label: '柯特罗前十影摩沃恩',
    battleUnitMultiplier: 0.62,
    nerfDetails: ['十影资源完整', '布丽默拉/嵌合兽可用', '可用束缚兑现世界斩'],
  },
  {
    words: ['柯特罗战败后', '一削'],
    stage: 4,
    nerfStage: 'firstNerfAfterKetrow',
    label: '柯特罗战败后一削摩沃恩',
    battleUnitMultiplier: 0.82,
    nerfDetails: ['领域熔断', '反转输出下降', '十影资源大幅消耗'],
  },
  {
    words: ['布雷齐', '原身'],
    stage: 3,
    nerfStage: 'heianBodyAfterBrezzic',
    label: '布雷齐后一到二削原身摩沃恩',
    battleUnitMultiplier: 1.05,
    nerfDetails: ['原身受肉后仍有战损', '奎弗斯可被布拉文领域没收', '反转输出下降'],
  },
  {
    words: ['二削', '众人一起'],
    stage: 2,
    nerfStage: 'secondNerfGroupFight',
    label: '澜塾众人二削摩沃恩',
    battleUnitMultiplier: 1.32,
    nerfDetails: ['咒具没收', '领域熔断/展开受限', '车轮战消耗'],
  },
  {
    words: ['埃斯特', '三削'],
    stage: 1.5,
    nerfStage: 'thirdNerfEstravoPhase',
    label: '埃斯特三削摩沃恩',
    battleUnitMultiplier: 1.55,
    nerfDetails: ['咒具没收', '反转输出下降', '肉体/灵魂伤累积'],
  },
  {
    words: ['格维林', '四削'],
    stage: 1,
    nerfStage: 'fourthNerfGwellinTahlixPhase',
    label: '格维林布伦沃四削摩沃恩',
    battleUnitMultiplier: 1.85,
    nerfDetails: ['格维林/布伦沃连携压制', '黑闪与灵魂打击累积', '输出稳定性下降'],
  },
  {
    words: ['黑闪王', '五削'],
    stage: 0.5,
    nerfStage: 'fifthNerfBlackFlashTahlixPhase',
    label: '黑闪王布伦沃五削摩沃恩',
    battleUnitMultiplier: 2.3,
    nerfDetails: ['布伦沃黑闪终结阶段', '灵魂边界崩坏', '反转与领域基本失速'],
  },
  {
    words: ['负责收菜'],
    stage: 0,
    nerfStage: 'collapsedMorvane',
    label: '收菜阶段',
    battleUnitMultiplier: 3.2,
    nerfDetails: ['濒临崩溃', '只剩收尾风险'],
  },
  {
    words: ['一坨'],
    stage: -0.5,
    nerfStage: 'memeTahlixFinish',
    label: '一坨摩沃恩（玩梗，布伦沃终结后）',
    battleUnitMultiplier: 5,
    nerfDetails: ['玩梗项', '布伦沃终结后'],
  },
];

export function getMorvaneEntryStage(text: string): MorvaneEntryStage | null {
  const found = MORVANE_ENTRY_STAGES.find(({ words }) => includesAny(text, words));
  if (!found) return null;
  const { words: _words, ...entry } = found;
  return entry;
}

/** The same multiplier where only the stage is known: that of the last stage reached. */
export function getBattleUnitMultiplierOfStage(stage: number): number {
  return MORVANE_ENTRY_STAGES.find((entry) => stage >= entry.stage)?.battleUnitMultiplier ?? 5;
}
