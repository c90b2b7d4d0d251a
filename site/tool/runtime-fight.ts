import { connectDuelPage } from '../../client/start-up/connections.ts';

connectDuelPage();
