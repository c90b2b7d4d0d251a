/*
 * Connects the engine of the life wheel as soon as it is loaded.
 */
import { connectLifeWheelEngine } from '../../client/start-up/runtime/connections.ts';

connectLifeWheelEngine();
