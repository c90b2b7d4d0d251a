// The first wheel waits for every runtime chunk, so the AI is not here: it comes with the full application.
import { connectUsageCounters } from '../../client/start-up/runtime/connections.ts';

connectUsageCounters();
