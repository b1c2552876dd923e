/*
 * Checks that the notice after a first repertoire is shown only if the user is still at the
 * trainer's address when the creation is answered.
 */
import { expect, onTestFinished, test } from 'vitest';
import { page } from 'vitest/browser';
import '../../styles/app.css';
import type { RepertoireController } from '../control/repertoire-controller.ts';
import { openNewRepertoire } from './new-repertoire.ts';

test.each([false, true])('how to go on with a first repertoire is told only in the trainer: %s', async (stays) => {
  const { pathname } = location;
  onTestFinished(() => {
    history.replaceState(null, '', pathname);
    document.body.replaceChildren(); // the dialog may still be fading out
  });
  // Keeps the resolver, so the test decides when the creation ends and can change the address
  // before that.
  let answer = (_made: string) => {};
  const createRepertoire = () => new Promise<string>((made) => (answer = made));
  const controller = { checkRepertoireName: () => true, createRepertoire, getCurrentRepertoire: () => 'made' };
  openNewRepertoire(controller as unknown as RepertoireController, { isFirst: true });
  await page.getByRole('textbox').first().fill('Spanish');
  await page.getByRole('button', { name: 'Create' }).click();
  if (!stays) history.replaceState(null, '', '/chess-tactics');
  answer('made');
  // Lets the code that waits for the creation run before the page's text is read.
  await new Promise((done) => setTimeout(done));
  expect(document.body.textContent.includes('Repertoire created')).toBe(stays);
});
