/*
 * Checks that piece letters inside moves are translated along with the sentence around them.
 */
import { expect, onTestFinished, test } from 'vitest';
import { ENGLISH } from '../../foundation/i18n/catalogue.ts';
import { setLocaleData } from '../../foundation/i18n/translate.ts';
import { issueText } from './issue-texts.ts';

test('what the engine finds fault with has the letters that the author knows', () => {
  onTestFinished(() => setLocaleData(ENGLISH));
  // Only the letters for rook and knight differ from English, so "Rd8+" becomes "Td8+" while the
  // sentence stays as it is.
  setLocaleData({ ...ENGLISH, locale_data: { messages: { ...ENGLISH.locale_data.messages, R: ['T'], N: ['S'] } } });
  const issue = { issue: 'answerNotBest', level: 'error', problemMove: 'Nb5', analysisMove: 'Rd8+' };
  expect(issueText(issue)).toBe('Solution move Sb5 is not best (Td8+)');
});
