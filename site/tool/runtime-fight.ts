import { connectDuelPage } from '../../client/start-up/runtime/connections.ts';

connectDuelPage();
