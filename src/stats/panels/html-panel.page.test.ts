import '../achievements/achievement-timeline.ts';
import './html-panel.ts';
import { expect, onTestFinished, test, vi } from 'vitest';
import { fill, html } from '../../foundation/markup.ts';
import { ScriptedSocket } from '../../foundation/net/test-socket.ts';
import { StatsPanel } from './stats-panel.ts';

test('achievements that were lost on the way come when the user tries again', async () => {
  new ScriptedSocket();
  const answers = [
    new Response('', { status: 502 }),
    Response.json({ result: { achievements: [], badgeReferences: {} } }),
  ];
  vi.stubGlobal('fetch', async () => answers.shift());
  const markup = '<achievement-timeline username="anna" title="Completed achievements"></achievement-timeline>';
  const panel = StatsPanel.createSpecificPanel({
    panelId: '',
    panelGroup: '',
    panelName: 'HtmlStatsPanel',
    html: markup,
  });
  fill(document.body, html`${panel}`);
  onTestFinished(() => document.querySelector<StatsPanel>('html-stats-panel')?.destroy());
  await expect.poll(() => document.querySelector('[role=alert]')?.textContent).toBe('Error loading results');
  document.querySelector<HTMLElement>('.ov-stats-panel-retry button')?.click();
  await expect.poll(() => document.body.textContent).toContain('Completed achievements');
  expect(answers).toEqual([]);
});
