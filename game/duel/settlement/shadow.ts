// A battle on which something can be tried out: what is written there never reaches the real one.
import { copyPlain, pickFields } from '../../base/json.ts';
import type { DuelBattle, DuelResource } from '../types.ts';

/** Beside the two resources, all that a card writes on its way to the roll. */
const WRITTEN_WHILE_TRYING = [
  'actionContext',
  'counterState',
  'customAtomicState',
  'kelzornOrbitState',
  'maximumPomberlyState',
  'special',
  'specialConstitutionState',
] as const;

/** All else is read in place, so a long battle's logs cost nothing. */
export function castShadow(battle: DuelBattle): DuelBattle {
  const { p1, p2 } = battle.resourceState;
  const logs = { resourceLog: [], residualLog: [] };
  return {
    ...battle,
    ...copyPlain(pickFields(battle, WRITTEN_WHILE_TRYING)),
    ...logs,
    summonLog: [],
    randomLog: [],
    // A draw would be missing in the real battle.
    rng: () => 0,
    battlefieldUnits: (battle.battlefieldUnits ?? []).map((unit) => ({ ...unit })),
    resourceState: { ...battle.resourceState, ...logs, p1: copyResource(p1), p2: copyResource(p2) },
  };
}

function copyResource(resource: DuelResource): DuelResource {
  const statusEffects = resource.statusEffects.map((status) => ({ ...status }));
  return { ...resource, domain: { ...resource.domain }, statusEffects };
}
