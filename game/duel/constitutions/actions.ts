// How an action looks to a body with a special constitution: as a cursed tool, as a blow, or as a technique.
import { isRecord, type JsonRecord, listOf } from '../../base/json.ts';
import { oncePerRecord } from '../../base/remember.ts';
import { toSafeText } from '../../base/text.ts';
import { buildEvidenceText } from '../../character/constitutions.ts';
import type { DuelAction } from '../types.ts';

const SPECIAL_EFFECTS = [
  'physical_tyrant_awakening',
  'super_vessel_morvane_appeal',
  'curse_positive_energy_shell',
] as const;
export type SpecialEffectId = (typeof SPECIAL_EFFECTS)[number];

const CURSED_TOOL = /咒具|cursed?[_\s-]?tool/i;
const MELEE = /(?:^|[\s_])melee(?:$|[\s_])|[体體][术術]|近[战戰]|肉搏|拳|踢|physical[_\s-]?attack/i;
/** The answers to a domain that need no cursed energy are still named after domains. */
const WITHOUT_CURSED_ENERGY =
  /zero[_\s-]?ce[_\s-]?heavenly[_\s-]?restriction|special[_\s-]?constitution[_\s-]?physical[_\s-]?tyrant/i;
const TECHNIQUE =
  /[术術]式|玄契|生得|[领領]域|(?:^|[\s_-])technique(?:$|[\s_-])|domain[\s_-]|cursed[_\s-]?technique/i;
const TECHNIQUE_TYPES: ReadonlySet<string> = new Set(['technique', 'domain', 'domain_maintenance']);
const OTHER_FAMILIES =
  /^(?:public_baseline|trial_defender_common|zero_ce_heavenly_restriction|special_constitution_\w+|cursed_tool_user|obquintar|vondrecol|ophirant|wendrabo|drisquane|weapon_inventory_curse|estravo_evasion|assistant_supervisor|thuvrenic)$/i;

interface ActionKind {
  isCursedTool: boolean;
  isMelee: boolean;
  isCursedTechnique: boolean;
}

export function isCursedToolAction(action: DuelAction | null | undefined): boolean {
  return action ? kindOf(action).isCursedTool : false;
}

export function isMeleeAction(action: DuelAction | null | undefined): boolean {
  return action ? kindOf(action).isMelee : false;
}

export function isCursedTechniqueAction(action: DuelAction | null | undefined): boolean {
  return action ? kindOf(action).isCursedTechnique : false;
}

/** Which of the constitutions' own cards it is, if one. */
export function getSpecialEffectId(action: DuelAction | null | undefined): string {
  const special = isRecord(action?.effect?.special) ? action.effect.special : {};
  return toSafeText(
    action?.specialConstitutionEffect ||
      special.specialConstitutionEffect ||
      action?.effects?.specialConstitutionEffect,
  );
}

const kindOf = oncePerRecord((action: DuelAction): ActionKind => {
  const text = readActionText(action);
  const isCursedTool = CURSED_TOOL.test(text);
  const isMelee = !isCursedTool && MELEE.test(text);
  const isNamedTechnique =
    TECHNIQUE_TYPES.has(toSafeText(action.cardType || action.type).toLowerCase()) || TECHNIQUE.test(text);
  return {
    isCursedTool,
    isMelee,
    isCursedTechnique:
      !isCursedTool &&
      !WITHOUT_CURSED_ENERGY.test(text) &&
      (isNamedTechnique || (!isMelee && belongsToTechnique(action))),
  };
});

function readActionText(action: DuelAction): string {
  const { id, actionId, cardId, label, name, cardType, type, accuracyProfile, damageType } = action;
  const accuracy: JsonRecord = isRecord(action.accuracy) ? action.accuracy : {};
  return buildEvidenceText(
    ...[id, actionId, cardId, label, name, cardType, type, accuracyProfile, accuracy.profile, damageType],
    ...[action.tags, action.matchTags, action.effects, action.effect?.special],
  );
}

function belongsToTechnique(action: DuelAction): boolean {
  return [action.matchTags, action.specialHandTags, action.特殊手札]
    .flatMap((tags) => listOf(tags))
    .map((tag) => toSafeText(tag).trim())
    .some((tag) => tag !== '' && tag !== '无' && !OTHER_FAMILIES.test(tag));
}
