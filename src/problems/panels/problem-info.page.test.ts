/*
 * Checks in a real page what the details of a solved problem show, where their links lead, and how
 * star voting reacts to a tap. Most tests mount a panel through `open`, which gives it a record
 * and opens its section, and then compare the visible text and addresses with literal values.
 * Source games go through `sourceLink`, which changes single fields of one sample game. The voting
 * test mounts its own element and also looks at the messages sent.
 */
import { expect, onTestFinished, test } from 'vitest';
import { userEvent } from 'vitest/browser';
import { setDateLocale } from '../../foundation/i18n/date-locale.ts';
import type { SourceGameRecord } from '../problem-messages.ts';
import type { ProblemInfoPanel } from './problem-info.ts';
import type { StarVoting } from './star-voting.ts';
import { PanelDriver } from './test-panel.ts';
import { ENDGAME, SOURCE, TACTIC } from './test-samples.ts';

/**
 * The child combinators leave out the figures nested in the extra ratings, which have the same
 * class.
 */
const FIGURES = '.ov-problem-info-content > .ov-problem-info-figure';
/**
 * The cast hides a possible null, which the voting test still compares against.
 */
const find = (selector: string) => document.querySelector(selector) as HTMLElement;
/**
 * Reads each address as written; the `href` property would give it resolved against the page's own
 * address.
 */
const addresses = () => [...document.links].map((link) => link.getAttribute('href'));

function open(record = TACTIC, attributes = {}) {
  const driver = new PanelDriver<ProblemInfoPanel>('problem-info', attributes);
  driver.panel.setProblem(record);
  driver.section.expand();
  return driver;
}

/**
 * The problem has to be shown first: its content holds the place for the source, and the link
 * takes the position from its record.
 */
function sourceLink(game: Partial<SourceGameRecord>, userGame = false): HTMLElement {
  open().panel.setSource({ sourceGame: { ...SOURCE.sourceGame, ...game }, userGame });
  return find('.ov-problem-source a');
}

// The extra ratings are in the page from the start but not visible, so visibility is checked
// before and after the tap. The button's icon changes with them.
test('a tactic shows the figures of its own rating type, and those of the other tried ones on demand', async () => {
  const driver = open();
  expect(driver.header).toBe('1608.3 (- 2.1) #40217');
  expect(addresses()).toEqual(['/chess-tactics/40217']);
  expect(driver.texts(FIGURES)).toEqual(['01:21', '55%', '240']);
  const others = find('.ov-problem-info-extra-ratings');
  expect(others.checkVisibility()).toBe(false);
  await userEvent.click(find('.ov-problem-info-more-ratings-button'));
  expect(others.checkVisibility()).toBe(true);
  expect(driver.texts(':scope > *', others)).toEqual(['Standard:', '1485.2', '01:21', '70%', '812']);
  expect(driver.texts('.ov-problem-info-more-ratings-button')).toEqual(['remove_circle']);
});

// The pattern accepts both marks, so a number still written with a point, such as 14.3, would
// appear in the list and fail the comparison. Times and whole percentages do not match it. The
// reset is registered before the language changes, so that a failed expectation does not leave
// German to later tests.
test('all its numbers have the decimal mark of the language', () => {
  onTestFinished(() => setDateLocale('en'));
  setDateLocale('de');
  const shown = [TACTIC, ENDGAME].map((record) => {
    const driver = open(record);
    return [driver.header, ...driver.texts('.ov-problem-info-figure')].join(' ');
  });
  expect(shown.join(' ').match(/\d+[.,]\d+/g)).toEqual(['1608,3', '2,1', '1485,2', '14,3', '1,8']);
});

// The same record gives a user 1608.3 with its change, but a guest 1485.2, the figure listed as
// Standard above, without any change. An empty list of ratings hides the whole section, not just
// its content.
test('a guest sees the standard rating, and nobody the details of a problem without ratings', () => {
  const driver = open(TACTIC, { guest: 'true' });
  expect(driver.header).toBe('1485.2 #40217');
  driver.panel.setProblem({ ...TACTIC, ratings: [] });
  expect(driver.section.checkVisibility()).toBe(false);
});

