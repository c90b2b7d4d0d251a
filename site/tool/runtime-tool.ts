/*
 * Connects the competition draws as soon as it is loaded.
 */
import { connectCompetitionDraws } from '../../client/start-up/runtime/connections.ts';

connectCompetitionDraws();
