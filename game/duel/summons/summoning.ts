// A card calls a unit onto the battlefield, and the cards that belong to the unit into its owner's hand.
import { copyJson, pickFields } from '../../base/json.ts';
import { getDuelSpecialCardByCardId, prepareDirectBattleCardHandAction } from '../actions/battle-cards.ts';
import { getDuelCardTemplateByCardId } from '../actions/card-templates.ts';
import {
  isCalvenneYsmeerFullManifestationAction,
  isCurseSpiritManipulationUniqueSummonAction,
  isTenShadowsUniqueShikigamiAction,
} from '../actions/summon-kinds.ts';
import { uniqueFeatureList } from '../feature-text.ts';
import { markOncePerBattleSummon } from '../field/once-summons.ts';
import { getDuelBattlefieldUnits, logSummon } from '../field/units.ts';
import { getDuelActionTurnNumber } from '../turns.ts';
import type {
  BattlefieldUnit,
  DuelAction,
  DuelBattle,
  DuelResource,
  DuelSide,
  HandCard,
  StoredCard,
  SummonResult,
  SummonSpec,
  UnitGuardRules,
  UnitStats,
} from '../types.ts';
import { injectDuelGeneratedHandCard } from './generated-cards.ts';
import {
  collectDuelSummonZoneText,
  getDuelDefaultSummonPlacement,
  getDuelDefaultSummonZoneLabel,
} from './zones.ts';

/**
 * Turns a card with a summon spec into a unit on the battlefield and hands out the cards that come
 * with it. The unit is first put together from its template, the action and the spec, then added
 * to the battle's list; the upkeep card and the granted cards follow, and the summon is logged and
 * marked. Everything goes to the side named as owner, even when the unit itself will not obey and
 * stands as neutral. The unit has to be built before it is added, since its id is counted from the
 * units already there.
 */
const COMPANION_FINISHER_ID = 'card_calvenne_true_pure_love_cannon';
/**
 * Used only for a guard that has been given no priority of its own.
 */
const DEFAULT_GUARD_PRIORITY = 10;
/** CE a turn for each point of a unit's damage and HP, where nobody has named its upkeep. */
const UPKEEP_PER_DAMAGE = 0.32;
const UPKEEP_PER_HP = 0.035;

/** Nothing for a card that summons nothing. Whether the unit may come again is the gate's question. */
export function applyDuelSummonAction(
  action: DuelAction,
  actor: DuelResource,
  battle: DuelBattle,
): SummonResult | null {
  const spec = action.summonSpec;
  // Covers a missing spec as well as an empty unit id, and leaves before the battle is changed.
  if (!spec?.unitCardId) return null;
  // The spec may name an owner other than the side that played the card; the unit, the cards and
  // the log all follow that choice.
  const side = spec.ownerSide ?? actor.side;
  const unit = createUnit(action, spec, side, battle);
  getDuelBattlefieldUnits(battle).push(unit);

  // Answers the card already in the hand if there is one, so the result and the log can list cards
  // that this summon did not add.
  const give = (card: StoredCard | undefined): HandCard | null =>
    card ? injectDuelGeneratedHandCard(battle, side, card, action) : null;
  const maintenanceId = spec.requiresMaintenanceCardId;
  const maintenanceCard = maintenanceId ? give(getDuelCardTemplateByCardId(maintenanceId)) : null;
  // Cards that yield null are dropped by the empty array, so the list holds real cards only.
  const grantedHandCards = cardsGrantedBy(action).flatMap((card) => give(card) ?? []);

  logSummon(battle, {
    round: unit.spawnedRound,
    actorSide: side,
    actionId: action.actionId || action.id,
    cardId: action.cardId ?? '',
    unitCardId: spec.unitCardId,
    unitId: unit.id,
    unitName: unit.name,
    control: unit.control,
    maintenanceActionId: maintenanceCard?.id ?? '',
    grantedHandCards: grantedHandCards.map(({ id }) => id),
    maintenanceCeCost: unit.maintenanceCeCost,
    uniqueTenShadowsSummon: isTenShadowsUniqueShikigamiAction(action),
    uniqueYsmeerManifestationSummon: isCalvenneYsmeerFullManifestationAction(action),
    uniqueSummonKey: spec.uniqueSummonKey ?? '',
    uniqueCurseSpiritSummon: isCurseSpiritManipulationUniqueSummonAction(action),
  });
  markOncePerBattleSummon(battle, side, action, unit);
  return { unit, maintenanceCard, grantedHandCards };
}

