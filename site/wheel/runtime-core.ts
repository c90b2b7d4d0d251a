import { runRuntimeCore } from '../../client/start-up/runtime-core.ts';

runRuntimeCore();
