/*
 * Checks that the same key opens and closes the best comment, with a context that holds just a
 * board, one comment and a lifetime.
 */
import { expect, onTestFinished, test } from 'vitest';
import { userEvent } from 'vitest/browser';
import '../../styles/app.css';
import type { LinePlacer } from './line-placer.ts';
import type { TrainerContext } from './trainer-context.ts';
import { addKeys } from './trainer-keys.ts';

test('"c" shows the best comment and hides it again', async () => {
  const life = new AbortController();
  // Ends the context's lifetime even if an expectation fails, so that its key listeners don't
  // reach into later tests.
  onTestFinished(() => life.abort());
  const board = document.body.appendChild(document.createElement('button'));
  const best = { comment_id: 1, comment: 'Attacks e5', username: 'anna', votes: 2, timestamp: 1 };
  const context = { board, comments: { getBestComment: () => best }, life: life.signal };
  // The casts silence the type check: whatever else "c" comes to read must be added to the context
  // above.
  addKeys(context as unknown as TrainerContext, {} as LinePlacer);
  const dialog = () => document.querySelector('.ov-ot-best-comment');
  await userEvent.keyboard('c');
  await expect.poll(() => dialog()?.textContent).toContain('Attacks e5');
  await userEvent.keyboard('c');
  await expect.poll(dialog).toBeNull();
});
