// A stand-in for a model's endpoint on this machine: real HTTP, real streams, and replies that a test has written.
import { createServer, type IncomingHttpHeaders, type ServerResponse } from 'node:http';
import type { AddressInfo } from 'node:net';
import { json } from 'node:stream/consumers';
import { setTimeout as wait } from 'node:timers/promises';

export const SERVER_KEY = 'key-of-the-server-4711';

export interface ReceivedRequest {
  path: string;
  headers: IncomingHttpHeaders;
  body: {
    model: string;
    messages: { role: string; content: string }[];
    max_tokens: number;
    stream?: boolean;
  };
  isPing: boolean;
  /** Whether the caller hung up before the reply was over. */
  wasLeft: boolean;
}

export type Reply = (response: ServerResponse, request: ReceivedRequest) => unknown;

export interface ScriptedEndpoint {
  baseUrl: string;
  /** The settings under which a game server uses it. */
  environment: Record<string, string>;
  received: ReceivedRequest[];
  /** Replies for the next requests, in order. Pings take none of them. */
  answer(...replies: Reply[]): void;
  /** The reply when none is waiting. */
  always(choose: (request: ReceivedRequest) => Reply): void;
  answerPings(reply: Reply): void;
  /** Browsers may then send it only the headers that every client of such an endpoint sends. */
  allowUsualHeadersOnly(): void;
  stop(): Promise<void>;
}

export async function startScriptedEndpoint(): Promise<ScriptedEndpoint> {
  const received: ReceivedRequest[] = [];
  const waiting: Reply[] = [];
  let otherwise = (_request: ReceivedRequest): Reply =>
    refuses(500, 'The test has no reply for this request.');
  let pong = says('OK');
  let allowedHeaders: string | undefined;
  const server = createServer(async (incoming, response) => {
    const { method, headers, url: path = '' } = incoming;
    response.setHeader('Access-Control-Allow-Origin', '*');
    const asked = headers['access-control-request-headers'] ?? '';
    response.setHeader('Access-Control-Allow-Headers', allowedHeaders ?? asked);
    if (method === 'OPTIONS') return void response.writeHead(204).end();
    const body = (await json(incoming)) as ReceivedRequest['body'];
    const request = { path, headers, body, isPing: body.messages.at(-1)?.content === 'ping', wasLeft: false };
    received.push(request);
    response.on('close', () => {
      request.wasLeft = !response.writableEnded;
    });
    await (request.isPing ? pong : (waiting.shift() ?? otherwise(request)))(response, request);
  });
  await new Promise<void>((ready) => server.listen(0, '127.0.0.1', ready));
  const baseUrl = `http://127.0.0.1:${(server.address() as AddressInfo).port}/v1`;
  return {
    baseUrl,
    environment: {
      AI_BASE_URL: baseUrl,
      AI_API_KEY: SERVER_KEY,
      AI_FLASH_MODEL: 'small',
      AI_PRO_MODEL: 'large',
    },
    received,
    answer: (...replies) => void waiting.push(...replies),
    always(choose) {
      otherwise = choose;
    },
    answerPings(reply) {
      pong = reply;
    },
    allowUsualHeadersOnly() {
      allowedHeaders = 'authorization, content-type';
    },
    stop: () =>
      new Promise((closed) => {
        server.closeAllConnections();
        server.close(() => closed());
      }),
  };
}

/** A sound reply: streamed in three pieces for whoever asks for a stream, else in one. */
export function says(text: string, { finishReason = 'stop', pauseMs = 5 } = {}): Reply {
  const letters = [...text];
  const third = Math.ceil(letters.length / 3);
  const pieces = [0, 1, 2].map((place) => delta(letters.slice(place * third, (place + 1) * third).join('')));
  const choices = [{ finish_reason: finishReason, message: { role: 'assistant', content: text } }];
  return async (response, request) => {
    if (request.body.stream)
      return sends([...pieces, delta('', finishReason), DONE], { pauseMs })(response, request);
    await wait(pauseMs);
    return answersJson(200, { id: 'scripted', model: request.body.model, choices })(response, request);
  };
}

export const refuses = (status: number, message = 'refused'): Reply =>
  answersJson(status, { error: { message } });

export const answersJson =
  (status: number, body: unknown): Reply =>
  (response) =>
    response.writeHead(status, { 'Content-Type': 'application/json' }).end(JSON.stringify(body));

/** A stream of exactly these pieces, each sent by itself. */
export function sends(
  pieces: readonly (string | Uint8Array)[],
  { ending = 'end', pauseMs = 5 }: { ending?: 'end' | 'stall' | 'break'; pauseMs?: number } = {},
): Reply {
  return async (response) => {
    response.writeHead(200, { 'Content-Type': 'text/event-stream' });
    for (const piece of pieces) {
      response.write(piece);
      await wait(pauseMs);
    }
    if (ending === 'end') response.end();
    if (ending === 'break') response.destroy();
  };
}

export const DONE = 'data: [DONE]\n\n';

export const delta = (content: string, finishReason: string | null = null): string =>
  `data: ${JSON.stringify({ id: 'scripted', choices: [{ delta: { content }, finish_reason: finishReason }] })}\n\n`;
