// Runs in the page's head, before anything is drawn: the build writes it into the page itself.
import {
  bootBehindSplash,
  fixBackendBasePath,
  keepEarlyTaps,
  offerOnlineCharacterCards,
} from './before-modules.ts';
import { leaveMirror } from './mirror-redirect.ts';

fixBackendBasePath();
bootBehindSplash();
keepEarlyTaps();
void leaveMirror();
offerOnlineCharacterCards();
