import { dateLocale } from '../../foundation/i18n/date-locale.ts';
import { numberText } from '../../foundation/i18n/number-text.ts';
import { colon, translate } from '../../foundation/i18n/translate.ts';
import { translateMarkup } from '../../foundation/i18n/translate-markup.ts';
import { html, type Markup } from '../../foundation/markup.ts';
import { Comparer } from '../../foundation/util/numbers.ts';
import { formatGameDate } from '../../problems/panels/views/time-texts.ts';
import { SORT_ASCENDING, type SortDirection } from '../../ui/table/data-source.ts';
import { ColumnType, type TableColumn } from '../../ui/table/table-def.ts';
import type { GtmGameListEntry } from './records.ts';

type Order = (a: GtmGameListEntry, b: GtmGameListEntry, direction: SortDirection | undefined) => number;

/** The columns of the list of master games. Which of them fit is up to `selector.css`. */
export function selectorColumns(): TableColumn[] {
  const type = ColumnType.NONNUMERIC_TYPE;
  return [
    {
      ...column(translate('Last (Av Score)'), 'last_played', 'last-played'),
      type,
      render: (_date, game: GtmGameListEntry) => lastPlayed(game),
    },
    {
      ...column(translate('Players'), 'white_name', 'players', byPlayers),
      type,
      render: (_name, game: GtmGameListEntry) => playersCell(game),
    },
    { ...column(translate('Result'), 'result', 'result'), type },
    {
      ...column(translate('Opening'), 'opening_name', 'opening'),
      type,
      render: (name) =>
        String(name ?? '')
          .split(':')
          .filter(Boolean)
          .join(', '),
    },
    {
      ...column(translate('Rating'), 'av_move_rating', 'rating'),
      type: ColumnType.NUMERIC_TYPE,
      render: (rating) => Math.trunc(Number(rating)),
    },
    { ...column(movesLabel(), 'num_moves', 'num-moves'), type: ColumnType.NUMERIC_TYPE },
    {
      ...column(
        html`<span class="ov-accessible-content">${translate('Progress')}</span>`,
        'action',
        'action',
        byProgress,
      ),
      render: (_none, game: GtmGameListEntry) => playButtons(game),
    },
  ];
}

function column(label: Markup | string, name: string, word: string, sortFunction?: Order) {
  return { label, name, className: `ov-gtm-list-${word}`, sortable: sortFunction ? { sortFunction } : true };
}

function movesLabel(): Markup {
  return html`<span class="ov-gtm-list-button-small">${translate('# Mvs')}</span><span class="ov-gtm-list-button-large">${translate('# Moves')}</span>`;
}

/** The date and the average score. Older web views read a time only with a "T" between day and hour. */
function lastPlayed({ last_played, av_score }: GtmGameListEntry): string {
  if (!last_played) return '-';
  const day = new Date(last_played.replace(' ', 'T')).toLocaleDateString(dateLocale());
  return `${day} (${numberText(10 * Number(av_score), 1)})`;
}

function playersCell(game: GtmGameListEntry): Markup {
  const { white_name, black_name, play_as_colour, title, content_id } = game;
  const name = (text: string, isOurs: boolean) =>
    html`<span class="${isOurs ? 'ov-gtm-play-as-name' : ''}">${text}</span>`;
  const players = translateMarkup('{WHITE_PLAYER_NAME} vs {BLACK_PLAYER_NAME}', {
    WHITE_PLAYER_NAME: name(white_name, play_as_colour === 'w'),
    BLACK_PLAYER_NAME: name(black_name, play_as_colour !== 'w'),
  });
  const icon = Boolean(content_id) && html`<ov-icon name="menu_book"></ov-icon>`;
  const heading = title && html`<span class="ov-gtm-game-title">${title}</span> `;
  return html`<span class="ov-gtm-players" title="${origin(game)}">${icon}${heading}${players}</span> ${yearOf(game)}`;
}

/** The year of a game. It distinguishes games of the same players on touch screens, which have no tooltips. */
function yearOf({ game_date }: GtmGameListEntry): Markup | undefined {
  const [year] = /^\d{4}/.exec(game_date) ?? [];
  return year === undefined ? undefined : html`<span class="ov-gtm-game-year">${year}</span>`;
}

/** "Kasparov's Immortal : Great attacks : 1999-01-20, Hoogovens, Wijk aan Zee". */
function origin({ title, content_title, game_date, event, site }: GtmGameListEntry): string {
  const occasion = [formatGameDate(game_date), event, site].filter(Boolean).join(', ');
  return [title, content_title, occasion].filter(Boolean).join(' : ');
}

/** The button that plays a game. On a narrow screen there is room only for its icon. */
function playButtons({ playgm_id, pending_count, completed_count, white_name, black_name }: GtmGameListEntry): Markup {
  const [text, icon, label, word] =
    pending_count > 0
      ? [translate('Resume'), 'restore', translate('Resume game'), 'resumePlaygmGameId']
      : completed_count > 0
        ? [translate('Replay'), 'replay_circle_filled', translate('Replay game'), 'replayPlaygmGameId']
        : [translate('Play'), 'play_circle_outline', translate('Play game'), 'playgmGameId'];
  const shared = html`lazy-load="true" data-id="${word}-${playgm_id}" tooltip="${label}${colon()}${white_name} – ${black_name}"`;
  return html`<ov-button class="ov-gtm-play-button ov-gtm-list-button-small" icon-only="true" icon-name="${icon}" ${shared}></ov-button>
    <ov-button class="ov-gtm-play-button ov-gtm-list-button-large" raised="true" ${shared}>${text}</ov-button>`;
}

/** Sorts by the player whose moves are guessed, then by the other one. */
const byPlayers: Order = (a, b, direction) => {
  const reverse = direction !== SORT_ASCENDING;
  const [ours, others] = [names(a), names(b)];
  return Comparer.compare(ours[0], others[0], reverse) || Comparer.compare(ours[1], others[1], reverse);
};

function names({ play_as_colour, white_name, black_name }: GtmGameListEntry) {
  return play_as_colour === 'w' ? [white_name, black_name] : [black_name, white_name];
}

/**
 * Sorts unfinished games first, then those played before, then the others. Within these, the games of a book are in its
 * order, and all others are sorted by age, the newest first.
 */
const byProgress: Order = (a, b, direction) => {
  const order =
    Number(b.pending_count > 0) - Number(a.pending_count > 0) ||
    Number(b.completed_count > 0) - Number(a.completed_count > 0) ||
    Comparer.compare(a.content_num, b.content_num) ||
    Comparer.compare(b.created, a.created);
  return direction === SORT_ASCENDING ? order : -order;
};
