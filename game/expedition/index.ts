// Importing this brings the night into the duel, with its bosses, and publishes it as `VeskVelinIncident`.
import { addDuelScenario } from '../duel/scenario.ts';
import { publish } from '../registry/namespaces.ts';
import { applyVelinBossDamageBudget } from './battle/damage-budget.ts';
import { enlistBosses } from './battle/find-boss.ts';
import { enforceVelinObjectiveEndContract, evaluateBattleState } from './battle/objectives.ts';
import { BOSS_MEMBERS, BOSSES } from './bosses/table.ts';
import { NIGHT_SCENARIO } from './encounter/scenario.ts';
import { render } from './night.ts';
import { nightPorts } from './ports.ts';
import { getCardRecord } from './records/card-record.ts';
import { getLoginIdentity } from './records/identity.ts';
import { startRunFlow } from './scenes/start.ts';

// Runs once, when the module is first loaded. The bosses are enlisted before the scenario is
// added, because the scenario passes its questions to whatever `bossOf` finds. The published
// object mostly hands on functions that live elsewhere.
enlistBosses(BOSSES);
addDuelScenario(NIGHT_SCENARIO);

export const VelinIncidentModule = {
  namespace: 'VeskVelinIncident',
  version: 'V26.7-global-ip-https-r45-20260719',
  render,
  startRunFlow,
  // Looks up the port at the time of the call, so a page that connects through `connectNight`
  // after this import is still reached.
  refreshLeaderboards: () => nightPorts.page.refreshLeaderboards(),
  evaluateBattleState,
  enforceVelinObjectiveEndContract,
  applyVelinBossDamageBudget,
  ...BOSS_MEMBERS,
  getState: () => getCardRecord(getLoginIdentity(), false),
};

publish('VeskVelinIncident', VelinIncidentModule);

/**
 * Gives the published name its type, derived from the object itself, so the two cannot drift
 * apart.
 */
declare module '../registry/namespaces.ts' {
  interface Namespaces {
    VeskVelinIncident: typeof VelinIncidentModule;
  }
}
