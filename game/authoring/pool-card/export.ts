// A character packed for the player's login card. The workbench's import reads the same record back.
import { APP_BUILD_VERSION } from '../../base/build.ts';
import { messageOf } from '../../base/errors.ts';
import { copyJson, type JsonRecord, listOf, recordOf } from '../../base/json.ts';
import { gradeLabel } from '../../base/visible-grades.ts';
import { buildDuelSpecialTagEvidenceText } from '../../character/hand-tags/hand-tag-evidence.ts';
import { normalizeCustomDuelMechanismSourceTags } from '../../duel/fighters/pool/mechanism-source-tags.ts';
import {
  inferCustomDuelTechniqueFamilies,
  inferCustomDuelTechniqueSpecialHandTags,
  sanitizeCustomDuelTechniqueSpecialHandTags,
} from '../../duel/fighters/pool/technique-tags.ts';
import type { DuelCharacterCard } from '../../duel/types.ts';
import { DUEL_SYSTEM_VERSION } from '../../duel/vocabulary.ts';
import { NONE } from '../character/character.ts';
import { getValidDuelStage } from './form.ts';
import { normalizeCustomDuelDirectHandCardShape } from './hand-shape.ts';

export const CHARACTER_CARD_EXPORT_SCHEMA = 'vesk-battle-character-card-export';

/**
 * Derived from the builder, so a field added there reaches CharacterStore without a second
 * declaration.
 */
export type CharacterCardExport = ReturnType<typeof buildCustomDuelCharacterCardExport>;

/**
 * The time comes from the caller. An invalid date makes toISOString throw, which
 * exportCustomDuelCharacterCard turns into a failed report.
 */
export function buildCustomDuelCharacterCardExport(card: DuelCharacterCard, exportedAt: Date) {
  return {
    schema: CHARACTER_CARD_EXPORT_SCHEMA,
    version: 1,
    status: 'CUSTOM_USER_CARD',
    source: 'custom-duel-character',
    siteVersion: APP_BUILD_VERSION,
    duelSystemVersion: DUEL_SYSTEM_VERSION,
    exportedAt: exportedAt.toISOString(),
    character: normalizeCustomDuelCharacterCardForExport(card),
    importHint: '可在自定义角色的“角色卡 / 转盘导出数据导入”中读取。',
  };
}

/** What the export asks of the login card. */
export interface CharacterStore {
  hasLogin(): boolean;
  /**
   * A store may answer with ok false or reject; the caller below turns either into a report.
   */
  addCharacterExportPayload(payload: CharacterCardExport): Promise<{ ok: boolean; message?: string }>;
}

/** For the status line; the reminder is for an alert. */
export interface StoreReport {
  ok: boolean;
  message: string;
  reminder?: string;
}

const NOT_STORED = '写入登录卡失败。';
const NO_LOGIN = '请先用登录卡 PNG 登录，再点击“存入登陆卡”。统一下载入口在“对战设置 > 管理卡面角色”。';

/** Without a store it answers as to a guest. */
export async function exportCustomDuelCharacterCard(
  characterId: string,
  own: readonly DuelCharacterCard[],
  exportedAt: Date,
  store?: CharacterStore,
): Promise<StoreReport> {
  // The search covers the given list and nothing else, so an id from outside it is refused before
  // the login is looked at.
  const card = own.find((each) => each.characterId === characterId);
  if (!card) return { ok: false, message: '没有找到要导出的自定义角色。' };
  if (!store?.hasLogin()) return { ok: false, message: NO_LOGIN };
  // Building the payload stands inside the try as well, so a card that cannot be packed ends in a
  // message and not in a rejected promise.
  try {
    const payload = buildCustomDuelCharacterCardExport(card, exportedAt);
    const { ok, message } = await store.addCharacterExportPayload(payload);
    // With ||, an empty message from the store also gives way to the fallback text.
    if (!ok) return { ok, message: message || NOT_STORED };
    // The name is read from the payload, where an empty displayName has already been replaced by
    // the name or the placeholder.
    const stored = `已存入登录卡：${payload.character.displayName}。请到“对战设置 > 管理卡面角色”统一下载。`;
    return { ok, message: message || stored, reminder: '记得导出登录卡！否则你的角色就消失了！' };
  } catch (error) {
    return { ok: false, message: messageOf(error, NOT_STORED) };
  }
}

