import { startRuntimeOfThisPage } from '../../client/start-up/runtime-services.ts';

startRuntimeOfThisPage();
