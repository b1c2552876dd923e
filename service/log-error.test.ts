/*
 * Checks that a message is printed on one line, followed by the stack with its own line breaks.
 */
import { expect, onTestFinished, test, vi } from 'vitest';
import { logError } from './log-error.ts';

test('an error that quotes a user adds no line of theirs to the terminal', () => {
  const log = vi.spyOn(console, 'error').mockReturnValue();
  onTestFinished(() => log.mockRestore());
  // The escape character and the line break each become part of one space.
  logError('create-book', new Error('Unknown type: \u001b[2K\r\nNew password for anna: http://evil.test'));
  expect(log.mock.calls.join()).toMatch(
    /^create-book: Error: Unknown type: \[2K New password for anna: http:\/\/evil\.test\n +at /,
  );
});
