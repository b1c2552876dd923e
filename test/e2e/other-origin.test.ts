/*
 * Runs the app with its files on one host and its service on another, and follows a session from
 * guest to signed-in user to logout. A small file server rewrites the start page so that requests
 * and websockets go to the service's host, while a script in the page adapts the socket addresses.
 * The test collects the hosts of the sockets and compares them at the end.
 */
import { once } from 'node:events';
import { readFile } from 'node:fs/promises';
import { createServer } from 'node:http';
import type { AddressInfo } from 'node:net';
import { expect, onTestFinished } from 'vitest';
import { fakeShell } from './fake-shell.ts';
import { goTo, sees, seesView, serve, test } from './journey.ts';

/** Chromium resolves every host in this domain to the local machine. */
const DOMAIN = 'deriri.localhost';

/** Starts a service, and a server for the app's files on another origin, as in the native shell. */
async function serveApart() {
  // An address without a dot is a view of the app, so it gets the start page: /settings is
  // answered with index.html. A file that can't be read gives an empty answer instead of an error
  // that would end the test run.
  const files = createServer(async ({ url = '' }, response) => {
    const name = url.includes('.') ? url : '/index.html';
    const content = await readFile(new URL(`../../dist${name}`, import.meta.url)).catch(() => '');
    const type = { html: 'text/html', js: 'text/javascript', css: 'text/css' }[name.replace(/.*\./, '')];
    if (type) response.setHeader('content-type', type);
    response.end(type === 'text/html' ? nameService(String(content)) : content);
  });
  // The order is fixed: the port is known once the server listens, the service needs the origin
  // with that port, and the page can be rewritten once the service's port is known too.
  await once(files.listen(0, '127.0.0.1'), 'listening');
  onTestFinished(() => void files.close());
  const origin = `http://app.${DOMAIN}:${(files.address() as AddressInfo).port}`;
  const service = await serve({ appOrigin: origin });
  const api = `http://api.${DOMAIN}:${new URL(service.url).port}`;
  // Defined after the handler that uses it, which works because no page is requested before this
  // function returns. The second replacement keeps the words "connect-src " and swaps what follows
  // up to the next semicolon; otherwise the page's own policy would block the other host.
  const nameService = (page: string) =>
    page
      .replace(/ajax-server="[^"]*" wshost="[^"]*"/, `ajax-server="${api}" wshost="api.${DOMAIN}"`)
      .replace(/(?<=connect-src )[^;]*/, `'self' ${api} ws://api.${DOMAIN}:*`);
  return { service, origin, api };
}

/** Connects the page's secure websockets to the local service, which has only one port and no certificate. */
const plainSockets = (port: string) => `WebSocket = class extends WebSocket {
  constructor(url) { super(url.replace(/^wss:(.*):\\d+/, 'ws:$1:${port}')); }
}`;

test("the session reaches requests and websockets on another host than the page's", async ({ page }) => {
  const { service, origin, api } = await serveApart();
  const sockets = new Set<string>();
  page.on('websocket', (socket) => sockets.add(new URL(socket.url()).hostname));
  await page.addInitScript(plainSockets(new URL(api).port));
  await fakeShell(page);
  const start = async () => {
    await page.goto(origin);
    await seesView(page, 'home');
    return page.evaluate(() => CACHED_SID);
  };
  const guest = await start();
  // A second load must find the same session again, not begin a new one.
  expect(await start()).toBe(guest);

  // The link is opened on the service's host, as the session has to belong there and not to the
  // host of the files.
  await page.goto((await service.signInLink('ada')).replace(service.url, api));
  await start();
  await goTo(page, '/settings');
  await page.getByRole('tab', { name: 'Account' }).tap();
  // The value of an input isn't part of the page's text, so the fields are read directly.
  await page.waitForFunction(() =>
    [...document.querySelectorAll('input')].some(({ value }) => value === 'ada@example.test'),
  );
  expect([...sockets]).toEqual([`api.${DOMAIN}`]);

  await goTo(page, '/');
  await page.tap('.ov-drawer-button');
  await sees(page, '.ov-side-menu-username', 'ada');
  await page.tap('#ov-logout-drawer-button');
  await page.waitForSelector('.ov-mobile-login-register-button');
});
