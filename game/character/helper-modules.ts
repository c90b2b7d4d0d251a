// The pure functions of this room as `VeskCharacter` offers them by name, in three modules.
import { decodeBase64Url, encodeBase64Url } from '../base/base64.ts';
import * as grades from '../base/visible-grades.ts';
import * as lookups from './lookups.ts';
import * as panelStats from './panel-stats.ts';
import * as powerCode from './power-code.ts';
import * as powerUnits from './power-units.ts';
import * as profile from './profile.ts';
import * as ranks from './ranks.ts';

/**
 * Builds the frozen metadata record of one helper module. The moduleId is also written as `layer`,
 * so the two agree unless the details say otherwise. The place of the spread matters: details come
 * after the common fields and may replace them, for instance `behavior`, but before `touchesDom`,
 * `touchesState` and `status`, which therefore keep the values written here whatever a caller
 * passes.
 */
function describe<Details extends object>(moduleId: string, details: Details) {
  // The freeze reaches only the first level. That is enough while the details hold plain texts and
  // booleans, as they do below; a nested object or list would stay changeable and would need its
  // own freeze.
  return Object.freeze({
    namespace: 'VeskCharacter',
    moduleId,
    version: '0.1.0-helper-candidate',
    layer: moduleId,
    moduleFormat: 'esm',
    scriptType: 'module',
    behavior: 'pure-helper',
    ...details,
    touchesDom: false,
    touchesState: false,
    status: 'CANDIDATE',
  });
}

/**
 * Held in a constant because the list below uses it twice, as `metadata` and as the result of the
 * module's metadata getter. Both must be the same object, or the two descriptions could drift
 * apart.
 */
const profileMetadata = describe('character-profile', {});
const strengthMetadata = describe('character-strength', {
  formulaPolicy: 'shows ranks, grades and units; evaluates no fight',
});
/**
 * The prefix is read from the codec's own constant, so the description follows when the format's
 * prefix changes. It names the default only: a caller who passes another `prefix` in the options
 * gets codes that begin differently.
 */
const powerCodeMetadata = describe('character-export-import', {
  codecPrefix: powerCode.COMBAT_POWER_CODE_PREFIX,
  touchesStorage: false,
});

/**
 * The index registers these entries in this order, each under its `metadata.moduleId`. The keys of
 * `helpers` are the names that callers use, so a function may be renamed in its own file as long
 * as its key stays. The functions are handed over detached from their modules, so one that relied
 * on `this` would break. `as const` binds the type checker only; at run time the list and its
 * `helpers` are not frozen.
 */
