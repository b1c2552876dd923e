/*
 * Plays problems on a tactics screen and checks when the shared queue lets a notice be seen. The
 * first test looks at the notice itself, the second at the two solving states behind it.
 */
import { expect, test } from 'vitest';
import { html } from '../../foundation/markup.ts';
import { FullscreenControl } from '../../foundation/page/fullscreen.ts';
import { ScreenDriver } from '../test-screen.ts';
import { isBusySolving, isSolving } from './solving-state.ts';

/**
 * The rook mates on the back rank, so one move solves it.
 */
const MATE = { position: '6k1/1p3ppp/8/8/8/8/5PPP/R5K1 b - - 0 1', prevmove: 'b7b6', moves: 'a1a8' };
/**
 * Needs two moves with a reply between them, so it is still unsolved after the first.
 */
const TWO_MOVES = {
  ...{ position: '3r2k1/pp4pp/7N/8/8/1Q6/3q1PPP/6K1 b - - 0 31', prevmove: 'g8h8' },
  moves: 'b3g8 d8g8 h6f7',
};

test('a notice shows beside a problem that came by itself, but not beside one that was asked for', async () => {
  const solver = await ScreenDriver.open('tactics', { continueOnCorrect: true, showSolutionButton: true });
  const { notices } = await import('./notice-queue.ts'); // it makes its place in the page at once
  const seen = async () => {
    await solver.wait(0);
    return document.querySelector('.ov-notice')?.textContent;
  };
  await solver.load(MATE);
  notices.add({ content: html`one`, seconds: 10 });
  expect(await seen()).toBeUndefined();
  await solver.play('a1a8');
  await solver.answer('mark', { correct: true, rating: 1507, change: 7 });
  // The next problem arrives unasked while the last result is in sight. The user is solving but
  // not busy, so the notice shows.
  await solver.answer('get', { problemInfo: TWO_MOVES });
  expect(solver.screen.isProblemActive()).toBe(true);
  expect(await seen()).toBe('one');
  await solver.play('b3g8'); // this removes the last result
  expect(await seen()).toBeUndefined();
  await solver.load(MATE);
  expect(await seen()).toBeUndefined();
  await solver.play('a1a2');
  await solver.answer('mark', { correct: false, rating: 1500, change: -7 });
  // The same notice keeps returning because it has not yet been in sight for the 2 s of `READ_MS`.
  expect(await seen()).toBe('one');
  solver.tap('.ov-tactics-solution-button'); // it would cover the answer
  expect(await seen()).toBeUndefined();
  solver.screen.style.display = 'none'; // as in another view
  // Polls, because the resize observer reports the hidden screen only when the page is next laid
  // out.
  await expect.poll(seen).toBe('one');
  solver.screen.style.display = '';
  await expect.poll(seen).toBeUndefined();
  solver.screen.destroy();
  expect(await seen()).toBe('one');
});

test('without distraction, a notice waits also between the problems', async () => {
  const solver = await ScreenDriver.open('tactics', { distractionFreeSolving: true });
  FullscreenControl.fire('fullscreenChanged', { isFullscreen: true });
  // Both hold even before the first problem is loaded.
  expect([isSolving(), isBusySolving()]).toEqual([true, true]);
  await solver.load(MATE);
  await solver.play('a1a8');
  await solver.answer('mark', { correct: true, rating: 1507, change: 7 });
  expect([isSolving(), isBusySolving()]).toEqual([true, true]);
  solver.tap('.ov-tactics-solution-button');
  expect([isSolving(), isBusySolving()]).toEqual([false, false]);
});
