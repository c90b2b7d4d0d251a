// A new battle becomes a gauntlet.
import { formatNumber } from '../base/format.ts';
import { DUEL_CPU_COMPUTE_MODE_LABELS, DUEL_CPU_DIFFICULTY_LABELS } from '../duel/battle/cpu-labels.ts';
import type { CpuComputeMode, DuelBattle, KarveltGauntlet, KarveltGauntletSetup } from '../duel/types.ts';
import { patchKarveltMorvaneResourceForLife } from './boss.ts';
import { getKarveltChallengeModeLabel } from './challenge.ts';
import { createKarveltGauntlet } from './record.ts';

const LEAST_ROUND_LIMIT = 80;

/** The boss plans as well as he can, also in a room, where a plain duel has no use for these settings. */
export function initializeKarveltGauntletBattle(
  battle: DuelBattle,
  setup: KarveltGauntletSetup,
  computeMode: CpuComputeMode = battle.cpuComputeMode,
): void {
  const gauntlet = createKarveltGauntlet(setup);
  const boss = battle.resourceState.p2;
  battle.karveltGauntlet = gauntlet;
  patchKarveltMorvaneResourceForLife(boss, 1, gauntlet);

  battle.cpuDifficulty = 'hard';
  battle.cpuDifficultyLabel = DUEL_CPU_DIFFICULTY_LABELS.hard;
  battle.cpuComputeMode = computeMode;
  battle.cpuComputeModeLabel = DUEL_CPU_COMPUTE_MODE_LABELS[computeMode];
  battle.safetyRoundCap = Math.max(battle.safetyRoundCap, LEAST_ROUND_LIMIT);
  battle.maxRounds = Math.max(battle.maxRounds, LEAST_ROUND_LIMIT);
  battle.log.unshift({
    round: battle.round,
    title: '卡维特大陆开战',
    detail: `摩沃恩以第一命登场：${formatNumber(boss.maxHp)} HP，汀瑞坎与十影同时可用，当前仅有削弱版斩击护身；挑战方式=${describeChallenge(gauntlet)}。`,
  });
}

function describeChallenge({
  challengeMode,
  online,
  humanPlayerCount,
  hpMultiplier,
}: KarveltGauntlet): string {
  const team = online
    ? `；联机真人挑战者 ${humanPlayerCount} 人，血量倍率 ${formatNumber(hpMultiplier)}x`
    : '';
  return `${getKarveltChallengeModeLabel(challengeMode)}${team}`;
}
