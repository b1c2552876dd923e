import { html } from '../../src/foundation/markup.ts';
import type { Route } from '../http.ts';
import { page } from './plain-page.ts';

/** The user guide, as far as the app leads to it. */
export const manualRoutes: Record<string, Route> = {
  'GET /manual/en/manual.html': () => ({ page: page('User guide', openingTraining) }),
};

const openingTraining = html`
  <h2 id="openingtraining">Opening training</h2>
  <p>A repertoire holds the moves that you want to play with one colour, and the answers to them.</p>
  <h3>Build it</h3>
  <p>Play moves on the board: each one enters the repertoire. So does a move that you tap in the explorer, which shows
    what others have played. “Import PGN” in the menu adds the games of a file.</p>
  <h3>Train it</h3>
  <p>“Train” asks the moves that are due, and then new ones, which an arrow shows you first. A new move comes back
    after a minute, what you know after a day, then after two, four and so on, and what you got wrong after half a
    minute. The “Train” with the small tree
    asks only what follows the position on the board.</p>
  <h3>Change it</h3>
  <p>Hold a finger on a move in the tree view to delete, disable or copy the line, or to put it before others. “Manage
    repertoires” lists all that you have; hold a finger on one to rename or delete it.</p>`;
