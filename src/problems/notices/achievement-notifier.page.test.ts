/*
 * Checks the notifier from the service's message to what stands in the page, on a fake clock and
 * with a scripted socket. `Player` takes both sides: `earn` sends the message, `solve` changes
 * what the solving state reports, and `sees` reads back the notices or the dialog. The tests share
 * one page, one notice queue and one registry of elements. So a player clears up when its test
 * ends, and the first test must stay first: it is the one that meets a badge whose code has not
 * loaded.
 */
import { expect, onTestFinished, test, vi } from 'vitest';
import '../../styles/app.css';
import './notifiers.ts';
import { fill, html } from '../../foundation/markup.ts';
import { ScriptedSocket } from '../../foundation/net/test-socket.ts';
import { preferences } from '../../shell/preferences/preferences.ts';
import { chunks } from '../../ui/chunks.ts';
import type { DialogElement } from '../../ui/notices/dialog.ts';
import type { AchievementNotifier } from './achievement-notifier.ts';
import { addSolver, solvingChanged } from './solving-state.ts';

/** On a bad line. */
const LOADING_MS = 20_000;
// Stands in for the badge's code. A definition can't be undone, so the delay occurs once in the
// page; later tests find the element defined and see badges after `wait(0)`.
chunks.set('achievement-badge', async () => {
  if (customElements.get('achievement-badge')) return;
  await new Promise((done) => setTimeout(done, LOADING_MS));
  customElements.define('achievement-badge', class extends HTMLElement {});
});

/**
 * `more` comes last, so it can replace the defaults. These give a brief notice the ending "7 10
 * Points".
 */
const record = (name: string, more = {}) => ({ name, display_name: name, achieved_value: 7, points: 10, ...more });

/** The notifier beside a board, for a test that plays the service and the solver. */
class Player {
  private readonly _place = document.body.appendChild(document.createElement('div'));
  private readonly _server: ScriptedSocket;
  private _isSolving = false;

  constructor(method?: string) {
    // Must precede whatever sets a timeout, as `wait` moves only the fake clock.
    vi.useFakeTimers();
    this._server = new ScriptedSocket();
    fill(this._place, html`<p>board</p><achievement-notifier notifyMethod="${method}"></achievement-notifier>`);
    const life = new AbortController();
    // One flag gives both answers, so a problem holds back the dialog and the notices alike.
    const state = () => ({ isSolving: this._isSolving, isBusy: this._isSolving });
    addSolver(this._place, state, life.signal);
    // The order matters. Solving ends first, so that held notices and badges can come out. Then
    // 200 s pass, enough for 15 badges of 13 s each, because a notice left in the shared queue
    // would show up in the next test. The real clock returns last, since `wait` needs the fake
    // one.
    onTestFinished(async () => {
      await this.solve(false);
      await this.wait(200_000);
      this._place.querySelector<AchievementNotifier>('achievement-notifier')?.destroy();
      this.dialog?.destroy();
      life.abort();
      this._place.remove();
      vi.useRealTimers();
    });
  }

  get dialog(): DialogElement | null {
    return document.querySelector('ov-dialog');
  }

  /** What shows at the moment: the achievements' names, or the text of a brief notice. */
  get sees(): string[] {
    // Gives one string for each notice or dialog. Names come from the JSON inside the badges, so a
    // dialog with three gives "a,b,c". Without badges `join` gives an empty string, and the text
    // counts instead.
    return [...document.querySelectorAll('.ov-notice, ov-dialog .ov-achievement-notifier-body')].map((place) => {
      const badges = [...place.querySelectorAll('achievement-badge .ov-config-data')];
      const names = badges.map(({ textContent }) => JSON.parse(textContent).name);
      return names.join() || place.textContent.trim().replace(/\s+/g, ' ');
    });
  }

  /**
   * Even when the badge's code is there, the notifier awaits it, so nothing shows until `wait` has
   * let the promises run.
   */
  async earn(...achievements: object[]): Promise<void> {
    this._server.tell('achievements-completed', { achievements });
    await this.wait(0);
  }

  prefer(preferenceValue: string): void {
    const preferenceName = 'achievement_notify_method';
    preferences.fire('preferenceChanged', { preferenceName, preferenceValue, requiresReload: false });
  }

  /** Begins a problem, or ends it. */
  async solve(on = true): Promise<void> {
    // Set before the signal, because followers ask for the state again when they hear of a change.
    this._isSolving = on;
    solvingChanged();
    await this.wait(0);
  }

  async wait(ms: number): Promise<void> {
    await vi.advanceTimersByTimeAsync(ms);
  }

