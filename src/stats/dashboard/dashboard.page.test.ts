import '../../styles/app.css';
import { expect, onTestFinished, test, vi } from 'vitest';
import { fill } from '../../foundation/markup.ts';
import { WebSocketClient } from '../../foundation/net/socket.ts';
import { ScriptedSocket } from '../../foundation/net/test-socket.ts';
import { saveStatsViews } from '../messages.ts';
import './dashboard.ts';
import { Stats } from './dashboard.ts';

const REQUEST = 'get-stats-spec';
const NOTHING = { problemSets: [], endgameTypes: [], tags: [], openingNames: [], books: [], allowSaving: true };

test.each([
  [
    'no panels',
    { ...NOTHING, statsSpec: { availablePanels: [], currentViews: { views: [] } } },
    'No stats panels configured yet.',
  ],
  ['a failure', { errorResult: 'busy' }, 'Error loading results'],
])('a view that is opened early is loading until the service tells of %s', async (_, reply, text) => {
  const server = new ScriptedSocket();
  fill(document.body, Stats.create({ pageUsername: 'anna' }));
  const stats = document.querySelector('ov-stats') as Stats;
  await expect.poll(() => server.sent(REQUEST)).toHaveLength(1);
  const shown = () => stats.querySelector<HTMLElement>('.ov-stats-content-tactics')?.textContent;
  stats.setView('tactics');
  expect(shown()).toBe('Loading...');
  server.answer(REQUEST, reply);
  await new Promise((done) => setTimeout(done));
  stats.setView('tactics');
  expect(shown()).toBe(text);
  stats.destroy();
});

test('an arrangement that is lost with its connection is sent again', () => {
  vi.useFakeTimers();
  onTestFinished(() => void vi.useRealTimers());
  const server = new ScriptedSocket();
  const times = () => server.sent('save-stats-views').length;
  saveStatsViews(server.client, { views: [] });
  server.disconnect();
  vi.advanceTimersByTime(WebSocketClient.DEFAULT_RECONNECT_TIME);
  server.connect();
  vi.advanceTimersByTime(10_000);
  expect(times()).toBe(2);
  server.answer('save-stats-views');
  vi.advanceTimersByTime(10_000);
  expect(times()).toBe(2);
});
