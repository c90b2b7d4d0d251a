// The hand-over to the beginners' course. A tutorial that runs hears the event; one that starts later finds the slot.
import { publish } from '../../../game/registry/namespaces.ts';
import { announce } from '../../platform/page-events.ts';

export interface TutorialRequest {
  /** Without one, the beginners' course. */
  courseId?: string;
  /** Either of these starts the course instead of only offering it. */
  force?: boolean;
  start?: boolean;
  /** Goes on at the step that was last reached. */
  resume?: boolean;
  source?: string;
}

export function requestFirstCourse(): void {
  const request = { courseId: 'getting-started', force: true, start: true, source: 'login-gate' };
  publish('__VESK_PENDING_TUTORIAL_REQUEST__', request);
  announce('vesk-tutorial-request', request, { cancelable: true });
}

declare module '../../../game/registry/namespaces.ts' {
  interface Namespaces {
    __VESK_PENDING_TUTORIAL_REQUEST__: TutorialRequest | null;
  }
}

declare module '../../platform/page-events.ts' {
  interface PageEvents {
    /** Cancelled by the tutorial when it has taken the request. */
    'vesk-tutorial-request': TutorialRequest | null;
  }
}
