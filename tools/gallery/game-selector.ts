/*
 * Runs the game selector on prepared replies in place of a server's. A PGN file is parsed once
 * when the module loads, and its games become list entries. `show` replaces the request method of
 * the page's socket, so the book number that a button stores in `cid` decides which reply the
 * selector gets.
 */
import { GameSelector } from '../../src/analysis/masters/game-selector.ts';
import type { GtmGameListEntry } from '../../src/analysis/masters/records.ts';
import type { PgnGame } from '../../src/chess/pgn/pgn-game.ts';
import { PgnParser } from '../../src/chess/pgn/pgn-parser.ts';
import { html } from '../../src/foundation/markup.ts';
import { socketOf } from '../../src/foundation/net/element-socket.ts';
import { snackbar } from '../../src/ui/notices/snackbar.ts';
import games from '../masters/games.pgn?raw';
import { addSection } from './section.ts';

/** The replies for the books 0 and 1. Book 2 is refused. */
const REPLIES = [{ games: new PgnParser().parsePGN(games).pgnGames.map(describe) }, { games: [] }];

/** Opens the list of master games as on the first visit. Buttons open it full, empty and refused. */
export function show(page: Element): void {
  document.body.classList.add('ov-mobile-view-gtm'); // the dialog is part of that view
  // The position of a name is the book number that its button asks for, so the order has to match
  // `REPLIES`: 0 is full, 1 is empty, and 2 has no entry.
  const buttons = ['Full', 'Empty', 'Refused'].map(
    (name) => html`<button class="ov-text-button ov-text-button--raised">${name}</button>`,
  );
  const section = addSection(page, 'Master games to choose from', html`<div class="row">${buttons}</div>`);
  // Nothing keeps the controller, so this signal is never aborted.
  const life = new AbortController().signal;
  // `Object.assign` changes the socket itself and returns it, so other users of the same object
  // get these replacements too.
  const socket = Object.assign(socketOf(page), {
    // A request without a `cid` counts as book 0. The clone keeps a caller's changes out of the
    // next reply. For book 2 the lookup and its clone are undefined, so the promise rejects with
    // 'systemDown'.
    sendQueuedPromise: async ({ cid = 0 }: { cid?: number }) =>
      structuredClone(REPLIES[cid]) ?? Promise.reject('systemDown'),
    watchFor: () => {},
  });
  const selector = new GameSelector({
    socket,
    life,
    setBusy: () => {},
    setNonbusy: () => {},
    choose: (id) => snackbar.showToast(`Game ${id}`),
    leftWithoutChoice: () => {},
  });
  section.querySelectorAll('button').forEach((button, cid) => {
    button.addEventListener('click', () => {
      selector.cid = cid;
      selector.open(true);
    });
  });
  selector.open();
}

/**
 * The index varies the entries without chance. Index 6 has one completed game, none pending, the
 * day 16, a score of 0.975, a rating of 2186.5 and the fields of a book.
 */
function describe(game: PgnGame, index: number): GtmGameListEntry {
  const tag = (name: string) => (game.hasTag(name) ? game.getTag(name) : '');
  // Indexes 1, 6, 11 count as completed and 3, 12, 21 as pending, so 21 is both. An entry that is
  // neither gets an empty `last_played`.
  const completed_count = index % 5 === 1 ? 1 : 0;
  const pending_count = index % 9 === 3 ? 1 : 0;
  return {
    playgm_id: 100 + index,
    last_played: completed_count + pending_count > 0 ? `2024-05-${10 + (index % 20)}T18:30:00Z` : '',
    av_score: 0.6 + (index % 7) / 16,
    white_name: tag('White'),
    black_name: tag('Black'),
    play_as_colour: tag('Guess'),
    game_date: tag('Date'),
    event: tag('Event'),
    site: tag('Site'),
    title: tag('Title'),
    ...(index % 6 === 0 && { content_id: 4, content_title: 'Great attacks', content_num: index }),
    result: tag('Result'),
    opening_name: tag('Opening'),
    av_move_rating: 1400.5 + ((index * 131) % 900),
    num_moves: Math.ceil(game.moveList.getLalgArray().length / 2),
    pending_count,
    completed_count,
    created: index,
  };
}