/** The unit's own card, where it has one, goes before what the summoning card says of it. */
function createUnit(
  action: DuelAction,
  spec: SummonSpec,
  ownerSide: DuelSide,
  battle: DuelBattle,
): BattlefieldUnit {
  const { unitCardId } = spec;
  const template = getDuelCardTemplateByCardId(unitCardId);
  // The stats block is taken whole from the first source that has one: template, action, then
  // spec. A template block without maxHp is not filled up from the action's block. Its entries
  // override the fields picked from the template just before.
  const stats: UnitStats = copyJson({
    ...(template && pickFields(template, ['baseStats', 'raw', 'axes', 'attackProfile', 'maintenanceCeCost'])),
    ...(template?.unitStats ?? action.unitStats ?? spec.unitStats),
  });
  const turn = getDuelActionTurnNumber(battle);
  const name = template?.name || spec.unitName || unitCardId;
  const control = spec.control ?? stats.control ?? 'player_controlled';
  // Any other kind of control puts the unit on the neutral side without a controller, though
  // ownerSide still tells who called it.
  const obeys = control === 'player_controlled';
  // `||` lets a 0 pass to the next source, so a maxHp of 0 with a baseHp of 120 gives 120. The
  // unit starts with this value as both its HP and its maximum. Damage uses `??` instead, so a
  // stated 0 remains 0.
  const hp = stats.maxHp || stats.currentHp || template?.baseHp || 0;
  const damage = stats.damage ?? template?.damage ?? 0;
  // A named upkeep goes first, even when it is 0. Otherwise 40 damage and 100 HP cost 12.8 + 3.5 =
  // 16.3, raised to 17. The unit stores the figure as a whole number of at least 0.
  const upkeep =
    spec.maintenanceCeCost ??
    stats.maintenanceCeCost ??
    Math.ceil(damage * UPKEEP_PER_DAMAGE + hp * UPKEEP_PER_HP);
  // The turn of the summon counts as the first: called on turn 4 for 3 rounds, the unit gets 4 + 3
  // - 1 = 6 as its last round. With no duration, or a negative one, that field is 0.
  const durationRounds = Math.max(
    0,
    spec.durationRounds ?? template?.durationRounds ?? action.durationRounds ?? 0,
  );
  const zoneText = collectDuelSummonZoneText(action, template, spec, stats);
  const placement = spec.placement || stats.placement || getDuelDefaultSummonPlacement(zoneText);
  const targetingRules = { ...(template?.targetingRules ?? action.targetingRules ?? stats.targetingRules) };
  // Spread into a new object because the next step may write a priority into it, which must not
  // reach the shared template.
  const guardRules = { ...(template?.guardRules ?? action.guardRules ?? stats.guardRules) };
  // The exemption can stand in the targeting rules or in the guard rules, and either is enough. A
  // priority already set is kept, 0 included.
  if (obeys && standsGuard(guardRules) && !targetingRules.neverCountsAsGuard)
    guardRules.priority ??= stats.guardPriority ?? DEFAULT_GUARD_PRIORITY;

  // The id ends in the turn and the unit's place in the list: with two units present on turn 4 it
  // closes with 4_3. That keeps two units of the same card called one after the other apart.
  return {
    id: [unitCardId, ownerSide, turn, getDuelBattlefieldUnits(battle).length + 1].join('_'),
    cardId: template?.cardId || unitCardId,
    actionId: template?.actionId || unitCardId,
    name,
    label: name,
    side: obeys ? ownerSide : 'neutral',
    ownerSide,
    controllerSide: obeys ? ownerSide : '',
    control,
    placement,
    summonLane: spec.summonLane || stats.summonLane || '',
    zoneLabel: spec.zoneLabel || stats.zoneLabel || getDuelDefaultSummonZoneLabel(zoneText, placement),
    tags: uniqueFeatureList([template?.tags ?? [], action.tags ?? [], stats.tags ?? []].flat()),
    unitStats: stats,
    hp,
    maxHp: hp,
    damage,
    damageType: template?.damageType || stats.damageType || action.damageType || '',
    targetingRules,
    guardRules,
    maintenanceCeCost: Math.max(0, Math.round(upkeep)),
    uniqueSummonKey: spec.uniqueSummonKey || stats.uniqueSummonKey || '',
    lastMaintenanceRound: 0,
    active: true,
    spawnedBy: action.id,
    spawnedRound: turn,
    durationRounds,
    expiresAfterRound: durationRounds > 0 ? turn + durationRounds - 1 : 0,
  };
}

/**
 * Protecting the owner or intercepting attacks is enough on its own, but neverCountsAsGuard
 * overrules both.
 */
function standsGuard({
  protectOwner,
  interceptsOpponentAttacks,
  neverCountsAsGuard,
}: UnitGuardRules): boolean {
  return Boolean(protectOwner || interceptsOpponentAttacks) && !neverCountsAsGuard;
}

/** The companion's finisher is in no pool: her manifestation is the only way to it. */
function cardsGrantedBy(action: DuelAction): StoredCard[] {
  // Grants may be listed in the action's effects or on the action itself, and both lists count. An
  // id without a template is passed over silently.
  const ids = [...(action.effects?.grantHandCardsOnSummon ?? []), ...(action.grantHandCardsOnSummon ?? [])];
  const cards = uniqueFeatureList(ids)
    .flatMap((id) => getDuelCardTemplateByCardId(id) ?? [])
    .map((card): StoredCard => ({ ...card, handSource: 'summon-granted' }));
  // False for any other summon, and empty when the card is not found, so the finisher is added
  // only if both conditions hold. Its handSource is set after the spread and survives into the
  // generated card, which falls back on its own default only when none is given.
  const finisher =
    isCalvenneYsmeerFullManifestationAction(action) && getDuelSpecialCardByCardId(COMPANION_FINISHER_ID);
  if (finisher)
    cards.push({
      ...prepareDirectBattleCardHandAction(finisher),
      handSource: 'ysmeer-manifestation-granted',
    });
  return cards;
}
