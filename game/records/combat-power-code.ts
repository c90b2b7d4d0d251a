// A life's character as a combat-power code, and the text file in which the player keeps it.
import { formatDateForFilename, formatDateTime } from '../base/time.ts';
import { gradeLabel } from '../base/visible-grades.ts';
import { COMBAT_POWER_CODE_SCHEMA } from '../character/power-code.ts';
import type { WheelRecord } from '../life-wheel/result-types.ts';
import {
  getRunProfile,
  getStrengthDistributionMode,
  getStrengthDistributionModeLabel,
} from '../life-wheel/run/run-profile.ts';
import { buildStrengthSnapshot } from '../life-wheel/strength/strength-snapshot.ts';
import type { PlayMode, StrengthDistributionMode } from '../state/life-wheel-run.ts';
import { state } from '../state/state.ts';
import { buildCombatPowerExportCharacter, type CombatPowerExportCharacter } from './duel-character.ts';

/**
 * Captures the life held in `state` as a versioned payload and lays it out as a text file for the
 * player. The payload is built first and is null while the strength snapshot is. The caller then
 * hands it over together with a finished code string, which the text shows above the payload's
 * JSON.
 */
export interface CombatPowerCodePayload {
  schema: typeof COMBAT_POWER_CODE_SCHEMA;
  version: 1;
  exportedAt: string;
  source: 'life-wheel-runtime';
  flowVersion: string;
  playMode: PlayMode;
  playModeLabel: string;
  strengthDistributionMode: StrengthDistributionMode;
  strengthDistributionLabel: string;
  character: CombatPowerExportCharacter;
  runMeta: { records: CodedRecord[] };
}

/**
 * `Required` strips the optional marks, so a coded record has every key even where the wheel
 * record leaves `nodeId` or `stage` out.
 */
type CodedRecord = Required<Pick<WheelRecord, 'id' | 'nodeId' | 'title' | 'result' | 'stage'>> & {
  strengthDistributionMode: StrengthDistributionMode;
};

/** Null until all six attributes are drawn. */
export function buildCombatPowerExportPayload(exportedAt: Date): CombatPowerCodePayload | null {
  // Taken once and passed on to the character builder, so stats and combat profile describe the
  // same moment.
  const strength = buildStrengthSnapshot();
  if (!strength) return null;
  return {
    schema: COMBAT_POWER_CODE_SCHEMA,
    version: 1,
    exportedAt: exportedAt.toISOString(),
    source: 'life-wheel-runtime',
    flowVersion: state.flow?.version ?? '',
    playMode: state.playMode,
    playModeLabel: getRunProfile().publicLabel,
    strengthDistributionMode: getStrengthDistributionMode(),
    strengthDistributionLabel: getStrengthDistributionModeLabel(),
    character: buildCombatPowerExportCharacter(strength),
    runMeta: { records: state.records.filter((record) => !record.skipped).map(toCodedRecord) },
  };
}

function toCodedRecord(record: WheelRecord): CodedRecord {
  // Only these five fields are picked; option pools and AI traces stay out of the code. The
  // defaults replace `undefined` alone.
  const { id, nodeId = '', title, result, stage = '' } = record;
  // Asks for the mode of this record, while the payload's own field asks without one, so the two
  // can differ.
  return { id, nodeId, title, result, stage, strengthDistributionMode: getStrengthDistributionMode(record) };
}

/**
 * The export time is read back from the payload's ISO string, so heading and JSON name the same
 * instant.
 */
export function buildCombatPowerExportText(payload: CombatPowerCodePayload, code: string): string {
  const { character } = payload;
  return [
    '# VESKCP1 战力编码',
    '',
    `导出时间：${formatDateTime(new Date(payload.exportedAt))}`,
    `转盘版本：${payload.strengthDistributionLabel}`,
    `游玩模式：${payload.playModeLabel}`,
    `角色：${character.displayName || '未命名'}`,
    `显性评级：${gradeLabel(character.visibleGrade)}`,
    '',
    '## 编码',
    '',
    code,
    '',
    '## JSON Payload',
    '',
    JSON.stringify(payload, null, 2),
  ].join('\n');
}

export function getCombatPowerFileName(exportedAt: Date): string {
  return `veskcp1-${formatDateForFilename(exportedAt)}.txt`;
}
