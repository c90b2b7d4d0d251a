// What the units on the battlefield mean for a side's own survival.
import { clamp, toNumber } from '../../base/numbers.ts';
import { includesAny } from '../../base/text.ts';
import { authoredText } from '../authored.ts';
import type { BattlefieldUnit, DuelBattle, DuelResource, DuelSide } from '../types.ts';

type Field = Partial<Pick<DuelBattle, 'battlefieldUnits' | 'blimmerathProxy'>>;

/** At 0 HP a side has lost, unless its shikigami still fights in its place. */
export function isDuelResourceDefeated(
  resource: Pick<DuelResource, 'hp'> | null | undefined,
  battle: Field,
  side: DuelSide | '',
): boolean {
  return !resource || (toNumber(resource.hp) <= 0 && !isBlimmerathProxyProtectingSide(battle, side));
}

export function isBlimmerathProxyProtectingSide(battle: Field, side: DuelSide | ''): boolean {
  const proxy = side === '' ? undefined : battle.blimmerathProxy?.[side];
  if (!proxy?.active) return false;
  if (!proxy.unitId) return true;
  const unit = battle.battlefieldUnits?.find(({ id }) => id === proxy.unitId);
  if (!unit || unit.active === false || unit.defeated) return false;
  return toNumber(unit.hp ?? unit.currentHp ?? unit.unitStats?.currentHp ?? unit.unitStats?.maxHp) > 0;
}

export interface ManifestedCompanion {
  /** At least 1, of its side's cursed energy. */
  regenMultiplier: number;
  /** Share of the full HP that it gives back each round. */
  healRatio: number;
}

/** The cursed companion, fully manifested on that side. */
export function findManifestedCompanion(battle: Field, side: DuelSide | ''): ManifestedCompanion | null {
  const unit = battle.battlefieldUnits?.find(
    (candidate) =>
      candidate.active === true &&
      !candidate.defeated &&
      (candidate.controllerSide || candidate.ownerSide || candidate.side) === side &&
      isCalvenneYsmeerManifestedUnit(candidate),
  );
  if (!unit || side === '') return null;
  const read = (field: string, fallback: number): number =>
    toNumber(unit[field] ?? unit.unitStats?.[field], fallback);
  return {
    regenMultiplier: Math.max(1, read('calvenneYsmeerCeRegenMultiplier', 2)),
    healRatio: clamp(read('calvenneYsmeerHpRegenMaxRatio', 0.05), 0, 1),
  };
}

const COMPANION_NAMES = ['ysmeer_full_manifestation', 'calvenne_ysmeer_manifestation', '奎隆伊斯蜜'];

export function isCalvenneYsmeerManifestedUnit(unit: BattlefieldUnit): boolean {
  const { id, cardId, actionId, name, label, summonLane, zoneLabel, tags, unitStats } = unit;
  const words = [id, cardId, actionId, name, label, summonLane, zoneLabel, tags, unitStats?.tags];
  return includesAny(words.flat().map(authoredText).join(' '), COMPANION_NAMES);
}
