// The builds of which a page is made. Each part carries its own, so that one can be renewed without the others.

/** The runtime: part of every data address, of drafts, exports and reports. */
export const APP_BUILD_VERSION = 'V26.7-r97-credits-oc-duel-login-20260803-r1';
/** The entry and the full application that it loads. */
export const ENTRY_BUILD_VERSION = 'V26.7-r163-formal-custom-special-hands-20260815-r1';
/** The web package as a whole, with its release notes; the same as in `version.json`. */
export const PAGE_BUILD_VERSION = 'V26.7-r203-signed-android-season2-20260818-r1';
/** The platform's services around the game: in problem reports, and where no `version.json` can be read. */
export const PLATFORM_BUILD_VERSION = 'V26.7-r97-credits-oc-duel-login-20260803-r1-ocduel';
