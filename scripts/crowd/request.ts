// One request as a browser makes it: over a line that stays open, and packed on the wire.
import { Agent, request } from 'node:http';
import { type JsonRecord, parseJson, recordOf } from '../../game/base/json.ts';

const agent = new Agent({ keepAlive: true, maxSockets: 1000 });

export interface Heard {
  status: number;
  milliseconds: number;
  /** Empty for a packed answer, which nobody here unpacks. */
  body: JsonRecord;
}

export function ask(address: string, body?: JsonRecord, accepted = 'identity'): Promise<Heard> {
  const began = performance.now();
  return new Promise((resolve, reject) => {
    const headers = { 'Accept-Encoding': accepted };
    const sent = request(address, { agent, headers, method: body ? 'POST' : 'GET' }, async (answer) => {
      const pieces: Buffer[] = [];
      for await (const piece of answer) pieces.push(piece);
      const text = accepted === 'identity' ? Buffer.concat(pieces).toString() : '';
      const milliseconds = performance.now() - began;
      resolve({ status: answer.statusCode ?? 0, milliseconds, body: recordOf(parseJson(text)) });
    });
    sent.on('error', reject).end(body && JSON.stringify(body));
  });
}
