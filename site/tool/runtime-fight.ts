import '../../client/duel/stand-in.ts';
import { connectDuelLookToWheel } from '../../client/start-up/runtime/connections.ts';

connectDuelLookToWheel();
