// Three kinds of summon come only once a battle for each side: a shikigami of the ten shadows, the companion in
// its full manifestation, and a stocked curse.

import { getRuntimeActionNumber } from '../actions/numbers.ts';
import {
  isCalvenneYsmeerFullManifestationAction,
  isCurseSpiritManipulationUniqueSummonAction,
  isTenShadowsUniqueShikigamiAction,
} from '../actions/summon-kinds.ts';
import { copyCard } from '../card-record.ts';
import { getDuelActionTurnNumber } from '../turns.ts';
import type {
  BattlefieldUnit,
  DuelAction,
  DuelBattle,
  DuelSide,
  OnceSummonRecord,
  SummonedLogEntry,
} from '../types.ts';

interface OnceSummonKind {
  isOfKind(action: DuelAction): boolean;
  marks: 'tenShadowsSummonState' | 'ysmeerManifestationSummonState' | 'curseSpiritSummonState';
  /** The keys that a logged summon has used up. A battle that was copied may have its log and no marks. */
  loggedKeys(entry: SummonedLogEntry): readonly string[];
  details(battle: DuelBattle, action: DuelAction): Partial<OnceSummonRecord>;
}

const idsOf = ({ unitCardId, cardId, actionId }: SummonedLogEntry): string[] => [
  unitCardId,
  cardId,
  actionId,
];

const SHIKIGAMI: OnceSummonKind = {
  isOfKind: isTenShadowsUniqueShikigamiAction,
  marks: 'tenShadowsSummonState',
  loggedKeys: (entry) => (entry.uniqueTenShadowsSummon ? idsOf(entry) : []),
  details: ({ round }) => ({ round }),
};

const COMPANION: OnceSummonKind = {
  isOfKind: isCalvenneYsmeerFullManifestationAction,
  marks: 'ysmeerManifestationSummonState',
  loggedKeys: (entry) =>
    entry.uniqueYsmeerManifestationSummon ? [entry.uniqueSummonKey, ...idsOf(entry)] : [],
  details: (battle, action) => ({
    unitCardId: action.summonSpec?.unitCardId ?? '',
    uniqueSummonKey: getTenShadowsSummonKey(action),
    round: getDuelActionTurnNumber(battle),
    oneShotManifestation: true,
  }),
};

const STOCKED_CURSE: OnceSummonKind = {
  isOfKind: isCurseSpiritManipulationUniqueSummonAction,
  marks: 'curseSpiritSummonState',
  loggedKeys: (entry) => (entry.uniqueCurseSpiritSummon ? idsOf(entry) : []),
  details: (battle) => ({ round: getDuelActionTurnNumber(battle), oneShotStock: true }),
};

/** All three kinds are counted under this key. */
function getTenShadowsSummonKey({ summonSpec, cardId, actionId, id }: DuelAction): string {
  return summonSpec?.uniqueSummonKey || summonSpec?.unitCardId || cardId || actionId || id;
}

export function hasTenShadowsShikigamiBeenSummoned(
  battle: DuelBattle,
  side: DuelSide,
  action: DuelAction,
): boolean {
  return isUsedUp(SHIKIGAMI, battle, side, action);
}

export function hasCalvenneYsmeerManifestationBeenSummoned(
  battle: DuelBattle,
  side: DuelSide,
  action: DuelAction,
): boolean {
  return COMPANION.isOfKind(action) && isUsedUp(COMPANION, battle, side, action);
}

export function hasCurseSpiritManipulationSummonBeenUsed(
  battle: DuelBattle,
  side: DuelSide,
  action: DuelAction,
): boolean {
  return isUsedUp(STOCKED_CURSE, battle, side, action);
}

/** Marks the summon under each kind of which the card is. */
export function markOncePerBattleSummon(
  battle: DuelBattle,
  side: DuelSide,
  action: DuelAction,
  unit: BattlefieldUnit,
): void {
  for (const kind of [SHIKIGAMI, COMPANION, STOCKED_CURSE])
    if (kind.isOfKind(action))
      putMark(kind, battle, side, getTenShadowsSummonKey(action), {
        unitId: unit.id,
        unitName: unit.name,
        actionId: action.actionId || action.id,
        cardId: action.cardId ?? '',
        ...kind.details(battle, action),
      });
}

/** The general that the tuning ritual calls counts among the shikigami, whichever card called it. */
export function markUnattunedGeneralSummoned(
  battle: DuelBattle,
  side: DuelSide,
  unit: BattlefieldUnit,
): void {
  const mark: OnceSummonRecord = { unitId: unit.id, unitName: unit.name, uniqueTenShadowsSummon: true };
  putMark(SHIKIGAMI, battle, side, 'blimmerath_unsubdued_unit', mark);
}

/** The numbers on the card of a stocked curse are the unit's: its release is no attack. */
export function stripCurseSpiritSummonEntryDamage(action: DuelAction): DuelAction {
  const entersQuietly =
    action.summonEntryDamageDisabled ||
    action.summonSpec?.entryDamageDisabled ||
    isCurseSpiritManipulationUniqueSummonAction(action);
  if (!entersQuietly) return action;
  const harmless = { damage: 0, stabilityDamage: 0, ceDamage: 0 };
  const stripped: DuelAction = copyCard(action, {
    ...harmless,
    effect: { ...(action.effect ?? action.effects), ...harmless },
    evasionAllowed: false,
    summonEntryDamageDisabled: true,
  });
  if (action.damageType === 'summon_entry') stripped.damageType = 'none';
  if (getRuntimeActionNumber(action, 'block') <= 0) stripped.accuracyProfile = 'none';
  return stripped;
}

function isUsedUp(kind: OnceSummonKind, battle: DuelBattle, side: DuelSide, action: DuelAction): boolean {
  const key = getTenShadowsSummonKey(action);
  if (Object.hasOwn(battle[kind.marks]?.[side] ?? {}, key)) return true;
  return (battle.summonLog ?? []).some(
    (entry) => entry.reason === undefined && entry.actorSide === side && kind.loggedKeys(entry).includes(key),
  );
}

/** Authors choose keys. One in brackets is always an own field, even "__proto__". */
function putMark(
  { marks }: OnceSummonKind,
  battle: DuelBattle,
  side: DuelSide,
  key: string,
  mark: OnceSummonRecord,
): void {
  battle[marks] = { ...battle[marks], [side]: { ...battle[marks]?.[side], [key]: mark } };
}