export const helperModules = [
  {
    metadata: profileMetadata,
    helpers: {
      // Gives out the shared frozen record itself, not a copy, so callers can compare it by
      // identity.
      getCharacterProfileMetadata: () => profileMetadata,
      normalizeCharacterText: profile.normalizeCharacterText,
      normalizeCharacterLongText: profile.normalizeCharacterLongText,
      splitCharacterList: profile.splitCharacterList,
      mergeCharacterList: profile.mergeCharacterList,
      normalizeCharacterRank: profile.normalizeCharacterRank,
      normalizeCharacterGrade: profile.normalizeCharacterGrade,
      labelCharacterGrade: profile.labelCharacterGrade,
      normalizeCharacterStage: profile.normalizeCharacterStage,
      normalizeCharacterBaseStats: profile.normalizeCharacterBaseStats,
      normalizeSelectedLibrary: profile.normalizeSelectedLibrary,
      normalizeCharacterProfile: profile.normalizeCharacterProfile,
      getCharacterCards: lookups.getCharacterCards,
      sortCharacterCardsByName: lookups.sortCharacterCardsByName,
      lookupCharacterById: lookups.lookupCharacterById,
      lookupCharacterByName: lookups.lookupCharacterByName,
      lookupCharacter: lookups.lookupCharacter,
      getMechanismCards: lookups.getMechanismCards,
      lookupMechanismById: lookups.lookupMechanismById,
      lookupMechanismByName: lookups.lookupMechanismByName,
      lookupMechanism: lookups.lookupMechanism,
      matchMechanismsForText: lookups.matchMechanismsForText,
      matchMechanismsForProfile: lookups.matchMechanismsForProfile,
      normalizeMechanismSourceTags: profile.normalizeMechanismSourceTags,
    },
  },
  {
    metadata: strengthMetadata,
    helpers: {
      // The two render functions in this group return markup as text and leave its insertion to
      // the caller, which is why `touchesDom` can stay false.
      getCharacterStrengthMetadata: () => strengthMetadata,
      clampCharacterScore: ranks.clampCharacterScore,
      parseCharacterRank: ranks.parseCharacterRank,
      normalizeCharacterRankForStrength: ranks.normalizeCharacterRankForStrength,
      characterRankValue: ranks.characterRankValue,
      getCharacterRankScale: ranks.getCharacterRankScale,
      getCharacterRankBands: ranks.getCharacterRankBands,
      getCharacterRankFromScore: ranks.getCharacterRankFromScore,
      formatCharacterRankScore: ranks.formatCharacterRankScore,
      resolveCharacterPanelStat: panelStats.resolveCharacterPanelStat,
      renderCharacterPanelStatMarkup: panelStats.renderCharacterPanelStatMarkup,
      renderCharacterRankReferenceTable: panelStats.renderCharacterRankReferenceTable,
      normalizeVisibleGradeKey: grades.normalizeVisibleGradeKey,
      mapVisibleGradeText: grades.mapVisibleGradeText,
      labelVisibleGrade: grades.labelVisibleGrade,
      visibleGradeRank: grades.visibleGradeRank,
      visibleGradeCategoryRank: grades.visibleGradeCategoryRank,
      compareVisibleGrades: grades.compareVisibleGrades,
      isVisibleGradeBelow: grades.isVisibleGradeBelow,
      getDeterministicGradeRanges: grades.getDeterministicGradeRanges,
      getVisibleGradeFromScore: grades.getVisibleGradeFromScore,
      resolveVisibleGrade: grades.resolveVisibleGrade,
      formatCombatPowerUnit: powerUnits.formatCombatPowerUnit,
      getCombatPowerUnitBand: powerUnits.getCombatPowerUnitBand,
      buildCombatPowerUnit: powerUnits.buildCombatPowerUnit,
      buildCharacterDisruptionUnit: powerUnits.buildCharacterDisruptionUnit,
      normalizeDuelRankForImport: ranks.normalizeDuelRankForImport,
    },
  },
  {
    metadata: powerCodeMetadata,
    helpers: {
      // Two functions appear here under two names each: `encodeCombatPowerPayload` is
      // `encodeCombatPowerEnvelope`, and `decodeCombatPowerImportCode` is
      // `decodeCombatPowerEnvelope`. A change to either function reaches both names.
      getCharacterExportImportMetadata: () => powerCodeMetadata,
      hashCombatPowerEnvelope: powerCode.hashCombatPowerEnvelope,
      mixCombatPowerEnvelopeBytes: powerCode.mixCombatPowerEnvelopeBytes,
      buildCombatPowerEnvelope: powerCode.buildCombatPowerEnvelope,
      encodeCombatPowerEnvelope: powerCode.encodeCombatPowerEnvelope,
      decodeCombatPowerEnvelope: powerCode.decodeCombatPowerEnvelope,
      validateCombatPowerEnvelopePayload: powerCode.validateCombatPowerEnvelopePayload,
      extractCombatPowerCode: powerCode.extractCombatPowerCode,
      base64UrlEncodeBytes: encodeBase64Url,
      base64UrlDecodeToBytes: decodeBase64Url,
      encodeCombatPowerPayload: powerCode.encodeCombatPowerEnvelope,
      decodeCombatPowerImportCode: powerCode.decodeCombatPowerEnvelope,
    },
  },
] as const;
