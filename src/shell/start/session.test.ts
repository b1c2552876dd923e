/*
 * Checks that `keepSession` rewrites the cookie only if it lacks the new id, but sets `CACHED_SID`
 * in each case.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { keepSession } from './session.ts';

afterEach(() => vi.unstubAllGlobals());

test.each([
  ['vovo2.sid=new', false],
  ['vovo2.sid=old', true],
  ['', true],
])("with the cookie '%s', the id of a new session is written: %s", (cookie, isWritten) => {
  // A plain object keeps exactly what is assigned, so a write shows.
  const page = { cookie };
  vi.stubGlobal('document', page);
  vi.stubGlobal('location', { protocol: 'https:' });
  keepSession('new');
  expect(page.cookie !== cookie).toBe(isWritten);
  expect(CACHED_SID).toBe('new');
});
