#!/usr/bin/env node
// Starts an ordinary Firefox for the page tests. The test runner speaks to it as to a newer one, and would give up at
// the one command that this Firefox does not know; so everything passes through here, and that command is answered.
import { spawn } from 'node:child_process';
import { createInterface } from 'node:readline';
import { WebSocket, WebSocketServer } from 'ws';
import { findFirefox } from '../browser.mjs';

const UNKNOWN = 'emulation.setMediaFeaturesOverride';

const firefox = spawn(findFirefox() ?? 'firefox', process.argv.slice(2), {
  stdio: ['ignore', 'inherit', 'pipe'],
});
firefox.on('exit', (code) => process.exit(code ?? 1));
for (const signal of ['SIGINT', 'SIGTERM']) process.on(signal, () => firefox.kill());

createInterface({ input: firefox.stderr }).on('line', (line) => {
  const address = /listening on (ws:.*)$/.exec(line)?.[1];
  if (address) standBetween(address);
  else process.stderr.write(`${line}\n`);
});

/** @param {string} address where Firefox listens */
function standBetween(address) {
  const server = new WebSocketServer({ port: 0, host: '127.0.0.1' });
  server.on('listening', () => {
    const place = server.address();
    const port = typeof place === 'object' ? place?.port : place;
    process.stderr.write(`WebDriver BiDi listening on ws://127.0.0.1:${port}\n`);
  });
  server.on('connection', (runner, { url }) => {
    const browser = new WebSocket(address + url);
    const opened = new Promise((resolve) => browser.on('open', resolve));
    runner.on('message', async (data) => {
      const text = String(data);
      const { id, method } = JSON.parse(text);
      await opened;
      if (method === UNKNOWN) runner.send(JSON.stringify({ type: 'success', id, result: {} }));
      else browser.send(text);
    });
    browser.on('message', (data) => runner.send(String(data)));
    browser.on('close', () => runner.close());
    runner.on('close', () => browser.close());
  });
}
