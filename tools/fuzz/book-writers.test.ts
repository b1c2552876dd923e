/*
 * Runs the simulations of joint writing with 25 fixed seeds each. They return lists of what went
 * wrong, so an empty list is a pass, and the seed in the message tells which run to repeat.
 */
import { expect, test } from 'vitest';
import { deleteUnderWriting, importUnderWriting } from './book-sentences.ts';
import { writeTogether } from './book-writers.ts';

test('people with bad connections end with one book, in which nothing is missing and nothing stands twice', () => {
  // The 125 counts edits only; deliveries, cuts and restarts between them come on top. About half
  // of the seeds include an import.
  for (let seed = 1; seed <= 25; seed++) {
    expect(writeTogether(seed, 125), `seed ${seed}`).toEqual({ lost: [], doubled: [] });
  }
});

test('sentences that two people write stay whole while a third one replaces the book', () => {
  for (let seed = 1; seed <= 25; seed++) expect(importUnderWriting(seed), `seed ${seed}`).toEqual([]);
});

test('what somebody writes does not get into the words of another one when a third one deletes paragraphs', () => {
  for (let seed = 1; seed <= 25; seed++) expect(deleteUnderWriting(seed), `seed ${seed}`).toEqual([]);
});
