// The game server's routes. Each subject stands in a file of its own; here they get their addresses.
import type { IncomingMessage, ServerResponse } from 'node:http';
import { accountRoutes } from './accounts/routes.ts';
import { enterAsAdmin, enterWithPassword, readAdminSession } from './admin-session.ts';
import { askForAdmission, completeAdmission } from './admission.ts';
import { aiRoutes } from './ai/routes.ts';
import { forumRoutes } from './community/forum/routes.ts';
import { lobbyRoutes } from './community/lobby/routes.ts';
import { answerRepetitions } from './community/repetition.ts';
import { storyRoutes } from './community/stories.ts';
import { competitionRoutes } from './competition/routes.ts';
import { challenge, register, verifyRequest } from './device-installations.ts';
import { planCpuTurn } from './duel-cpu-plan.ts';
import { Refusal, readBody, refusalAnswer, send, sendInPieces } from './http.ts';
import { readKarveltLeaderboard, submitKarveltRun } from './karvelt-leaderboard.ts';
import { pointsRoutes } from './points/routes.ts';
import { readReleaseManifest } from './release-manifest.ts';
import { roomRoutes } from './rooms/route.ts';
import { findRoute, type Routes } from './router.ts';
import { countUsage, readUsage } from './usage-stats.ts';
import { readVelinLeaderboard, submitVelinScore } from './velin-scores.ts';

export const routes: Routes = {
  '/api/bootstrap-admission': { GET: askForAdmission, POST: completeAdmission },
  '/api/device-installations/register': { POST: register },
  '/api/device-installations/challenge': { POST: challenge },
  '/api/device-installations/verify': { POST: verifyRequest },
  '/api/usage-stats': { GET: readUsage, POST: countUsage },
  '/api/karvelt-leaderboard': { GET: readKarveltLeaderboard, POST: submitKarveltRun },
  '/api/duel-cpu-plan': { POST: planCpuTurn },
  '/api/velin-score': { POST: submitVelinScore },
  '/api/velin-leaderboard': { GET: readVelinLeaderboard },
  '/api/admin/auth': { GET: readAdminSession },
  '/api/admin/enter': { GET: enterAsAdmin, POST: enterWithPassword },
  ...accountRoutes,
  ...competitionRoutes,
  ...aiRoutes,
  ...pointsRoutes,
  ...roomRoutes,
  ...answerRepetitions({ ...forumRoutes, ...storyRoutes, ...lobbyRoutes }),
  '/releases/formal/latest.json': { GET: readReleaseManifest },
};

/** The address asked for. The preview site's paths begin with /preview and lead to the same places. */
export function addressOf(request: IncomingMessage): URL {
  try {
    const url = new URL(`http://localhost${request.url}`);
    url.pathname = url.pathname.replace(/^\/preview(?=\/|$)/, '');
    return url;
  } catch {
    throw new Refusal(400, 'invalid-address', '无法识别的地址。');
  }
}

/** Answers a request to one of the routes; false for every other address. */
export async function handleApi(request: IncomingMessage, response: ServerResponse): Promise<boolean> {
  let path = '';
  try {
    const url = addressOf(request);
    const found = findRoute(routes, request.method ?? 'GET', url.pathname);
    if (!found) return false;
    refuseOtherSites(request);
    const { route, params } = found;
    path = found.path;
    const left = whenClosed(response);
    const answer = await route({ request, url, params, left, readBody: (limit) => readBody(request, limit) });
    if (answer.pieces) await sendInPieces(response, answer);
    else await send(response, answer);
  } catch (error) {
    // Who hangs up while he sends is no fault. The address itself would tell the card's id.
    if (!(error instanceof Refusal) && error !== request.errored)
      process.stderr.write(`${path}: ${String(error)}\n`);
    if (response.headersSent) response.destroy();
    else await send(response, refusalAnswer(error));
  }
  return true;
}

/** Any page in the player's browser can post to this machine. It hears no answer, but could write. */
function refuseOtherSites({ method, headers }: IncomingMessage): void {
  if (method !== 'GET' && headers['sec-fetch-site'] === 'cross-site')
    throw new Refusal(403, 'cross-site-request', '不接受来自其他网站的请求。');
}

function whenClosed(response: ServerResponse): AbortSignal {
  const closed = new AbortController();
  response.once('close', () => closed.abort());
  return closed.signal;
}
