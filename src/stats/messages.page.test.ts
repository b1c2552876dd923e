/*
 * Runs two exchanges of the stats messages against a scripted socket. In the first, the connection
 * breaks after both requests are sent, so each must go out again before its promise can resolve.
 * In the second, a saved filter arrives in a reply and is sent back in a save request, which must
 * equal what came in.
 */
import { expect, test } from 'vitest';
import { ask } from '../foundation/net/ask.ts';
import { ScriptedSocket } from '../foundation/net/test-socket.ts';
import { requestStatsSpec, statsMessages } from './messages.ts';

const NOTHING = { before: [], changed: [] };

test('figures and an arrangement whose messages are lost with their connection go out over the next one', async () => {
  const server = new ScriptedSocket();
  const rows = ask(server.client, statsMessages, 'get-stats-data', { username: 'anna', tmpOpts: {} });
  const saved = ask(server.client, statsMessages, 'save-stats-views', { ...NOTHING, views: { views: [] } });
  server.disconnect();
  server.client.open();
  server.connect();
  for (const name of ['get-stats-data', 'save-stats-views']) {
    // The count spans both connections: one sending before the break and one after it. Only the
    // repeated message gets an answer.
    await expect.poll(() => server.sent(name).length).toBe(2);
    server.answer(name, { data: [7] });
  }
  expect(await rows).toMatchObject({ data: [7] });
  await saved;
});

test('a filter without an operator goes back as it came', async () => {
  const server = new ScriptedSocket();
  const filter = { id: '1', fieldName: 'onlyWithContentId', operatorName: null, value: true };
  const currentViews = { views: [{ viewName: 'home', panels: [{ id: 'a', baseId: 'b', savedFilters: [filter] }] }] };
  const spec = requestStatsSpec(server.client, 'anna');
  server.answer('get-stats-spec', { statsSpec: { availablePanels: [], currentViews } });
  void ask(server.client, statsMessages, 'save-stats-views', {
    ...NOTHING,
    views: (await spec).statsSpec.currentViews,
  });
  // The null operator has to survive both directions: toEqual would notice if the key were
  // dropped.
  expect(server.sent('save-stats-views')).toEqual([{ ...NOTHING, views: currentViews }]);
});
