import { connectLifeWheelEngine } from '../../client/start-up/connections.ts';

connectLifeWheelEngine();
