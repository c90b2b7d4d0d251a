// Ranks as the night reads and steps them, how well its enemies play, and who may take which buff before a boss.
import { copyJson } from '../../base/json.ts';
import { type DuelRank, normalizeCharacterRankForStrength, shiftRank } from '../../character/ranks.ts';
import type { DuelCharacterCard } from '../../duel/types.ts';
import { night } from '../night.ts';
import { nightPorts } from '../ports.ts';
import type { BossPreparationBuff, VelinEncounter, VelinPartyMember, VelinRun } from '../types.ts';
import { synchronizeRunStage } from './stage-sync.ts';

/** What is no rank counts as B. */
export function stepVelinRank(value: string | undefined, steps = 0): DuelRank {
  // A fractional step is cut towards zero: 1.9 moves one rank and -0.5 moves none.
  return shiftRank(normalizeCharacterRankForStrength(value) || 'B', Math.trunc(steps));
}

export function getVisibleGradeForRank(rank: DuelRank): string {
  // Ranks missing from `GRADES` share the special grade, so a new rank lands there unless it is
  // listed.
  return GRADES[rank] ?? '特级';
}

export function getVelinCpuDifficulty(
  run: VelinRun,
  encounter: VelinEncounter,
  enemyCard: DuelCharacterCard,
): 'hard' | 'normal' {
  // Asking for the difficulty synchronizes the run first, which may finish a stage and change the
  // crisis. Treat this as a write, not a plain question.
  const { danger } = synchronizeRunStage(run);
  const hasTechnique = enemyCard.cardTags?.includes('velin_technique_enemy');
  return encounter.named || danger >= 2 || hasTechnique ? 'hard' : 'normal';
}

export function getBossPreparationBuffById(id: string): BossPreparationBuff | null {
  // The copy keeps a caller's changes out of the loaded document. Null answers both an unknown id
  // and a night without a document.
  return copyJson(night.config?.bossPreparationBuffs.find((buff) => buff.id === id) ?? null);
}

export function canUseBossPreparationBuff(member: VelinPartyMember, buff: BossPreparationBuff): boolean {
  if (!buff.requiresCe) return true;
  // The card is evaluated just for buffs that need CE. Both tests must pass, and a score of
  // exactly 0.25 does not.
  const { flags, raw } = nightPorts.duel.evaluate(member.card);
  return !flags.includes('zeroCE') && raw.cursedEnergyScore > 0.25;
}

const GRADES: Partial<Record<DuelRank, string>> = { E: '四级', D: '三级', C: '二级', B: '一级', A: '一级' };
