/*
 * Runs the runtime's core once, when it is first loaded.
 */
import { runRuntimeCore } from '../../client/start-up/runtime/runtime-core.ts';

runRuntimeCore();
