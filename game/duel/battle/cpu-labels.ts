// What the player reads of the two settings under which the CPU plays.
import type { CpuComputeMode, CpuDifficulty } from '../types.ts';

export const DUEL_CPU_DIFFICULTY_LABELS: Readonly<Record<CpuDifficulty, string>> = {
  easy: '简单：陪练',
  normal: '普通：稳定',
  hard: '困难：强规划',
};

export const DUEL_CPU_COMPUTE_MODE_LABELS: Readonly<Record<CpuComputeMode, string>> = {
  auto: '自动：优先云端，失败回本地',
  cloud: '云端：服务器规划',
  local: '本地：设备内规划',
};
