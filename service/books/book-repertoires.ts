import type { Node } from 'prosemirror-model';
import { BLACK, type Colour, WHITE } from '../../src/chess/piece.ts';
import { RepertoireContainer } from '../../src/openings/model/container.ts';
import { ENABLE_ALTERNATIVES, KEEP_COMMENTS } from '../../src/openings/model/game-import.ts';
import { Repertoire } from '../../src/openings/model/repertoire.ts';
import { enterPosition } from '../openings/import-records.ts';
import { addRepertoire, leaveMoves, type StoredRepertoire, type UserRepertoires } from '../openings/repertoires.ts';
import { blocksOf } from './book-blocks.ts';

const SIDES: readonly Colour[] = [WHITE, BLACK];

/** A book that may teach openings. */
interface OpeningBook {
  id: number;
  title: string;
  document: Node;
}

/** Makes a user's repertoires of a book, or brings them up to date. What he has learnt of their moves stays. */
export function importRepertoires(own: UserRepertoires, book: OpeningBook): object {
  const lines = blocksOf(book.document).filter(({ kind }) => kind === 'repertoire_moves');
  const found = SIDES.map((colour) => {
    const games = lines.flatMap(({ game, attributes }) =>
      game && (attributes['data-opening-colour'] === 'black') === (colour === BLACK) ? game : [],
    );
    if (games.length === 0) return false;
    const stored = repertoireOf(own, book, colour);
    const repertoire = new Repertoire({ container: new RepertoireContainer(), name: stored.name, ourColour: colour });
    const { positions } = repertoire.fillRepFromGames(games, KEEP_COMMENTS, ENABLE_ALTERNATIVES);
    const entered = positions.flatMap(({ position, moves }) =>
      enterPosition(own, stored, { position, moves: moves.map((move) => move.toJSON()) }),
    );
    const kept = new Set(entered.map(({ moveId }) => moveId));
    const all = Object.values(own.positions).flatMap((moves) => moves.map(({ id }) => id));
    leaveMoves(own, stored.id, new Set(all.filter((id) => !kept.has(id))));
    return true;
  });
  return found.includes(true) ? { ok: true } : { errorResult: 'noGamesFound' };
}

function repertoireOf(own: UserRepertoires, { id, title }: OpeningBook, colour: Colour): StoredRepertoire {
  const known = own.repertoires.find((each) => each.bookId === id && each.colour === colour);
  if (known) return known;
  const isTaken = own.repertoires.some(({ name }) => name === title);
  const repertoire = addRepertoire(own, { name: isTaken ? `${title} (${id})` : title, colour });
  repertoire.bookId = id;
  return repertoire;
}
