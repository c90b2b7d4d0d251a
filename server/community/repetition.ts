// An answer may be lost on its way. Whoever then sends the same again, under its first id, gets that answer: nothing
// is written twice, and no like is taken back.
import { tokenOf } from '../accounts/asking.ts';
import { type Answer, headerOf, type Route } from '../http.ts';
import type { Routes } from '../router.ts';

const MOST_REMEMBERED = 200;

const answers = new Map<string, Promise<Answer>>();

export const answerRepetitions = (routes: Routes): Routes =>
  Object.fromEntries(
    Object.entries(routes).map(([path, { POST, ...others }]) => [
      path,
      POST ? { ...others, POST: once(POST) } : others,
    ]),
  );

const once =
  (route: Route): Route =>
  (call) => {
    const requestId = headerOf(call, 'x-vesk-request-id');
    if (!requestId) return route(call);
    const key = [tokenOf(call), call.url.pathname, requestId].join(' ');
    const known = answers.get(key);
    if (known !== undefined) return known;
    const answer = Promise.resolve(call).then(route);
    answers.set(key, answer);
    answer.catch(() => answers.delete(key)); // nothing was written
    for (const oldest of answers.keys()) {
      if (answers.size <= MOST_REMEMBERED) break;
      answers.delete(oldest);
    }
    return answer;
  };
