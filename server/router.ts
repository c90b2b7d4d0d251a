// Finds the route of an address. In a path, `:name` stands for one segment, which the route gets among its `params`.
import { Refusal, type Route } from './http.ts';

/** Paths with their routes by method. The first path that fits holds, so a fixed word stands before a `:name`. */
export type Routes = Readonly<
  Record<string, Partial<Record<'GET' | 'POST' | 'PUT' | 'PATCH' | 'DELETE', Route>>>
>;

export function findRoute(
  routes: Routes,
  method: string,
  pathname: string,
): { path: string; route: Route; params: Record<string, string> } | undefined {
  const segments = pathname.split('/');
  for (const [path, methods] of Object.entries(routes)) {
    const params = paramsOf(path.split('/'), segments);
    if (!params) continue;
    const route = Object.entries(methods).find(([name]) => name === method)?.[1];
    if (!route) throw new Refusal(405, 'method-not-allowed', '不支持的请求方式。');
    return { path, route, params };
  }
  return undefined;
}

function paramsOf(path: string[], segments: string[]): Record<string, string> | undefined {
  const fits = (word: string, place: number): boolean =>
    word.startsWith(':') ? segments[place] !== '' : segments[place] === word;
  if (path.length !== segments.length || !path.every(fits)) return undefined;
  return Object.fromEntries(
    path.flatMap((word, place) =>
      word.startsWith(':') ? [[word.slice(1), decode(segments[place] ?? '')]] : [],
    ),
  );
}

function decode(segment: string): string {
  try {
    return decodeURIComponent(segment);
  } catch {
    throw new Refusal(400, 'invalid-address', '无法识别的地址。');
  }
}
