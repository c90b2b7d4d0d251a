// What a pasted text holds: a combat-power code, a battle card, or some record of a life. The first that fits wins.
import { messageOf } from '../../../base/errors.ts';
import { isRecord, type JsonRecord, recordOf } from '../../../base/json.ts';
import { toSafeText } from '../../../base/text.ts';
import { decodeCombatPowerEnvelope, extractCombatPowerCode } from '../../../character/power-code.ts';
import { projectCharacterToRuntime } from '../../character/projection.ts';
import { WORKBENCH_EXPORT_SCHEMA } from '../draft-file.ts';
import { CHARACTER_CARD_EXPORT_SCHEMA } from '../export.ts';
import { accept, refuse } from '../outcome.ts';
import type { Outcome } from '../types.ts';
import { cloneDuelImportValue, firstText } from '../written.ts';
import {
  buildCharacterFromWheelExportObject,
  normalizeCustomDuelCharacterCardImport,
  normalizeWheelImportCharacter,
} from './characters.ts';

/**
 * Works out what a pasted text holds and yields a character record or a refusal with the message
 * to show. A combat-power code is decoded and its character passed on as it is, while JSON goes
 * through recognize, which picks one of the readers in characters.ts by schema and by the fields
 * present. The result is not yet form content: readImportAsFields still has to check and convert
 * it. Only battle cards carry a sourceSchema.
 */
export interface ImportRecord {
  character: Readonly<JsonRecord>;
  /** Of a battle card only. */
  sourceSchema?: string;
}

const UNKNOWN_FORMAT =
  '未识别的导入格式。请粘贴自定义角色卡 JSON、VESKCP1 编码、战力导出 JSON，或包含 rawRanks/strength 的调试 JSON。';

export function parseWheelExportForCustomDuel(pasted: unknown): Outcome<ImportRecord> {
  const text = toSafeText(pasted).trim();
  if (!text) return refuse('text', 'required', '请先粘贴转盘导出数据或 VESKCP1 编码。');
  // Settled once, because it decides both how the text is decoded and whether its shape must be
  // guessed afterwards.
  const isCode = extractCombatPowerCode(text) !== '';
  let parsed: unknown;
  // Both the decoder and JSON.parse may throw on damaged text, and the player should get a refusal
  // then, not an exception.
  try {
    parsed = isCode ? decodeCombatPowerEnvelope(text) : JSON.parse(text);
  } catch (error) {
    return refuse('text', 'unreadable', messageOf(error, '导入失败。'));
  }
  // If the clone yields nothing, as for a JSON null, an empty record goes on. It matches no shape
  // and ends as unknown-format.
  const source = cloneDuelImportValue(parsed) ?? {};
  // A code without a character still passes here with an empty record; readImportAsFields refuses
  // it later for want of a name.
  const found = isCode ? { character: recordOf(source.character) } : recognize(source);
  return found ? accept(found) : refuse('text', 'unknown-format', UNKNOWN_FORMAT);
}

/**
 * The order of the tests matters, since the shapes overlap. A nested character with a name,
 * baseStats and a techniqueName is read as a battle card; without a technique or tags, or another
 * sign of a card, the same record is read as a wheel character.
 */
function recognize(source: JsonRecord): ImportRecord | undefined {
  const { schema, character } = source;
  const asCard = (card: JsonRecord): ImportRecord => ({
    character: normalizeCustomDuelCharacterCardImport(card),
    sourceSchema: firstText(schema, 'vesk-battle-character-card'),
  });
  // An export without its character is a damaged file, not a blank card.
  if (schema === CHARACTER_CARD_EXPORT_SCHEMA) return isRecord(character) ? asCard(character) : undefined;
  // The power of the technique and the constitution flag are read from the record around the
  // character, hence the whole source goes along.
  if (schema === WORKBENCH_EXPORT_SCHEMA)
    return isRecord(character) ? asCard(toBattleCard(character, source)) : undefined;
  if (isCustomDuelCharacterCardPayload(source)) return asCard(source);
  if (isRecord(character)) {
    if (isCustomDuelCharacterCardPayload(character)) return asCard(character);
    // The export schema alone is enough here, even if the character has neither profile nor stats.
    if (character.encodedCombatProfile || character.baseStats || schema === 'vesk-combat-power-export')
      return { character: normalizeWheelImportCharacter(character) };
  }
  // Comes last, as it looks only at the strength fields and builds the character from the top
  // level of the source.
  if (source.strength || source.rawRanks || source.instantCombatProfile)
    return { character: buildCharacterFromWheelExportObject(source) };
  return undefined;
}

/** The ids of its techniques are mere numbers, and the form had no script for its domain. */
const toBattleCard = (
  canonical: JsonRecord,
  { techniquePower, specialConstitutionStatsApplied }: JsonRecord,
): JsonRecord => ({
  ...projectCharacterToRuntime(canonical),
  ...(techniquePower !== undefined && { techniquePower }),
  specialConstitutionStatsApplied,
  techniqueFamilies: [],
  domainScript: null,
});

function isCustomDuelCharacterCardPayload(source: JsonRecord): boolean {
  // Truthiness decides: domainScript: null says nothing, while an empty selectedToolTags list
  // already marks a battle card.
  const hasAny = (...fields: string[]): boolean => fields.some((field) => source[field]);
  // Each of the first four signs suffices alone. Name, stats and technique count only together,
  // because wheel characters can have some of them as well.
  return (
    source.schema === CHARACTER_CARD_EXPORT_SCHEMA ||
    source.customDuel === true ||
    [source.customHandCards, source.specialHandCards, source.specialHands].some(Array.isArray) ||
    hasAny('domainScript', 'selectedLibrary', 'selectedMechanisms', 'selectedToolTags') ||
    (hasAny('characterId', 'displayName', 'name') &&
      hasAny('baseStats', '四轴') &&
      hasAny('techniqueName', 'techniqueText', 'technique', 'specialHandTags', '特殊手札'))
  );
}