/** The canonical record and the marks of a login card stay behind. */
function normalizeCustomDuelCharacterCardForExport(card: DuelCharacterCard) {
  const { tags, families } = collectTags(card);
  // Fields are listed one by one, so a new field of the card is not exported until it is added
  // here. Where || stands, an empty string also takes the default; where ?? stands, just null or
  // undefined does. name and displayName fill in for each other, as do techniqueText and
  // techniqueName. putTagsInPlace has to run before the shaping, which puts the card's own tags
  // ahead of those it is given.
  return copyJson({
    name: card.name || card.displayName || '未命名角色',
    hp: card.hp,
    mp: card.mp,
    四轴: card.四轴 ?? {},
    特殊手札: tags,
    specialHandTags: tags,
    explicitSpecialHandTags: tags,
    characterId: card.characterId,
    displayName: card.displayName || card.name || '未命名角色',
    customDuel: true,
    stage: getValidDuelStage(card.stage),
    baseStats: card.baseStats ?? {},
    specialConstitutionStatsApplied: card.specialConstitutionStatsApplied === true,
    innateTraits: card.innateTraits ?? [],
    loadout: card.loadout ?? [],
    selectedMechanisms: card.selectedMechanisms ?? [],
    selectedToolTags: card.selectedToolTags ?? [],
    selectedLibrary: card.selectedLibrary ?? {},
    techniqueText: card.techniqueText || card.techniqueName || NONE,
    techniqueFamilies: families,
    externalResource: card.externalResource || NONE,
    techniqueName: card.techniqueName || card.techniqueText || NONE,
    techniqueDescription: card.techniqueDescription || NONE,
    techniquePower: card.techniquePower || 'B',
    domainProfile: card.domainProfile || NONE,
    domainScript: card.domainScript ?? null,
    visibleGrade: card.visibleGrade || 'grade2',
    officialGrade: card.officialGrade || gradeLabel(card.visibleGrade),
    powerTier: card.powerTier || 'custom',
    debugManualCombatScore: card.debugManualCombatScore,
    debugManualCombatUnit: card.debugManualCombatUnit,
    customHandCards: (card.customHandCards ?? []).map((hand) =>
      normalizeCustomDuelDirectHandCardShape(putTagsInPlace(hand, tags), tags),
    ),
    notes: card.notes || NONE,
  });
}

/**
 * One of the character's tags may stand among the card's own, if its designer or an older page wrote it there. It goes back
 * to its place: in another order the untouched character would be a new version, and his other devices would ask which
 * one stays.
 */
function putTagsInPlace(hand: JsonRecord, given: readonly unknown[]): JsonRecord {
  // A copy, because the splice below would otherwise change the list of the stored card.
  const tags = [...listOf(hand.tags)];
  const written = listOf(recordOf(hand.canonicalCard).tags);
  // Starts at the first tag that the canonical card or the character knows, so that a missing tag
  // can go in ahead of it. With tags X, C, canonical B, C and B given, the start is 1 and the
  // result X, B, C.
  let place = tags.findIndex((tag) => written.includes(tag) || given.includes(tag));
  // Walks the canonical order. A tag already present moves the place to just behind it; a missing
  // one is inserted if the character has it, and is otherwise left out. Tags A, C, G with
  // canonical A, B, C and given B, G become A, B, C, G.
  for (const tag of written)
    if (tags.includes(tag)) place = tags.indexOf(tag) + 1;
    else if (given.includes(tag)) tags.splice(place++, 0, tag);
  return { ...hand, tags };
}

function collectTags(card: DuelCharacterCard) {
  const technique = [card.technique, card.techniqueName, card.selectedLibrary?.techniques];
  // The technique's texts and library picks serve twice: as the evidence against which tags are
  // sanitized, and as the source from which families are inferred.
  const evidence = buildDuelSpecialTagEvidenceText(...technique);
  const proven = (...lists: (string[] | undefined)[]) =>
    sanitizeCustomDuelTechniqueSpecialHandTags(
      lists.flatMap((list) => list ?? []),
      evidence,
    );
  const ofSources = normalizeCustomDuelMechanismSourceTags(card);
  const ofTechnique = inferCustomDuelTechniqueSpecialHandTags(...technique);
  // Stored entries come before derived ones in both lists. What is inferred from the technique
  // goes to the families, not to the tags.
  return {
    tags: proven(card.specialHandTags, card.特殊手札, card.explicitSpecialHandTags, ofSources),
    families: proven(card.techniqueFamilies, ofTechnique, inferCustomDuelTechniqueFamilies(evidence)),
  };
}
