/*
 * Takes a panel whose markup holds an achievement timeline through four scripted fetch results:
 * failure, success, failure, success. The first leads to an alert, the retry button uses the
 * second, and two renewals use up the rest. The badge must stay through both renewals, whether the
 * fetch fails or succeeds.
 */
import '../achievements/achievement-timeline.ts';
import './html-panel.ts';
import { expect, onTestFinished, test, vi } from 'vitest';
import { fill, html } from '../../foundation/markup.ts';
import { ScriptedSocket } from '../../foundation/net/test-socket.ts';
import type { ButtonElement } from '../../ui/controls/button.ts';
import { StatsPanel } from './stats-panel.ts';

test('achievements that were lost on the way come when the user tries again, and stay while they are renewed', async () => {
  new ScriptedSocket();
  const lost = () => new Response('', { status: 502 });
  const achievements = [{ name: 'Ten problems' }];
  const reply = () => Response.json({ result: { achievements, badgeReferences: {} } });
  // Each fetch takes the next answer off the front, so the length tells how many are left: 2 after
  // the retry, then 1 and 0.
  const answers = [lost(), reply(), lost(), reply()];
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

  const incomplete = document.querySelector<ButtonElement>('.ov-achievement-timeline-unachieved-button');
  incomplete?.querySelector('button')?.click();
  for (const left of [1, 0]) {
    document.querySelector<StatsPanel>('html-stats-panel')?.renew();
    await expect.poll(() => answers).toHaveLength(left);
    // The array shrinks when fetch is called, before the reply is read and drawn. The pause gives
    // a wrong redraw time to show.
    await new Promise((done) => setTimeout(done, 50));
    expect(document.querySelectorAll('achievement-badge')).toHaveLength(1);
  }
});
