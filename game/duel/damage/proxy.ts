// The unattuned general fights in its summoner's place. While it stands he cannot fall, and it learns every attack
// that still reaches him; when it falls, it takes him along.
import { ownEntry } from '../../base/json.ts';
import { roundStored } from '../../base/numbers.ts';
import { isBlimmerathProxyProtectingSide } from '../resources/battlefield.ts';
import { getDuelResourceSideLabel, recordDuelResourceChange } from '../resources/log.ts';
import { getDuelResourcePair } from '../resources/resource.ts';
import { getBattleSpecialAbilitiesForRuntime } from '../rule-documents.ts';
import { runBattleSpecialEntry } from '../special-abilities/runtime.ts';
import { getDuelActionTurnNumber } from '../turns.ts';
import {
  type BattlefieldUnit,
  type BlimmerathAdaptation,
  type BlimmerathDefeat,
  type BlimmerathProxyState,
  DUEL_SIDES,
  type DuelAction,
  type DuelBattle,
  type DuelResource,
  type DuelSide,
  otherSide,
} from '../types.ts';

/** After so many hits, an attack does nothing any more. */
const HITS_TO_ADAPT = 4;

export function getBlimmerathProxyState(
  battle: DuelBattle,
  side: DuelSide,
): BlimmerathProxyState | undefined {
  const proxy = battle.blimmerathProxy?.[side];
  return proxy?.active ? proxy : undefined;
}

/** Gives a protected summoner at 0 HP his last point back, and answers whether it did. */
function protectBlimmerathSummonerHp(battle: DuelBattle, side: DuelSide): boolean {
  const summoner = getDuelResourcePair(battle, side);
  if (summoner.hp > 0 || !isBlimmerathProxyProtectingSide(battle, side)) return false;
  summoner.hp = 1;
  battle.actionUiMessage = '布丽默拉仍在场，召唤者伤害由调幅仪式保护。';
  return true;
}

export function protectBlimmerathSummoners(battle: DuelBattle): void {
  for (const side of DUEL_SIDES) protectBlimmerathSummonerHp(battle, side);
}

/** Weakens a blow that reaches the summoner by how often its like has done so, and counts it. */
export function applyBlimmerathAdaptation(
  action: DuelAction,
  defender: DuelResource,
  battle: DuelBattle,
  damage: number,
  stabilityShock: number,
): BlimmerathAdaptation | undefined {
  const proxy = getBlimmerathProxyState(battle, defender.side);
  if (!proxy || damage <= 0) return undefined;
  const actionKey = action.actionId || action.cardId || action.id;
  const { attackMemory } = proxy;
  const countBefore = ownEntry(attackMemory, actionKey) ?? 0;
  const countAfter = Math.min(HITS_TO_ADAPT, countBefore + 1);
  const adaptation = 1 - countBefore / HITS_TO_ADAPT;
  const damageScale = askAbilitiesForScale(action, defender, battle, damage) ?? adaptation;
  // Authors choose ids. One in brackets is always an own field, even "__proto__".
  proxy.attackMemory = { ...attackMemory, [actionKey]: countAfter };
  return {
    actionKey,
    actionLabel: action.label || action.name || actionKey,
    countBefore,
    countAfter,
    damageScale: roundStored(damageScale, 4),
    originalDamage: damage,
    adaptedDamage: Math.max(0, Math.round(damage * damageScale)),
    originalStabilityShock: roundStored(stabilityShock, 4),
    adaptedStabilityShock: roundStored(Math.max(0, stabilityShock * adaptation), 4),
  };
}

/** Asked of every unit that falls. The abilities' document says what the general's fall does to its summoner. */
export function handleBlimmerathUnitDefeat(
  battle: DuelBattle,
  unit: BattlefieldUnit,
): BlimmerathDefeat | undefined {
  const proxy = DUEL_SIDES.map((side) => getBlimmerathProxyState(battle, side)).find(
    (state) => state?.unitId === unit.id,
  );
  if (!proxy) return undefined;
  const { side } = proxy;
  const summoner = getDuelResourcePair(battle, side);
  const card = { id: unit.id, cardId: unit.cardId };
  const { defeatedEffect = FALLS_WITH_IT } = runBattleSpecialEntry('summonDefeated', {
    abilities: getBattleSpecialAbilitiesForRuntime(),
    battle,
    side,
    actor: summoner,
    opponent: getDuelResourcePair(battle, otherSide(side)),
    action: card,
    card,
    turn: getDuelActionTurnNumber(battle),
  });

  summoner.statusEffects = summoner.statusEffects.filter(
    ({ id }) => !defeatedEffect.removeStatuses.includes(id),
  );
  if (defeatedEffect.ownerHpZero) summoner.hp = 0;
  if (defeatedEffect.deactivateProxy) {
    proxy.active = false;
    proxy.endedRound = getDuelActionTurnNumber(battle);
  }
  battle.actionUiMessage = '布丽默拉代打结束，召唤者体势崩解。';
  recordDuelResourceChange(battle, {
    side,
    title: '布丽默拉被击破',
    detail: `${getDuelResourceSideLabel(side)}召唤的布丽默拉已被击败，体势崩解。`,
    type: 'blimmerath_defeat',
    delta: { hp: -1, blimmerathProxyActive: false },
  });
  return { side, actorName: summoner.name, hpBefore: 1, hpAfter: summoner.hp, defeated: true };
}

const FALLS_WITH_IT = { ownerHpZero: true, deactivateProxy: true, removeStatuses: ['blimmerathSubstitute'] };

function askAbilitiesForScale(
  action: DuelAction,
  defender: DuelResource,
  battle: DuelBattle,
  damage: number,
): number | undefined {
  const { damage: modified } = runBattleSpecialEntry('damageModifier', {
    abilities: getBattleSpecialAbilitiesForRuntime(),
    battle,
    side: defender.side,
    actor: defender,
    action,
    card: action,
    damage,
    turn: getDuelActionTurnNumber(battle),
  });
  return modified && modified.after / Math.max(1, damage);
}
