/*
 * Starts the native update as soon as it is loaded.
 */
import { startNativeUpdate } from '../../client/start-up/native-update/native-update.ts';

startNativeUpdate();