test('an endgame adds its moves and score, and leads to the problems before and after it', () => {
  const driver = open(ENDGAME);
  expect(driver.texts(FIGURES)).toEqual(['01:21', '67%', '14.3 av moves', '1.8 extra', '87% score', '3']);
  expect(driver.texts('.ov-problem-info-state')).toEqual(['Disabled Replaced by: 100009']);
  expect(addresses()).toEqual([
    '/chess-endgames/100007',
    '/chess-endgame-problems/100003',
    '/chess-endgame-problems/100009',
  ]);
});

// Black to move adds `flip=true`, and `userGame` leads to the address for users' games. A player
// without a rating gets no brackets.
test('the source game is a link to its position, from the solver’s side', () => {
  const link = sourceLink({ toMove: 'b' }, true);
  expect(link.textContent).toBe("Anna O'Neil (1912) vs bert");
  expect(link.ariaLabel).toBe(
    "Anna O'Neil (1912) vs bert: Date:1999, Site:Online, Event:Evening game, Opening:Sicilian Defence, Najdorf (B90) ½-½",
  );
  expect(link.getAttribute('href')).toBe(`/gamedb/usergame/77/${TACTIC.position}&flip=true`);
});

// A date is kept up to its first unknown part: in 1999.??.07 the day is dropped with the month,
// and without a year nothing is left but "?". A number counts seconds, and is built here from
// local date parts so that the expected text holds in any time zone.
test.each([
  ['1999.03.??', '1999-03'],
  ['1999.??.07', '1999'],
  ['1999.03.07', '1999-03-07'],
  ['????.03.07', '?'],
  ['spring', '?'],
  [new Date(2024, 0, 5, 9, 7).getTime() / 1000, '2024-1-5 09:07'],
])('a game of %s is dated %s', (date, text) => {
  // The comma ends the match: without it, "1999" would also be found in "1999-03".
  expect(sourceLink({ date }).ariaLabel).toContain(`Date:${text},`);
});

// White's name spells its angle brackets as `\3c` and `\3e`, which are shown as real ones and must
// still end up as text. Had any field been parsed as markup, the page would contain an image.
test('nothing that is said of a game becomes markup', () => {
  const evil = '"><img src=x onerror=alert(1)>';
  const fields = ['game_id', 'black', 'eloblack', 'site', 'event', 'opening_name', 'eco'];
  const link = sourceLink({ ...Object.fromEntries(fields.map((name) => [name, evil])), white: '\\3cimg\\3e' });
  expect(link.textContent).toBe(`<img> (1912) vs ${evil} (${evil})`);
  expect(link.ariaLabel).toContain(`Site:${evil}`);
  expect(document.images).toHaveLength(0);
});

// Four of five stars fill 80%, and the 2.5 set beforehand fill 50%, which is what remains when
// `ro` ignores the tap. The expected messages are compared as a whole array, so an empty one
// proves that nothing was sent.
test.each([
  [{}, '80%', ['vote-quality']],
  [{ gtm: 'true' }, '80%', ['vote-gtm-quality']],
  [{ ro: 'true' }, '50%', []],
])('a tap on the fourth star with %j fills %s and sends %j', async (attributes, width, messages) => {
  const { panel, section, sent } = new PanelDriver<StarVoting>('star-voting', attributes);
  section.expand();
  panel.setTargetId(7);
  panel.setStars(2.5);
  await userEvent.click(find('[data-starnum="4"]'), { force: true });
  expect(find('.ov-star-voting-filled').style.width).toBe(width);
  expect(sent).toMatchObject(messages.map((eventName) => ({ eventName, data: { quality: 4, targetId: 7 } })));
  expect([panel.matches('.ov-voted'), find('[aria-pressed=true]') !== null]).toEqual([
    sent.length > 0,
    sent.length > 0,
  ]);
  // Setting the stars anew removes the mark of a vote, so it does not carry over to what is shown
  // next.
  panel.setStars(1);
  expect(panel.matches('.ov-voted')).toBe(false);
});
