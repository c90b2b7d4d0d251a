// The duel as the rest of the game finds it. Whoever imports this file has its namespaces published and wired.
import { publish } from '../registry/namespaces.ts';
import { atomicProtocol } from './atomic-effects/protocol.ts';
import { battleDataDirect } from './facades/battle-data.ts';
import { specialConstitution } from './facades/constitution.ts';
import { counterPipeline } from './facades/counter-pipeline.ts';
import { specialMechanism } from './facades/special-mechanism.ts';
import { battleSpecialRuntime } from './facades/special-runtime.ts';
import { duelTactics } from './facades/tactics.ts';
import { FACADES, registerDuelModuleBoundaries } from './facades/wiring.ts';

// These calls run as a side effect of the import, so importing only a type from here would not
// publish anything.
publish('VeskBattleSpecialRuntime', battleSpecialRuntime);
publish('VeskBattleDataDirect', battleDataDirect);
publish('VeskSpecialConstitution', specialConstitution);
publish('VeskDuelAtomicProtocol', atomicProtocol);
publish('VeskDuelCounterPipeline', counterPipeline);
publish('VeskDuelSpecialMechanism', specialMechanism);
publish('VeskDuelTactics', duelTactics);
// Each facade brings its own name, so an entry added to FACADES is published here and typed below
// without another line.
for (const facade of FACADES) publish(facade.namespace, facade);
// Last, so that the namespaces above are published before the wiring runs.
registerDuelModuleBoundaries();

type FacadesByName = { [Facade in (typeof FACADES)[number] as Facade['namespace']]: Facade };

/**
 * The merged interface lets publish and its readers know each facade by its namespace.
 */
declare module '../registry/namespaces.ts' {
  interface Namespaces extends FacadesByName {}
}
