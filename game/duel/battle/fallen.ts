// A fighter at 0 HP holds no domain, and no trial or jackpot that it made.
import { invalidateDuelActionChoices } from '../choices.ts';
import { closeDuelDomain } from '../sub-phase.ts';
import type { DuelBattle, DuelResource, DuelWinner } from '../types.ts';

/** Answers whether anything changed. */
export function cleanupDefeatedDuelDomains(battle: DuelBattle): boolean {
  const { p1, p2 } = battle.resourceState;
  const fallen = [p1, p2].filter((resource) => resource.hp <= 0 && holdsDomain(resource, battle));
  for (const resource of fallen) {
    closeDuelDomain(battle, resource, 'domainOwnerDefeated');
    resource.domain.load = 0;
    resource.domain.meltdownRisk = 0;
  }
  if (fallen.length > 0) invalidateDuelActionChoices(battle);
  return fallen.length > 0;
}

/** By HP alone, whatever keeps the duel open; empty while both stand. */
export function getDuelResourceWinner(battle: DuelBattle): DuelWinner | '' {
  cleanupDefeatedDuelDomains(battle);
  const { p1, p2 } = battle.resourceState;
  if (p1.hp <= 0) return p2.hp <= 0 ? 'draw' : 'right';
  return p2.hp <= 0 ? 'left' : '';
}

function holdsDomain({ domain, side }: DuelResource, battle: DuelBattle): boolean {
  return (
    domain.active ||
    domain.load > 0 ||
    battle.domainProfileStates[side] !== undefined ||
    battle.domainSubPhase?.owner === side
  );
}
