// The bosses stand on the night, so the night cannot import them: they are enlisted here, and found by mechanic.
import type { Boss } from '../bosses/boss.ts';
import type { VelinBattle } from './types.ts';

const byMechanic = new Map<string, Boss>();

/** Answers the step that dismisses them again. */
export function enlistBosses(bosses: readonly Boss[]): () => void {
  const rows = bosses.flatMap((boss) => boss.mechanicIds.map((id) => [id, boss] as const));
  const before = new Map(byMechanic);
  for (const [id, boss] of rows) byMechanic.set(id, boss);
  return () => {
    for (const [id] of rows) {
      const earlier = before.get(id);
      if (earlier) byMechanic.set(id, earlier);
      else byMechanic.delete(id);
    }
  };
}

export function findBoss({ bossMechanic }: { bossMechanic?: { id: string } | null }): Boss | undefined {
  return bossMechanic ? byMechanic.get(bossMechanic.id) : undefined;
}

export function bossOf(battle: VelinBattle): Boss | undefined {
  return findBoss(battle.activityContext);
}
