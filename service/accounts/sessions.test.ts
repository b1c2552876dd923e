import { expect, test } from 'vitest';
import { playingName } from '../load-data.ts';
import { Store } from '../store.ts';
import { Sessions } from './sessions.ts';

test('no two guests play under one name, nor does a later one under that of an earlier', () => {
  const sessions = new Sessions(new Store(), () => {});
  const first = sessions.open().session;
  const names = [playingName(first, undefined), playingName(sessions.start(0, first).session, undefined)];
  for (let i = 0; i < 500; i++) names.push(playingName(sessions.open().session, undefined));
  expect(new Set(names).size).toBe(names.length);
});
