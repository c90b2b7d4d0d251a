import { startNativeUpdate } from '../../client/start-up/native-update.ts';

startNativeUpdate();
