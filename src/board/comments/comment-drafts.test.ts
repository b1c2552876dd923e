/*
 * Tests that drafts survive across pages of one user and keep their time of submission. `openPage`
 * builds a panel's drafts on a fake form and lets them resume what the device holds. Pages share
 * nothing but the storage, so one test can play several tabs.
 */
import { afterEach, expect, test, vi } from 'vitest';
import type { CommentEntryForm, EntryValues } from './comment-entry-form.ts';

/** A form without its controls. */
class Form {
  typed: EntryValues = { text: '', isPrivate: false, forMove: false };
  values = () => this.typed;
  open = ({ text, isPrivate, forMove }: EntryValues) => this.type(text, { isPrivate, forMove });
  /**
   * Empties only the text; the two choices stay as they were.
   */
  close = () => this.type('');
  focus = () => {};
  type(text: string, more = {}): void {
    this.typed = { ...this.typed, ...more, text };
  }
}

/** Opens the comments of a problem in a page of its own, which shares the device's storage with the others. */
async function openPage() {
  // Gives each page fresh modules, and thus its own state in memory. The owner has to be set again
  // for the same reason.
  vi.resetModules();
  const { WebSocketClient } = await import('../../foundation/net/socket.ts');
  WebSocketClient.owner = { uid: 7, replaced() {} };
  const { CommentDrafts, toRequest } = await import('./comment-drafts.ts');
  const form = new Form();
  const target = { targetType: 1, targetId: 5, subId: 0, targetOpts: {} };
  const drafts = new CommentDrafts(form as unknown as CommentEntryForm, () => target);
  drafts.arrive();
  return { form, drafts, toRequest };
}

afterEach(() => {
  vi.unstubAllGlobals();
  vi.useRealTimers();
});

test('a tab that only shows a comment begun in another one does not bring back its old text', async () => {
  const texts = new Map<string, string>();
  vi.stubGlobal('localStorage', {
    key: (i: number) => [...texts.keys()][i] ?? null,
    getItem: (key: string) => texts.get(key) ?? null,
    setItem: (key: string, text: string) => texts.set(key, text),
    removeItem: (key: string) => texts.delete(key),
    get length() {
      return texts.size;
    },
  });
  const writing = await openPage();
  writing.drafts.write('Why not');
  writing.drafts.keep();
  const looking = await openPage();
  expect(looking.form.typed.text).toBe('Why not');
  writing.form.type('Why not Qxb7?');
  writing.drafts.keep();
  // This tab's draft still equals the one it read, so `keep` returns early. Otherwise "Why not"
  // would overwrite the longer text.
  looking.drafts.keep();
  expect((await openPage()).form.typed.text).toBe('Why not Qxb7?');
  writing.drafts.discard();
  // The same check keeps a discarded draft from being stored again.
  looking.drafts.keep();
  expect((await openPage()).form.typed.text).toBe('');
});

test('a comment that had to wait for a connection says when it was submitted', async () => {
  const { drafts, toRequest } = await openPage();
  vi.useFakeTimers({ now: 1_000_000 });
  drafts.write('Nice');
  drafts.submit();
  vi.setSystemTime(9_000_000);
  const draft = drafts.takeSubmitted();
  // The clock has moved on by 8,000,000 ms, but `at` was set by `submit` and isn't renewed when
  // the draft is taken.
  expect(draft && toRequest(draft).at).toBe(1_000_000);
});
