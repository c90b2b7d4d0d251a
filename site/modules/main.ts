import { startApplication } from '../../client/application/main.ts';

/** Whoever loads this file waits until the application has started. */
export const VeskSite = await startApplication();
export default VeskSite;
