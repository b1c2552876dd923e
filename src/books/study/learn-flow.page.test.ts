/*
 * Plays a reader with two devices: the scripted server answers each question for the stopping
 * place, and the test checks whether `LearnFlow` follows the answer or keeps its own page.
 */
import { expect, test } from 'vitest';
import { ScriptedSocket } from '../../foundation/net/test-socket.ts';
import { bookSchema } from '../document/book-schema.ts';
import { LearnFlow } from './learn-flow.ts';

test('who comes back to the study mode goes on where he was on another device, unless he turns a page himself', async () => {
  const server = new ScriptedSocket();
  const stoppedAt = async (upto: number) => {
    server.answer('book-learn-flow-get-upto', { upto });
    // A timer fires after the pending promise callbacks, so the flow has handled the answer by
    // then.
    await new Promise((done) => setTimeout(done));
  };
  const chapter = { type: 'chapter', content: [{ type: 'chapter_title', content: [{ type: 'text', text: 'Mates' }] }] };
  const doc = { type: 'doc', content: [chapter, chapter, chapter, chapter] };
  const flow = new LearnFlow(bookSchema, 'viewer');
  flow.setBookId(1);
  flow.setFromDoc({ doc });
  await stoppedAt(1);
  flow.renewPage();
  await stoppedAt(3);
  expect(flow.getUpto()).toBe(3);
  flow.renewPage();
  // Turning from 3 to 2 while the question is open makes the late answer 3 void.
  flow.gotoPrev();
  await stoppedAt(3);
  expect(flow.getUpto()).toBe(2);
  flow.renewPage();
  await stoppedAt(1); // the reader has turned back there
  expect(flow.getUpto()).toBe(1);
  flow.destroy();
});
