/*
 * Builds two chapters of the user guide as plain pages in the reader's language. Each route hands
 * its chapter to `guide`, which picks the locale, makes a `translate` function for it and puts the
 * chapter into a page. The chapters contain only English sentences and markup, and get each text
 * through that function. Names of buttons are placeholders in the sentences, so the guide shows
 * the same words as the app's catalogues.
 */
import { substitute } from '../../src/foundation/i18n/translate.ts';
import { html, type Markup } from '../../src/foundation/markup.ts';
import type { HttpCall, HttpReply, Route } from '../net/http.ts';
import { localeOf, type Translate, translator } from './language.ts';
import { page } from './plain-page.ts';

/** The texts on the app's buttons, which the app's catalogues translate. */
const LABELS = {
  IMPORT_PGN: 'Import PGN',
  EXPLORER_VIEW: 'Explorer view',
  TRAIN: 'Train',
  MANAGE_REPERTOIRES: 'Manage repertoires',
  SEEK_FORMULA: 'Seek formula',
  USE_SEEK_FORMULA: 'Use seek formula',
};

/** The words that a seek formula can contain. A copy, because the file of the original runs only in the built app. */
const FORMULA_WORDS =
  'playing, playing_correspondence, playing_live, playing_time_left, playing_computer, playing_human, black, white, bullet, blitz, rapid, long, correspondence, computer, human, inc, time, max_inc_time, etime, myetime, direct, from, rating, rd, myrating, ratingdiff, nocolour, autocolour, rated, unrated';

/** The parts of the user guide that the app links to, in the reader's language despite the "en" in the address. */
export const manualRoutes: Record<string, Route> = {
  'GET /manual/en/manual.html': (call) => guide(call, openingTraining),
  'GET /user-guide/en/playOnlineSeekFormula.html': (call) => guide(call, seekFormula),
};

/**
 * Translates in two steps: first the labels, then each sentence, whose placeholders are filled
 * with the translated labels. In German, "{TRAIN}" thus becomes "Üben". The locale also goes to
 * `page`, because the page states its language.
 */
function guide(call: HttpCall, chapter: (translate: Translate) => Markup): HttpReply {
  const locale = localeOf(call);
  const texts = translator(locale);
  const labels = Object.fromEntries(Object.entries(LABELS).map(([name, label]) => [name, texts(label)]));
  // The sentence is looked up with its placeholders still in it, so translations must keep them,
  // and a name in braces has to be a key of `LABELS`.
  const translate: Translate = (text) => substitute(texts(text), labels);
  return { page: page(translate('User guide'), chapter(translate), locale) };
}

/**
 * The English sentences are also the keys for the catalogues. If one is reworded here, its old
 * translations are no longer found.
 */
function openingTraining(translate: Translate): Markup {
  return html`<h2 id="openingtraining">${translate('Opening training')}</h2>
    <p>${translate('A repertoire holds the moves that you want to play with one colour, and the answers to them.')}</p>
    <h3>${translate('Build it')}</h3>
    <p>${translate(
      'Play moves on the board: each one enters the repertoire. So does a move that you tap under "{EXPLORER_VIEW}", which shows what others have played. "{IMPORT_PGN}" in the menu adds the games of a file.',
    )}</p>
    <h3>${translate('Train it')}</h3>
    <p>${translate(
      '"{TRAIN}" asks for the moves that are due, and then for new ones, which an arrow shows you first. A new move comes back after a minute, one that you know after a day, then after two, four and so on, and one that you got wrong after half a minute. The "{TRAIN}" with the small tree asks only for what follows the position on the board.',
    )}</p>
    <h3>${translate('Change it')}</h3>
    <p>${translate(
      'Hold a finger on a move in the tree view to delete, disable or copy the line, or to put it before others. "{MANAGE_REPERTOIRES}" lists all that you have; hold a finger on one to rename or delete it.',
    )}</p>`;
}

function seekFormula(translate: Translate): Markup {
  // The formulas are shown as they must be typed, so only their meanings are translated. The test
  // evaluates each formula and expects exactly four, so it has to change along with this list.
  const examples = {
    '!playing': translate('nobody while you are playing'),
    'rated and blitz': translate('only rated blitz games'),
    'human and ratingdiff < 200': translate('only people whose rating is less than 200 points away from yours'),
    'correspondence or time >= 10 minutes': translate('only correspondence games, and others of ten minutes or more'),
  };
  const effect = translate(
    'Anyone who challenges you by name is refused unless the challenge fits your formula. With "{USE_SEEK_FORMULA}" the list of challenges shows only those that fit it, too.',
  );
  // The heading passes the label's text itself, not a placeholder, since it consists of nothing
  // else. `html` escapes the formulas, so the "<" in "ratingdiff < 200" can't open a tag.
  return html`<h2>${translate(LABELS.SEEK_FORMULA)}</h2>
    <p>${effect}</p>
    <dl>${Object.entries(examples).map(([formula, meaning]) => html`<dt><code>${formula}</code></dt><dd>${meaning}</dd>`)}</dl>
    <p>${translate('Conditions are joined by "and", "or", "not" and brackets. They can ask about all of this:')}</p>
    <p><code>${FORMULA_WORDS}</code></p>`;
}
