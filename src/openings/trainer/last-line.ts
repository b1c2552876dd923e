import type { Move } from '../../chess/move.ts';
import { listen } from '../../foundation/lifetime.ts';
import { LocalStore } from '../../foundation/storage/local-store.ts';
import type { RepertoireMoveNode } from '../model/move-node.ts';
import type { LinePlacer } from './line-placer.ts';
import type { TrainerContext } from './trainer-context.ts';

const KEY = 'lastLine';

/** Keeps the line that the user looks at for the next start. A phone may end the app while it is out of sight. */
export class LastLine {
  /** The line's moves from the start of the repertoire, such as "e2e4". */
  moves: readonly string[];
  private readonly _context: TrainerContext;
  private readonly _placer: LinePlacer;
  private readonly _store = new LocalStore('ovot');

  constructor(context: TrainerContext, placer: LinePlacer) {
    this._context = context;
    this._placer = placer;
    this.moves = this._store.getObject<string[]>(KEY) ?? [];
    listen(context.board.eventHub, 'toMoveUpdated', () => this._note(), context.life);
    // Not written at each move, because that takes a slow phone some ms.
    const keep = () => document.hidden && this._store.setObject(KEY, this.moves);
    document.addEventListener('visibilitychange', keep, { signal: context.life });
  }

  /** Shows a line as far as the current repertoire has it. */
  show(line: readonly string[]): void {
    const repertoire = this._context.controller.getCurrentRepertoire();
    if (!repertoire) return;
    const moves: Move[] = [];
    let key = repertoire.startPositionFen;
    for (const lalg of line) {
      const node: RepertoireMoveNode | undefined = repertoire.getPositionNode(key)?.moves.get(lalg);
      if (!node?.hasRepertoire(repertoire)) break;
      moves.push(node.move);
      key = node.toKey;
    }
    if (moves.length > 0) this._placer.show(moves, repertoire.startPositionFen);
  }

  private _note(): void {
    const { board, moveList, inTraining } = this._context;
    if (inTraining) return; // keeps the line from before the training
    const last = board.getCurrentMove()?.prev;
    const path = last ? moveList.moveList.getPathToMove(last) : [];
    this.moves = path.map((move) => move.toLALG());
  }
}
