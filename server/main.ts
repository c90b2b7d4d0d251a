// The small game server: serves the built site and answers what the page asks of a game server.
import { once } from 'node:events';
import { createServer, type IncomingMessage, type ServerResponse } from 'node:http';
import type { Socket } from 'node:net';
import { fileURLToPath } from 'node:url';
import { adminEntryPath } from './admin-session.ts';
import { addressOf, handleApi } from './api.ts';
import { takeTurn } from './capacity.ts';
import { claimDataFolder, findOtherServer } from './data-folder.ts';
import { prepareDisk } from './disk.ts';
import { Refusal, refusalAnswer, send } from './http.ts';
import { settings } from './settings.ts';
import { sendSiteFile } from './site-files.ts';

const site = fileURLToPath(new URL('../site', import.meta.url));

/** Whoever is refused early may still be sending. A gap of some seconds must not cost him the answer. */
const PATIENCE_MS = 75_000;

const server = createServer({ keepAliveTimeout: PATIENCE_MS }, async (request, response) => {
  try {
    await earlierAnswer(request, response);
    if (await handleApi(request, response)) return;
    const readable = request.method === 'GET' || request.method === 'HEAD';
    if (readable && (await sendSiteFile(site, addressOf(request).pathname, request, response))) return;
    await send(response, refusalAnswer(new Refusal(404, 'not-found', '没有这个地址。')));
  } catch (error) {
    if (response.headersSent) response.destroy();
    else await send(response, refusalAnswer(error));
  }
});

/** By connection. */
const lastAnswers = new WeakMap<Socket, ServerResponse>();

/** One packet holds thousands of small requests. Answered one by one, they keep nobody waiting but their sender. */
async function earlierAnswer({ socket }: IncomingMessage, response: ServerResponse): Promise<void> {
  const earlier = lastAnswers.get(socket);
  lastAnswers.set(socket, response);
  if (!earlier || earlier.writableFinished) return;
  await once(earlier, 'close');
  await takeTurn();
}

// What is no HTTP, or has too long a head, comes to no route.
server.on('clientError', (_error, socket) => {
  const json = JSON.stringify(refusalAnswer(new Refusal(400, 'invalid-request', '无法识别的请求。')).body);
  const head = `HTTP/1.1 400 Bad Request\r\nContent-Type: application/json; charset=utf-8\r\nConnection: close`;
  socket.end(`${head}\r\nContent-Length: ${Buffer.byteLength(json)}\r\n\r\n${json}`, () => socket.destroy());
});
server.on('listening', () => {
  const address = server.address();
  const origin = `http://127.0.0.1:${typeof address === 'object' && address ? address.port : ''}`;
  const taken = claimDataFolder(origin);
  if (taken) return giveWay(taken);
  prepareDisk();
  process.stdout.write(`${origin}/\n`);
  if (adminEntryPath()) process.stdout.write(`管理员入口（仅可使用一次）：${origin}${adminEntryPath()}\n`);
});
server.on('error', (error: NodeJS.ErrnoException) => {
  if (error.code !== 'EADDRINUSE') throw error;
  if (settings.port === undefined) server.listen(0, '127.0.0.1');
  else {
    process.stderr.write(`端口 ${settings.port} 已被占用，请用 PORT 另选一个。\n`);
    process.exitCode = 1;
  }
});

const taken = await findOtherServer();
if (taken) giveWay(taken);
else server.listen(settings.port ?? 8080, '127.0.0.1');

function giveWay(reason: string): void {
  process.stderr.write(reason);
  process.exitCode = 1;
  server.close();
}
