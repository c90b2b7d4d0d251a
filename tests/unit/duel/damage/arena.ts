// Two fighters in a battle whose dice a test sets.
import { buildRuntimeUnitFromHandInjection } from '../../../../game/duel/field/hand-injections.ts';
import type { BattlefieldUnit, DuelBattle, DuelResource } from '../../../../game/duel/types.ts';
import { newBattle, newProxy } from '../battle.ts';

export interface Arena {
  battle: DuelBattle;
  attacker: DuelResource;
  defender: DuelResource;
}

/** Under these tactics the attacker aims no better, and the defender takes and dodges no more, than without any. */
export function arena(changes: Partial<DuelBattle> = {}, defending: Partial<DuelResource> = {}): Arena {
  const battle = newBattle({ selectedTactic: 'domain', opponentTactic: 'technique', ...changes });
  const { p1, p2 } = battle.resourceState;
  return { battle, attacker: p1, defender: Object.assign(p2, defending) };
}

/** As the tuning ritual leaves the defender. */
export function callGeneral({ battle, defender }: Arena): BattlefieldUnit {
  const general = buildRuntimeUnitFromHandInjection('blimmerath_unattuned_unit', {
    id: 'general',
    cardId: 'card_unit_blimmerath_unattuned',
    actionId: 'unit_blimmerath_unattuned',
    name: '布丽默拉',
    label: '布丽默拉',
    side: 'neutral',
    ownerSide: 'right',
    controllerSide: 'neutral',
    control: 'neutral_berserk',
    placement: 'battlefield',
    tags: [],
    active: true,
    spawnedBy: 'ritual',
    spawnedRound: 1,
    durationRounds: 0,
    expiresAfterRound: 0,
  });
  battle.battlefieldUnits = [...(battle.battlefieldUnits ?? []), general];
  battle.blimmerathProxy = { right: newProxy('right', general.id) };
  defender.hp = 1;
  defender.statusEffects.push({ id: 'blimmerathSubstitute', rounds: 999 });
  return general;
}
