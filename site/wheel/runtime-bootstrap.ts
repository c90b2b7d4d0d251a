/*
 * Starts the runtime of the page that loads it.
 */
import { startRuntimeOfThisPage } from '../../client/start-up/runtime/runtime-services.ts';

startRuntimeOfThisPage();
