// The units that a family calls by itself, once a battle. They cost no upkeep, never leave and never guard; one
// that has fallen is not replaced.
import { getActionLabel } from '../actions/words.ts';
import { isDuelUnitAlive } from '../resources/battlefield.ts';
import { applyDuelSummonAction } from '../summons/summoning.ts';
import type {
  BattlefieldUnit,
  DuelAction,
  DuelBattle,
  DuelResource,
  DuelSide,
  SummonSpec,
} from '../types.ts';

export type Companion = SummonSpec & Required<Pick<SummonSpec, 'uniqueSummonKey' | 'unitStats'>>;

export interface CalledCompanion {
  /** Empty when the summon failed. */
  unitId: string;
  /** It came with this call. */
  created: boolean;
  active: boolean;
}

/** Finds the side's companion, or summons it in the name of the card. */
export function callCompanion(
  companion: Companion,
  tags: readonly string[],
  card: DuelAction,
  actor: DuelResource,
  battle: DuelBattle,
): CalledCompanion {
  const known = findDuelUniqueSummonUnit(battle, actor.side, companion.uniqueSummonKey);
  const unit = known ?? applyDuelSummonAction(summonCardFor(companion, tags, card), actor, battle)?.unit;
  if (!unit) return { unitId: '', created: false, active: false };
  return { unitId: unit.id, created: !known, active: isDuelUnitAlive(unit) };
}

export function isCompanionInPlay(battle: DuelBattle, unitId: string): boolean {
  return battle.battlefieldUnits?.some((unit) => unit.id === unitId && isDuelUnitAlive(unit)) ?? false;
}

/** Also one that has left play. */
function findDuelUniqueSummonUnit(
  battle: DuelBattle,
  side: DuelSide,
  key: string,
): BattlefieldUnit | undefined {
  return battle.battlefieldUnits?.find(
    (unit) => unit.ownerSide === side && (unit.uniqueSummonKey || unit.unitStats.uniqueSummonKey) === key,
  );
}

function summonCardFor(companion: Companion, tags: readonly string[], card: DuelAction): DuelAction {
  const label = getActionLabel(card);
  return {
    id: card.id,
    actionId: card.actionId || card.id,
    cardId: card.cardId || card.id,
    label,
    name: label,
    tags: [...tags],
    summonSpec: {
      ...companion,
      control: 'player_controlled',
      placement: 'shikigami_zone',
      durationRounds: 0,
      maintenanceCeCost: 0,
    },
    unitStats: companion.unitStats,
    guardRules: { neverCountsAsGuard: true },
    targetingRules: { neverCountsAsGuard: true },
  };
}
