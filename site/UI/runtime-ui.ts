/*
 * Connects the wheel page as soon as it is loaded, and exports nothing.
 */
import { connectWheelPage } from '../../client/start-up/runtime/connections.ts';

connectWheelPage();
