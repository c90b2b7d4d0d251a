// The three levels of the CPU. The hand rules may lay other numbers over them.
import { type JsonRecord, recordFor, recordOf } from '../../base/json.ts';
import { toNumber } from '../../base/numbers.ts';
import { oncePerRecord } from '../../base/remember.ts';
import { CPU_DIFFICULTIES } from '../../state/settings.ts';
import { authoredText } from '../authored.ts';
import { getDuelHandRules } from '../rule-documents.ts';
import type { CpuDifficulty } from '../types.ts';

export interface CpuLevel {
  id: CpuDifficulty;
  label: string;
  /** How many plans it keeps in mind at once. */
  beamWidth: number;
  /** By what share it may misjudge a card. */
  scoreNoise: number;
  /** How often it takes a worse plan than its best, and among how many. */
  mistakeRate: number;
  mistakePool: number;
}

const BUILT_IN_LEVELS: Readonly<Record<CpuDifficulty, Omit<CpuLevel, 'id'>>> = {
  easy: { label: '简单：陪练', beamWidth: 1, scoreNoise: 0.2, mistakeRate: 0.2, mistakePool: 3 },
  normal: { label: '普通：稳定', beamWidth: 3, scoreNoise: 0, mistakeRate: 0, mistakePool: 1 },
  hard: { label: '困难：强规划', beamWidth: 5, scoreNoise: 0, mistakeRate: 0, mistakePool: 1 },
};

export function getDuelCpuDifficultyConfig(difficulty: CpuDifficulty): Readonly<CpuLevel> {
  return readLevels(getDuelHandRules())[difficulty];
}

const readLevels = oncePerRecord((rules: Readonly<JsonRecord>) =>
  recordFor(CPU_DIFFICULTIES, (id): CpuLevel => {
    const level = BUILT_IN_LEVELS[id];
    const option = recordOf(recordOf(recordOf(rules.cpuDifficulty).options)[id]);
    return {
      id,
      label: authoredText(option.label) || level.label,
      beamWidth: toNumber(option.beamWidth, level.beamWidth) || toNumber(rules.cpuBeamWidth) || 3,
      scoreNoise: toNumber(option.scoreNoise, level.scoreNoise),
      mistakeRate: toNumber(option.mistakeRate, level.mistakeRate),
      mistakePool: toNumber(option.mistakePool, level.mistakePool),
    };
  }),
);