  /**
   * Sends a whole tap. After a `pointerdown` alone, the dialog would take the finger to be still
   * down and stay away.
   */
  touch(selector: string): void {
    const press = { bubbles: true, pointerId: 1 };
    const target = document.querySelector(selector);
    for (const type of ['pointerdown', 'pointerup']) target?.dispatchEvent(new PointerEvent(type, press));
  }
}

test('a badge whose code comes late still has its whole time', async () => {
  const player = new Player('notify');
  await player.earn(record('a'));
  await player.wait(LOADING_MS + 200); // Safari waits a moment before it begins to load
  expect(player.sees).toEqual(['a']);
  // At most 32.9 s after the message. Counted from the message, the 13 s would have been over long
  // ago; counted from the end of loading, they last until 33 s.
  await player.wait(12_700);
  expect(player.sees).toEqual(['a']);
});

test('notices come one after the other, each for its time or until it is tapped', async () => {
  const player = new Player('notify');
  const values = { display_name: '<b>{N}</b>', placeholders_data: [['N', 'five']] };
  await player.earn(record('a'), record('b', { ...values, only_notify: true }), record('c'));
  // "b" overtakes "a" because text is queued at once, while badges first await their code. The
  // tags in its name show as plain text.
  expect(player.sees).toEqual(['<b>five</b> - 7 10 Points']);
  expect(document.querySelector('.ov-notice')?.closest('[role=status]')).not.toBeNull();
  await player.wait(9_900);
  expect(player.sees).toEqual(['<b>five</b> - 7 10 Points']);
  await player.wait(200);
  expect(player.sees).toEqual(['a']);
  // "a" followed at 10 s and lasts until 23 s; the checks fall at 22.8 s and 23.1 s.
  await player.wait(12_700);
  expect(player.sees).toEqual(['a']);
  await player.wait(300);
  expect(player.sees).toEqual(['c']);
  player.touch('.ov-notice');
  expect(player.sees).toEqual([]);
});

test('an achievement can be a badge the first time, and a line from then on', async () => {
  const player = new Player('notify');
  const daily = record('daily', { show_one_badge_for_session: true, points: 1 });
  await player.earn(daily);
  expect(player.sees).toEqual(['daily']);
  player.touch('.ov-notice');
  await player.earn(daily);
  expect(player.sees).toEqual(['daily - 7 1 Point']);
});

test('whoever solves sees no notice, and one that he could not read comes back', async () => {
  const player = new Player('notify');
  await player.solve();
  await player.earn(record('a'), record('b'));
  await player.wait(60_000);
  expect(player.sees).toEqual([]);
  await player.solve(false);
  expect(player.sees).toEqual(['a']);
  await player.wait(1_500);
  await player.solve();
  expect(player.sees).toEqual([]);
  await player.solve(false);
  expect(player.sees).toEqual(['a']);
  // Time in sight adds up: 1.5 s was too short to count as read, but twice that exceeds the 2 s of
  // `READ_MS`, so "b" is next.
  await player.wait(1_500);
  await player.solve();
  await player.solve(false);
  expect(player.sees).toEqual(['b']);
});

test('one dialog with all badges opens when the player rests, and the next problem takes it away', async () => {
  const player = new Player();
  await player.solve();
  await player.earn(record('a'), record('b'));
  player.touch('p');
  await player.solve(false);
  await player.earn(record('c'));
  await player.wait(1_500);
  // This touch starts the 2 s of rest again, so the dialog opens 2 s from here and not 2 s after
  // the first touch.
  player.touch('p');
  await player.wait(1_500);
  expect(player.sees).toEqual([]);
  await player.wait(500);
  expect(player.sees).toEqual(['a,b,c']);
  expect(player.dialog?.textContent).toContain('Congratulations!');
  await player.earn(record('d'));
  expect(player.sees).toEqual(['a,b,c,d']);
  await player.solve();
  expect(player.dialog).toBeNull();
  await player.solve(false);
  expect(player.sees).toEqual(['a,b,c,d']); // he had no time to read it
  // Now the dialog has been open for the full `READ_MS`, so the next problem removes it for good.
  await player.wait(2_000);
  await player.solve();
  await player.solve(false);
  await player.wait(5_000);
  expect(player.sees).toEqual([]);
});

// The method is looked up when badges are about to show, so a change needs no new element.
test('another choice between dialog and notices counts at once', async () => {
  const player = new Player('notify');
  player.prefer('dialog');
  await player.earn(record('a'));
  expect(player.dialog).not.toBeNull();
  player.dialog?.destroy();
  player.prefer('notify');
  await player.earn(record('b'));
  expect([player.dialog, player.sees]).toEqual([null, ['b']]);
});
