import '../../client/duel/runtime/namespace.ts';
import { connectDuelPage } from '../../client/start-up/runtime/connections.ts';

connectDuelPage();
