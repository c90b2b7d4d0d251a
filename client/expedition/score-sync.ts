// The page's way to the night's leaderboard, and its one outbox.
import { createVelinScoreOutbox, type VelinScoreOutbox } from '../../game/expedition/scores/outbox.ts';
import {
  buildVelinApiOrigins,
  fetchLeaderboard,
  type ScoreLink,
  type ScoreReply,
  uploadScore,
} from '../../game/expedition/scores/score-server.ts';
import { cardHeaders } from '../login-card/server/identity.ts';
import { deployment } from '../platform/deployment.ts';
import { isDedicatedServerNativeRuntime, LOOPBACK_HOSTS } from '../platform/game-server.ts';
import { jsonPost, readJsonBody, withinTime } from '../platform/http.ts';
import { persistentStore } from '../platform/storage.ts';

/**
 * Gives the page one score outbox that can also read the leaderboard. The first call of
 * getDefaultVelinScoreOutbox builds it and later calls return the same object, so its users share
 * one list of waiting scores. Uploads and board reads both go through `link`, whose post and get
 * end in `request`.
 */
export interface PageScoreOutbox extends VelinScoreOutbox {
  leaderboard(cardKey?: string): ReturnType<typeof fetchLeaderboard>;
  origins(): string[];
}

const REQUEST_TIMEOUT_MS = 7000;

let outbox: PageScoreOutbox | undefined;

export function getDefaultVelinScoreOutbox(): PageScoreOutbox {
  // `link` is a constant declared below and its `origins` is read right here, so the first call
  // has to come after the module has been evaluated.
  outbox ??= {
    ...createVelinScoreOutbox({
      storage: persistentStore,
      now: Date.now,
      upload: (submission) => uploadScore(link, submission),
    }),
    leaderboard: (cardKey) => fetchLeaderboard(link, cardKey),
    origins: link.origins,
  };
  return outbox;
}

const link: ScoreLink = {
  origins() {
    const { hostname, origin, protocol } = window.location;
    // A page opened from a file has neither protocol, so it reports no loopback origin.
    const isLoopback = LOOPBACK_HOSTS.includes(hostname) && /^https?:$/.test(protocol);
    const page = {
      loopbackOrigin: isLoopback ? origin : '',
      isPlainHttp: protocol === 'http:',
      nativeApp: isDedicatedServerNativeRuntime(),
    };
    return buildVelinApiOrigins(page, deployment.scoreOrigins);
  },
  // The card headers are gathered at each post, so they are those of the moment of sending.
  post: (endpoint, submission) =>
    request(endpoint, jsonPost(submission, { Accept: 'application/json', ...cardHeaders() })),
  get: (endpoint) => request(endpoint, { headers: { Accept: 'application/json' }, cache: 'no-store' }),
};

/** The time limit covers the reading of the reply too. */
function request(endpoint: string, init: RequestInit): Promise<ScoreReply> {
  return withinTime(REQUEST_TIMEOUT_MS, async (signal) => {
    // An HTTP error status does not reject; it is returned with its body for the caller to judge.
    const response = await fetch(endpoint, { ...init, signal });
    return { status: response.status, data: await readJsonBody(response) };
  });
}
