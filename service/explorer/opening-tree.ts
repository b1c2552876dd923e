import { BoardState, INITIAL_FEN } from '../../src/chess/board-state.ts';
import type { OpeningNode } from '../../src/openings/names/opening-names.ts';
import { play } from '../input/positions.ts';

/** A named line, as long algebraic moves from the start position. */
export interface Opening {
  /** With a colon between its parts. */
  name: string;
  eco: string;
  moves: string[];
}

/** A position on the way through the openings. Some of these positions belong to no opening. */
interface Place {
  state: BoardState;
  opening?: Opening | undefined;
  /** The next positions, by the moves that lead there. */
  next: Map<string, Place>;
}

/**
 * Makes the tree of the openings, which finds them in any order of moves: 1.c4 e6 2.d4 d5 is a Queen's Gambit. `orders`
 * are other usual ways to openings, which may lead through positions of no opening.
 */
export function growTree(openings: readonly Opening[], orders: readonly (readonly string[])[]): OpeningNode {
  const places = new Map<string, Place>();
  const [start] = follow(places, []) as [Place];
  const lines = openings.map(({ moves }) => follow(places, moves));
  for (const line of orders) follow(places, line);
  openings.forEach((opening, i) => {
    (lines[i]?.at(-1) as Place).opening = opening;
  });
  for (const line of lines) {
    let last: Opening | undefined;
    for (const place of line) last = place.opening ??= last;
  }
  const known = [...openings.map(({ moves }) => moves), ...orders];
  join(places, new Set(known.flat()));
  const usualOrders = new Set(known.flatMap((moves) => moves.map((_, i) => moves.slice(0, i + 1).join(' '))));
  return grow(start, [], usualOrders);
}

/** The positions of a line, including the initial one. */
function follow(places: Map<string, Place>, moves: readonly string[]): Place[] {
  const state = new BoardState(INITIAL_FEN);
  const enter = () => {
    const key = state.toPositionKey();
    const place = places.get(key) ?? { state: new BoardState(state), next: new Map() };
    places.set(key, place);
    return place;
  };
  return [
    enter(),
    ...moves.map((move) => {
      play(state, move);
      return enter();
    }),
  ];
}

/** Links all positions that one move connects. Only tries moves that some line has. */
function join(places: ReadonlyMap<string, Place>, known: ReadonlySet<string>): void {
  for (const { state, next } of places.values()) {
    for (const move of state.getCandidateMoves()) {
      const lalg = move.toLALG();
      const place = known.has(lalg) && places.get(state.getStateAfterMove(move).toPositionKey());
      if (place) next.set(lalg, place);
    }
  }
}

const familyOf = (opening: Opening | undefined) => opening?.name.split(':', 1)[0];

/**
 * Writes the tree from a position on. In unusual orders of moves, the smaller variations of an opening get no names.
 * Otherwise the tree would be twice as large.
 */
function grow(place: Place, path: readonly string[], usualOrders: ReadonlySet<string>, last?: Opening): OpeningNode {
  const { opening = last } = place;
  const isSmall = Number(opening?.name.split(':').length) > 2 && familyOf(opening) === familyOf(last);
  const isNamed = opening !== last && (!isSmall || usualOrders.has(path.join(' ')));
  const node: OpeningNode = {};
  for (const [move, next] of place.next) {
    const child = grow(next, [...path, move], usualOrders, isNamed ? opening : last);
    if (Object.keys(child).length > 0) node[move] = child;
  }
  if (isNamed && opening) {
    Object.assign(node, { opening: { name: opening.name, eco: opening.eco }, length: path.length });
  }
  return node;
}
