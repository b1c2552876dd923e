import { expect, test } from 'vitest';
import { html } from '../../foundation/markup.ts';
import { ScreenDriver } from '../test-screen.ts';

const MATE = { position: '6k1/1p3ppp/8/8/8/8/5PPP/R5K1 b - - 0 1', prevmove: 'b7b6', moves: 'a1a8' };

test('a notice shows beside a problem that came by itself, but not beside one that was asked for or a game to guess', async () => {
  const solver = await ScreenDriver.open('tactics', { continueOnCorrect: true, showSolutionButton: true });
  const { notices } = await import('./notice-queue.ts'); // it makes its place in the page at once
  document.body.classList.add('ov-mobile-view-tactics');
  const seen = async () => {
    await solver.wait(0);
    return document.querySelector('.ov-notice')?.textContent;
  };
  solver.load(MATE);
  notices.add({ content: html`one`, seconds: 10 });
  expect(await seen()).toBeUndefined();
  await solver.play('a1a8');
  solver.answer('mark', { correct: true, rating: 1507, change: 7 });
  solver.answer('get', { problemInfo: MATE });
  expect(solver.screen.isProblemActive()).toBe(true);
  expect(await seen()).toBe('one');
  solver.load(MATE);
  expect(await seen()).toBeUndefined();
  await solver.play('a1a2');
  solver.answer('mark', { correct: false, rating: 1500, change: -7 });
  expect(await seen()).toBe('one');
  solver.tap('.ov-tactics-solution-button'); // it would cover the answer
  expect(await seen()).toBeUndefined();
  document.body.className = 'ov-mobile-view-gtm ov-mobile-view-sub-view-gtm-board';
  expect(await seen()).toBeUndefined();
  document.body.className = 'ov-mobile-view-home';
  expect(await seen()).toBe('one');
});
