/** The running build: part of every data address, of drafts, exports and reports. */
export const APP_BUILD_VERSION = 'V26.7-r97-credits-oc-duel-login-20260803-r1';
