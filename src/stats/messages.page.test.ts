import { expect, onTestFinished, test, vi } from 'vitest';
import { WebSocketClient } from '../foundation/net/socket.ts';
import { ScriptedSocket } from '../foundation/net/test-socket.ts';
import { requestPanelData, requestStatsSpec, saveStatsViews } from './messages.ts';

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

test('figures whose request is lost with its connection come over the next one', async () => {
  const server = new ScriptedSocket();
  const rows = requestPanelData(server.client, { dataSource: undefined, username: 'anna', tmpOpts: {} });
  server.disconnect();
  server.client.open();
  server.connect();
  await expect.poll(() => server.sent('get-stats-data').length).toBe(2);
  server.answer('get-stats-data', { data: [7] });
  expect(await rows).toEqual([7]);
});

test('a filter without an operator goes back as it came', async () => {
  const server = new ScriptedSocket();
  const filter = { id: '1', fieldName: 'onlyWithContentId', operatorName: null, value: true };
  const currentViews = { views: [{ viewName: 'home', panels: [{ id: 'a', baseId: 'b', savedFilters: [filter] }] }] };
  const spec = requestStatsSpec(server.client, 'anna');
  server.answer('get-stats-spec', { statsSpec: { availablePanels: [], currentViews } });
  saveStatsViews(server.client, (await spec).statsSpec.currentViews);
  expect(server.sent('save-stats-views')).toEqual([{ views: currentViews }]);
});
