// 佩尔德, the bird of 星之怒. One card calls it and calls it back; while it stands it guards, strikes and eats mass.
import { clamp, roundStored } from '../../base/numbers.ts';
import { getDuelBattlefieldUnits, logSummon } from '../field/units.ts';
import { getDuelActionTurnNumber } from '../turns.ts';
import type { BattlefieldUnit, DuelAction, DuelBattle, DuelSide, PelldryxSpec, UnitStats } from '../types.ts';

const CARD_ID = 'star_rage_pelldryx_unit';
const NAME = '佩尔德';

/**
 * Builds the bird from the card's `starRagePelldryxUnit`, filling each missing field with a
 * default, puts it on the battlefield, logs the summon and returns the unit. A card without that
 * record still yields a complete bird: 150 HP, 100 damage and 50 block.
 */
export function summonStarRagePelldryx(
  battle: DuelBattle,
  side: DuelSide,
  action: DuelAction,
): BattlefieldUnit {
  const spec = action.starRagePelldryxUnit ?? {};
  const round = getDuelActionTurnNumber(battle);
  const unitStats = readStats(spec, action);
  // Counted up before the id is built, so two birds of one side in the same round still get
  // different ids: in round 3 the first ends in `_3_1`, the next in `_3_2`.
  battle.starRagePelldryxSeq = (battle.starRagePelldryxSeq ?? 0) + 1;
  // Texts fall back with `||`, so an empty one takes the default too. The upkeep uses `??`: a
  // written 0 stays 0, and only a missing one becomes 1. Tags and rules are spread into new
  // containers, so changing a tag on the unit leaves the card as it was.
  const unit: BattlefieldUnit = {
    id: [CARD_ID, side, round, battle.starRagePelldryxSeq].join('_'),
    cardId: spec.cardId || CARD_ID,
    actionId: action.actionId || action.id,
    name: spec.name || NAME,
    label: spec.label || spec.name || NAME,
    side,
    ownerSide: side,
    controllerSide: side,
    control: spec.control ?? 'player_controlled',
    placement: spec.placement || 'shikigami_zone',
    tags: spec.tags?.length ? [...spec.tags] : ['星之怒', NAME, '式神', 'star_rage', 'shikigami'],
    unitStats,
    hp: unitStats.maxHp,
    maxHp: unitStats.maxHp,
    damage: unitStats.damage,
    damageType: unitStats.damageType,
    guardRules: {
      ...(spec.guardRules ?? { protectOwner: true, interceptsOpponentAttacks: true, priority: 24 }),
    },
    targetingRules: { ...spec.targetingRules },
    maintenanceCeCost: Math.max(0, spec.maintenanceCeCost ?? 1),
    active: true,
    starRagePelldryx: true,
    spawnedBy: action.id,
    spawnedRound: round,
    durationRounds: 0,
    expiresAfterRound: 0,
  };
  getDuelBattlefieldUnits(battle).push(unit);
  logSummon(battle, {
    ...describeMove(unit, action, round),
    reason: 'star-rage-pelldryx-summon',
    cardId: action.cardId ?? '',
    unitCardId: unit.cardId,
    control: unit.control,
  });
  return unit;
}

export function recallStarRagePelldryx(battle: DuelBattle, unit: BattlefieldUnit, action: DuelAction): void {
  const round = getDuelActionTurnNumber(battle);
  // The unit is only switched off and stamped with the round. It is not taken out of the list
  // here, and its HP stays as it was.
  unit.active = false;
  unit.recalledRound = round;
  logSummon(battle, { ...describeMove(unit, action, round), reason: 'star-rage-pelldryx-recall' });
}

function readStats(spec: PelldryxSpec, card: DuelAction) {
  const maxHp = Math.max(1, spec.maxHp ?? 150);
  // The unit's short name wins, then its prefixed name, then the card's own field. A 0 counts as
  // given and ends the search: 0 on the unit beats 0.5 on the card.
  const ceScale = spec.cePoolDamageScale ?? spec.starRageCePoolDamageScale ?? card.starRageCePoolDamageScale;
  const ceLimit =
    spec.cePoolMaxMultiplier ?? spec.starRageCePoolMaxMultiplier ?? card.starRageCePoolMaxMultiplier;
  const martialScale =
    spec.martialDamageScale ?? spec.starRageMartialDamageScale ?? card.starRageMartialDamageScale;
  const martialLimit =
    spec.martialMaxMultiplier ?? spec.starRageMartialMaxMultiplier ?? card.starRageMartialMaxMultiplier;
  // Out-of-range numbers are pulled to the nearest bound, not replaced by the default: `maxHp` 0
  // becomes 1, a reduction of 1 becomes 0.95, and a multiplier limit of 0.5 becomes 1.
  return {
    maxHp,
    currentHp: maxHp,
    damage: Math.max(0, spec.damage ?? 100),
    block: Math.max(0, spec.block ?? 50),
    damageReductionRatio: roundStored(clamp(spec.damageReductionRatio ?? 0.5, 0, 0.95), 4),
    blockIgnoreRatio: roundStored(clamp(spec.blockIgnoreRatio ?? 0, 0, 0.9), 4),
    cePoolDamageScale: Math.max(0, ceScale ?? 0),
    cePoolMaxMultiplier: Math.max(1, ceLimit ?? 1),
    martialDamageScale: Math.max(0, martialScale ?? 0),
    martialMaxMultiplier: Math.max(1, martialLimit ?? 1),
    damageType: spec.damageType || 'shikigami_melee',
    accuracyProfile: spec.accuracyProfile || 'melee',
  } satisfies UnitStats;
}

function describeMove({ id, name, ownerSide }: BattlefieldUnit, action: DuelAction, round: number) {
  return { round, actorSide: ownerSide, actionId: action.id, unitId: id, unitName: name };
}
