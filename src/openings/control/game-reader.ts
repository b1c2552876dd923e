import { PgnError } from '../../chess/pgn/pgn-errors.ts';
import type { PgnGame } from '../../chess/pgn/pgn-game.ts';
import { PgnReader } from '../../chess/pgn/pgn-reader.ts';
import { BLACK, type Colour, WHITE } from '../../chess/piece.ts';
import { translate, translateSub } from '../../foundation/i18n/translate.ts';

/** Why a text is not imported, in lines for the user. */
export class UnreadableGames extends Error {
  readonly lines: readonly string[];

  constructor(...lines: string[]) {
    super(lines.join(' '));
    this.lines = lines;
  }
}

/** The games that make one new repertoire. */
export interface GameGroup {
  name: string;
  colour: Colour;
  games: PgnGame[];
}

/** The tag that marks the games of a file as one repertoire, if its value is "?". */
const MERGE_TAG = 'DeririRepertoireColour';
const MAX_ERROR_LENGTH = 90;
const TOKENS_PER_STEP = 500;

/** Reads the games of a text, with pauses, and returns those with moves. Throws if there are none, or one is broken. */
export function* readGames(pgn: string): Generator<void, PgnGame[]> {
  const reader = new PgnReader(pgn.trim(), { isForgiving: true });
  try {
    while (!reader.read(TOKENS_PER_STEP)) yield;
  } catch (error) {
    if (!(error instanceof PgnError)) throw error;
    const number = { NUMBER: reader.games.length + 1 };
    throw new UnreadableGames(
      translateSub("Nothing was imported, because game {NUMBER} can't be read.", number),
      pgnError(error.message),
    );
  }
  const games = reader.games.filter(({ moveList }) => !moveList.getFirstMove().atEnd);
  if (games.length > 0) return games;
  throw new UnreadableGames(
    pgnError(reader.games.length > 0 ? translate('The games have no moves') : translate('No games found')),
  );
}

const pgnError = (reason: string) =>
  translateSub('PGN error:{PGN_ERROR}', { PGN_ERROR: reason.slice(0, MAX_ERROR_LENGTH) });

/**
 * Divides games into new repertoires. Those with a repertoire's name form one for each name. All others, and a single
 * game, form one with the user's `name` and `colour`.
 */
export function groupGames(games: PgnGame[], name: string, colour: Colour): GameGroup[] {
  const isOne = games.length === 1 || games[0]?.tags.get(MERGE_TAG) === '?';
  const groups = new Map<string, GameGroup>();
  for (const game of games) {
    const { name: title, colour: side } = (!isOne && repertoireOf(game)) || { name, colour };
    const key = `${side}${title}`;
    const group = groups.get(key) ?? { name: title, colour: side, games: [] };
    group.games.push(game);
    groups.set(key, group);
  }
  return withOwnNames([...groups.values()]);
}

/** Adds the colour to a name that is taken: a player's games with White and with Black form two repertoires. */
function withOwnNames(groups: readonly GameGroup[]): GameGroup[] {
  const taken = new Set<string>();
  return groups.map((group) => {
    const isTaken = taken.has(group.name);
    taken.add(group.name);
    const side = group.colour === WHITE ? translate('White') : translate('Black');
    return isTaken ? { ...group, name: `${group.name} (${side})` } : group;
  });
}

/** The start position of most games; of several, the first. */
export function commonStart(games: readonly PgnGame[]): string {
  const counts = new Map<string, number>();
  for (const { startFen } of games) counts.set(startFen, (counts.get(startFen) ?? 0) + 1);
  const most = Math.max(...counts.values());
  return [...counts.keys()].find((fen) => counts.get(fen) === most) as string;
}

/** Exported repertoires have their name in place of one player. Undefined if both players are named, or none. */
function repertoireOf(game: PgnGame): { name: string; colour: Colour } | undefined {
  const isNamed = (player: string) => player !== '?' && player !== '*';
  const [white, black] = [game.getTag('White'), game.getTag('Black')];
  if (isNamed(white) === isNamed(black)) return undefined;
  return isNamed(white) ? { name: white, colour: WHITE } : { name: black, colour: BLACK };
}
