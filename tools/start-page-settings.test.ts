import { readFileSync } from 'node:fs';
import { expect, test } from 'vitest';
import { fillSettings } from './start-page-settings.ts';

const page = readFileSync('index.html', 'utf8');

test('the start page names the service of the settings, and without any its own server', () => {
  const settings = {
    DERIRI_API_ORIGIN: 'https://api.chess.example:8443',
    DERIRI_SOCKET_HOST: 'ws.chess.example',
    DERIRI_COOKIE_DOMAIN: '.chess.example',
  };
  expect(fillSettings(page, settings)).toContain(
    'ajax-server="https://api.chess.example:8443" wshost="ws.chess.example" chost=".chess.example"',
  );
  expect(fillSettings(page, {})).toContain('ajax-server="" wshost="" chost=""');
});

test.each([
  ['DERIRI_API_ORIGIN', 'https://chess.example/'],
  ['DERIRI_SOCKET_HOST', 'wss://chess.example'],
  ['DERIRI_COOKIE_DOMAIN', 'a" onclick="b'],
])('%s as %s stops the build', (name, value) => {
  expect(() => fillSettings(page, { [name]: value })).toThrow(name);
});

test('the policy lets a page reach its service, its pictures and its own scripts, and no other script', () => {
  const settings = {
    DERIRI_API_ORIGIN: 'https://api.chess.example',
    DERIRI_SOCKET_HOST: 'ws.chess.example',
    DERIRI_COOKIE_DOMAIN: '.chess.example',
  };
  const policy = (settings: Record<string, string>) =>
    /Content-Security-Policy" content="([^"]*)/.exec(fillSettings(page, settings))?.[1];
  expect(policy(settings)).toContain(
    "connect-src 'self' https://api.chess.example wss://ws.chess.example:* wss://*.chess.example:*;",
  );
  expect(policy({})).toMatch(/script-src 'self'( 'sha256-[^']+'){2};.*connect-src 'self' ws: wss:;/);
});
