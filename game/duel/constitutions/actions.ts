// How an action looks to a body with a special constitution: as a cursed tool, as a blow, or as a technique.
import { createTextMemo } from '../../base/remember.ts';
import type { DuelAction } from '../types.ts';
import { REMEMBERED_CARDS } from '../vocabulary.ts';

const SPECIAL_EFFECTS = [
  'physical_tyrant_awakening',
  'super_vessel_morvane_appeal',
  'curse_positive_energy_shell',
] as const;
/**
 * Keys the table of handlers in cards.ts, so an id added to the list does not compile until it has
 * a handler there.
 */
export type SpecialEffectId = (typeof SPECIAL_EFFECTS)[number];

const CURSED_TOOL = /咒具|cursed?[_\s-]?tool/i;
/**
 * The English word needs a space, an underscore or an end of the text on both sides, so
 * melee_strike fits and melee-strike does not. The Chinese words fit anywhere.
 */
const MELEE = /(?:^|[\s_])melee(?:$|[\s_])|[体體][术術]|近[战戰]|肉搏|拳|踢|physical[_\s-]?attack/i;
/** The answers to a domain that need no cursed energy are still named after domains. */
const WITHOUT_CURSED_ENERGY =
  /zero[_\s-]?ce[_\s-]?heavenly[_\s-]?restriction|special[_\s-]?constitution[_\s-]?physical[_\s-]?tyrant/i;
const TECHNIQUE =
  /[术術]式|玄契|生得|[领領]域|(?:^|[\s_-])technique(?:$|[\s_-])|domain[\s_-]|cursed[_\s-]?technique/i;
const TECHNIQUE_TYPES: ReadonlySet<string> = new Set(['technique', 'domain', 'domain_maintenance']);
/**
 * Tags that do not point to a technique. They are compared whole, and a tag outside this list
 * counts as a technique family, so a new family without techniques has to be entered here.
 */
const OTHER_FAMILIES =
  /^(?:public_baseline|trial_defender_common|zero_ce_heavenly_restriction|special_constitution_\w+|cursed_tool_user|obquintar|vondrecol|ophirant|wendrabo|drisquane|weapon_inventory_curse|estravo_evasion|assistant_supervisor|thuvrenic)$/i;

/**
 * A cursed tool is neither of the others, but a blow can be a technique as well.
 */
interface ActionKind {
  isCursedTool: boolean;
  isMelee: boolean;
  isCursedTechnique: boolean;
}

export function isCursedToolAction(action: DuelAction): boolean {
  return kindOf(action).isCursedTool;
}

export function isMeleeAction(action: DuelAction): boolean {
  return kindOf(action).isMelee;
}

export function isCursedTechniqueAction(action: DuelAction): boolean {
  return kindOf(action).isCursedTechnique;
}

/** Which of the constitutions' own cards it is, if one. */
export function getSpecialEffectId(action: DuelAction): string {
  // The first place that names an effect wins. The id is returned as written, so the caller has to
  // check that it is a known one.
  const { specialConstitutionEffect, effect, effects } = action;
  return (
    specialConstitutionEffect ||
    effect?.special?.specialConstitutionEffect ||
    effects?.specialConstitutionEffect ||
    ''
  );
}

function kindOf(action: DuelAction): ActionKind {
  const type = action.cardType || action.type || '';
  const families = [action.matchTags, action.specialHandTags, action.特殊手札].flatMap((tags) => tags ?? []);
  const text = readActionText(action);
  // The key holds everything that searchKind reads. An input added there but not here would let
  // two different actions share one answer.
  return recall(`${text}|${type}|${families.join()}`, () => searchKind(text, type, families));
}

/** By the words themselves, since an action may be renamed. */
const recall = createTextMemo<ActionKind>(REMEMBERED_CARDS);

function searchKind(text: string, type: string, families: readonly string[]): ActionKind {
  const isCursedTool = CURSED_TOOL.test(text);
  const isMelee = !isCursedTool && MELEE.test(text);
  // A type or a word that names a technique counts even for a blow; family tags count only when
  // the action is no blow. Text with 拳 and the family shrine is thus melee alone, but with the
  // type technique it is both.
  const isNamedTechnique = TECHNIQUE_TYPES.has(type.toLowerCase()) || TECHNIQUE.test(text);
  return {
    isCursedTool,
    isMelee,
    isCursedTechnique:
      !isCursedTool &&
      !WITHOUT_CURSED_ENERGY.test(text) &&
      (isNamedTechnique || (!isMelee && families.some(isTechniqueFamily))),
  };
}

/**
 * The action's own specialHandTags are left out and reach the search only as families, so
 * cursed_tool_user standing there does not make the card a tool, while in matchTags it does.
 */
function readActionText(action: DuelAction): string {
  const { id, actionId, cardId, label, name, cardType, type, accuracyProfile, accuracy, damageType } = action;
  const special = action.effect?.special ?? {};
  return [
    ...[id, actionId, cardId, label, name, cardType, type, accuracyProfile, accuracy?.profile, damageType],
    ...[special.label, special.name, special.displayName, special.description, special.techniqueName],
    ...[action.tags, action.matchTags, special.tags, special.specialHandTags].map((tags) => tags?.join(' ')),
  ].join(' ');
}

function isTechniqueFamily(written: string): boolean {
  const tag = written.trim();
  return tag !== '' && tag !== '无' && !OTHER_FAMILIES.test(tag);
}
