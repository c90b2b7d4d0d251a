import { connectWheelPage } from '../../client/start-up/connections.ts';

connectWheelPage();
