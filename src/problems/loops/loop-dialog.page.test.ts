/*
 * Tests the looping set dialog through a simulated tactics screen whose service replies are
 * mocked. `open` brings up the dialog in the middle of a problem, and `press` works its buttons
 * and those of the dialogs that stack on top. The first test checks the rendered statistics, the
 * second the path from refusal through failure to a finished loop.
 */
import './loop-stats.ts';
import { expect, test } from 'vitest';
import { HOUR } from '../../foundation/time/units.ts';
import { ScreenDriver } from '../test-screen.ts';
import type { Loop } from './loop-messages.ts';

const DIALOG = '.ov-looping-set-dialog';

/** Opens the dialog in the second loop, while a problem is being solved. */
async function open(loops: Loop[] = []) {
  const solver = await ScreenDriver.open('tactics', { problemSetId: 5 });
  await solver.load({ pgn: '1. e4 e5 *', numbers: { numberProblems: 20, loopCounter: 1 } });
  const service = solver.answerRequest.mockResolvedValue({ loops });
  solver.tap('.ov-loop-settings-button');
  await solver.wait(0);
  return { solver, service };
}

/** Presses a button of the dialog that was opened last, and gives the text of the one that is then on top. */
async function press(solver: ScreenDriver, label: string): Promise<string> {
  const buttons = [...document.querySelectorAll('ov-dialog ov-button')];
  // The last match is taken because dialogs lower in the stack may have a button with the same
  // label.
  solver.tap(`#${buttons.findLast((button) => button.textContent.trim() === label)?.id}`);
  await solver.wait(500);
  return solver.text('ov-dialog:last-of-type');
}

test('the dialog lists the loops, and the current one runs until now', async () => {
  const loop = { done: 20, spent: 605, accuracy: 0.75, perf: 1612.34 };
  const sl = Date.now() - 5 * HOUR;
  // Loop 0 runs from five to four hours ago, and loop 1 from three to two hours ago. As loop 1 is
  // the current one, its end becomes now, so the table must show 3h instead of 60m.
  const loops = [0, 1].map((lc) => ({ ...loop, lc, sl: sl + 2 * lc * HOUR, el: sl + (2 * lc + 1) * HOUR }));
  const { solver } = await open(loops);
  expect(solver.text(DIALOG)).toMatch(/Loopnumber:2.*120.*60m10:0575\.0%1612\.3220.*3h10:05/);
});

test('a loop is finished only between two problems, and only one with attempts', async () => {
  const { solver, service } = await open();
  expect(await press(solver, 'Finish loop')).toContain('Problemunfinished');
  // This move ends the problem, so the same button now leads to the question instead of the error.
  await solver.play('e7e5');
  expect(await press(solver, 'Finish loop')).toContain('Thiswillcompletethecurrentloop');
  service.mockRejectedValueOnce(new Error('currentLoopEmpty'));
  expect(await press(solver, 'Confirm')).toContain('Therearenoattemptsinthecurrentloop');
  // Pressed twice on purpose: the second press must not stack another question.
  await press(solver, 'Finish loop');
  await press(solver, 'Finish loop');
  expect(document.querySelectorAll('.ov-loop-finish-confirm-dialog')).toHaveLength(1);
  await press(solver, 'Confirm');
  expect(service.mock.lastCall?.slice(0, 2)).toMatchObject([
    { problemSetId: 5, loopCounter: 1 },
    'finish-looping-loop',
  ]);
  expect(solver.offers(DIALOG)).toBe(false);
});
