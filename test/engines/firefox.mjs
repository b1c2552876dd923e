#!/usr/bin/env node
// Debian's Firefox as Playwright can drive it. Playwright always sends a command that only newer versions know, so this
// stands between the two and answers it.
import { spawn } from 'node:child_process';
import { createInterface } from 'node:readline';
import { WebSocket, WebSocketServer } from 'ws';

const UNKNOWN = 'emulation.setMediaFeaturesOverride';
/**
 * Takes Playwright's arguments as they are. Only stderr is piped, because Firefox tells its
 * address there.
 */
const firefox = spawn('firefox-esr', process.argv.slice(2), { stdio: ['ignore', 'ignore', 'pipe'] });
// The code is null if a signal ended Firefox; that counts as a failure.
firefox.on('exit', (code) => process.exit(code ?? 1));

createInterface({ input: firefox.stderr }).on('line', (line) => {
  const address = /BiDi listening on (ws:\S+)/.exec(line)?.[1];
  if (!address) return;
  // Port 0 lets the system choose. The line is printed once the server listens, in Firefox's own
  // words, since Playwright reads the address from it.
  const server = new WebSocketServer({ port: 0, host: '127.0.0.1' }, () => {
    console.error(`WebDriver BiDi listening on ws://127.0.0.1:${server.address().port}`);
  });
  server.on('connection', (playwright, { url }) => {
    const browser = new WebSocket(address + url, { maxPayload: 2 ** 30 });
    const opened = new Promise((resolve) => browser.once('open', resolve));
    browser.on('message', (message) => playwright.send(String(message)));
    playwright.on('message', async (message) => {
      const { id, method } = JSON.parse(String(message));
      // Playwright may send before the connection to Firefox is open. Messages wait here and then
      // go on in their order.
      await opened;
      if (method === UNKNOWN) playwright.send(JSON.stringify({ id, type: 'success', result: {} }));
      else browser.send(String(message));
    });
    // If either side closes, the other must not stay open.
    for (const [end, other] of [
      [playwright, browser],
      [browser, playwright],
    ])
      end.on('close', () => other.close());
  });
});
