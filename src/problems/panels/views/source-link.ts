/*
 * Builds the link to a problem's source game. The visible text names the players with their
 * ratings; the date, place, opening and result go into the spoken label, as plain text because an
 * attribute can't hold markup.
 */
import '../../../ui/notices/tooltip.ts';
import { translateMarkup } from '../../../foundation/i18n/translate-markup.ts';
import { html, type Markup, plainText } from '../../../foundation/markup.ts';
import { onWebSite } from '../../../foundation/net/web-site.ts';
import { SECOND } from '../../../foundation/time/units.ts';
import { unescapeJidNode } from '../../../foundation/util/text.ts';
import { spokenName } from '../../../ui/controls/control-parts.ts';
import type { ProblemSource, SourceGameRecord } from '../../problem-messages.ts';
import { dateAndTime, formatGameDate } from './time-texts.ts';

const RESULTS = new Map([
  ['w', '1-0'],
  ['b', '0-1'],
  ['d', '½-½'],
]);

/** A link to the game that a problem comes from, at the problem's position. Undefined if there is no such game. */
export function sourceLink({ sourceGame: game, userGame }: ProblemSource, position = ''): Markup | undefined {
  if (!game) return undefined;
  // The id is encoded because it may be a string; the position is appended as it is. A user's game
  // 12 without a position gives "usergame/12/".
  const path = `${userGame ? 'usergame' : 'game'}/${encodeURIComponent(game.game_id)}/${position}`;
  const address = onWebSite(`/gamedb/${path}${game.toMove === 'b' ? '&flip=true' : ''}`);
  const players = translateMarkup('{WHITE_PLAYER} vs {BLACK_PLAYER}', {
    WHITE_PLAYER: player(game.white, game.elowhite),
    BLACK_PLAYER: player(game.black, game.eloblack),
  });
  return html`<a class="ov-mobile-tooltip" href="${address}" target="_blank" rel="external noopener" aria-label="${spokenName(plainText(players), describe(game))}" data-tooltip>${players}</a>`;
}

function player(name: string | undefined, rating: number | string | undefined): Markup {
  // A missing name shows as "?". A rating that is missing, 0 or an empty string leaves out the
  // parentheses.
  return html`${unescapeJidNode(name ?? '?')}${Boolean(rating) && ` (${rating})`}`;
}

function describe({ date, site, event, opening_name, eco, result = '' }: SourceGameRecord): string {
  // A numeric date is in seconds and is scaled to the milliseconds that `Date` takes; other dates
  // are formatted as PGN text. Empty parts of the opening are dropped: "Sicilian::Najdorf" becomes
  // "Sicilian, Najdorf".
  const facts = translateMarkup('Date:{DATE}, Site:{SITE}, Event:{EVENT}, Opening:{OPENING_NAME} ({ECO})', {
    DATE: html`${typeof date === 'number' ? dateAndTime(new Date(date * SECOND)) : formatGameDate(date)}`,
    SITE: html`${site}`,
    EVENT: html`${event}`,
    OPENING_NAME: html`${opening_name?.split(':').filter(Boolean).join(', ')}`,
    ECO: html`${eco}`,
  });
  // A result that is missing or not in the map reads "?".
  return `${plainText(facts)} ${RESULTS.get(result) ?? '?'}`;
}
