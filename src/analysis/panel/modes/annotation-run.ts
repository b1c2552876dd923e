import type { Move } from '../../../chess/move.ts';
import { isInTree } from '../../../chess/move-list-search.ts';
import { roundDecimal } from '../../../foundation/util/numbers.ts';
import type { EngineLine } from '../../engine/uci-line.ts';
import { bestFirst } from '../lines/best-first.ts';
import { insertEngineLine } from '../lines/line-insertion.ts';
import { isScoreText } from '../lines/line-renderer.ts';
import type { AnnotationSettings } from './annotation-settings.ts';
import type { Search } from './panel-engine.ts';
import type { PanelModes } from './panel-modes.ts';

/** Judges the moves of a game one after the other. Where a better move was missed, inserts the engine's line. */
export class AnnotationRun {
  private readonly _panel: PanelModes;
  private _settings: AnnotationSettings = { threshold: 0, scoresAll: false };
  /** The move that is being judged. Undefined if there is no run. */
  private _move: Move | undefined;
  private _search: Search | undefined;

  constructor(panel: PanelModes) {
    this._panel = panel;
  }

  get isOn(): boolean {
    return this._move !== undefined;
  }

  /**
   * Begins with the next move or, at the end of the game, with the first. Returns false if there is no move to judge.
   */
  start(settings: AnnotationSettings): boolean {
    const { board, figures } = this._panel;
    const display = board?.getMoveListDisplay();
    this._settings = settings;
    if (display?.atEnd()) display.jumpToBeginning();
    this._move = this._nextToJudge(display?.moveList.getCurrentMove());
    if (!this._move) return false;
    figures.start();
    this._ask(this._move);
    this._panel.changed();
    return true;
  }

  /** Ends the run if another game is on the board. Repeats its search if another mode has used the engine. */
  follow(): void {
    if (!this._move) return;
    if (!this._isInGame(this._move)) this.end();
    else if (!this._panel.engine.isAt(this._search)) this._ask(this._move);
  }

  end(): void {
    if (!this.isOn) return;
    this._move = undefined;
    this._panel.engine.stop();
    this._panel.ended();
  }

  /**
   * Searches the position before a move. If the lines in `others` are known, searches only the move that was played.
   */
  private _ask(move: Move, others?: EngineLine[]): void {
    const { engine, lines, options } = this._panel;
    const { depth, time } = this._settings;
    const multipv = others ? 1 : options.multiPv;
    this._search = {
      fen: move.toFen(),
      engine: options.currentEngine,
      searchParams: {
        multipv,
        threads: options.threads,
        ...(depth && { depth }),
        ...(time && { movetime: time }),
        ...(others && { searchmoves: [move.toLALG()] }),
      },
      onLine: (line) => lines.show(line, { after: move.prev, next: move }),
      onBest: (_best, found) => this._searched(move, [...(others ?? []), ...found.slice(0, multipv)], !others),
    };
    engine.ask(this._search);
    lines.begin(multipv);
  }

  private _searched(move: Move, found: EngineLine[], mayAskAgain: boolean): void {
    const lines = bestFirst(found);
    const played = lines.find(({ pv }) => pv?.[0] === move.toLALG());
    if (!this._isInGame(move)) this.end();
    else if (!played && mayAskAgain) this._ask(move, lines);
    else {
      if (played) this._judge(move, played, lines[0] as EngineLine);
      this._goOn(move);
    }
  }

  private _judge(move: Move, played: EngineLine, best: EngineLine): void {
    const { board, lines } = this._panel;
    const { isMate = false, score = 0, depth = 0 } = best;
    const { maxLength, scoresAll, threshold } = this._settings;
    move.eval = { isMate, score, depth };
    const isWorse = played !== best && isClearlyWorse(played, best, threshold);
    if (isWorse && board) {
      const { renderer } = lines;
      const known = move.variations?.find((head) => head.toLALG() === best.pv?.[0]);
      renderer.render(best, move);
      if (known) this._writeScore(known, best);
      else insertEngineLine(board, best, { at: move, count: maxLength, comment: renderer.scoreText(best) });
    }
    if (isWorse || scoresAll) this._writeScore(move, played);
  }

  /** Writes the score of a move. Removes that of an earlier run, which a saved game has after the previous move. */
  private _writeScore(move: Move, line: EngineLine): void {
    const { board, lines } = this._panel;
    const display = board?.getMoveListDisplay();
    const { prev } = move;
    if (!move.isVariationHead && prev?.postCommentArray?.some(isScoreText)) {
      prev.postCommentArray = prev.postCommentArray.filter((comment) => !isScoreText(comment));
      display?.refreshMoveNode(prev);
    }
    move.preCommentArray = move.preCommentArray?.filter((comment) => !isScoreText(comment));
    move.addPreComment(lines.renderer.scoreText(line));
    display?.refreshMoveNode(move);
  }

  private _goOn(move: Move): void {
    const next = this._settings.isOnlyFirst ? undefined : this._nextToJudge(move.next);
    if (!next) {
      this.end();
      return;
    }
    this._move = next;
    const { board } = this._panel;
    if (board?.offsetWidth) this._goAlong(move, next);
    else board?.doWithSoundsAndAnimsOff(() => this._goAlong(move, next)); // without sounds while another view is open
    this._ask(next);
  }

  /** Moves the board along, unless the user is looking at another position. */
  private _goAlong(from: Move, to: Move): void {
    const display = this._panel.board?.getMoveListDisplay();
    for (let node = from; node !== to; node = node.next as Move) {
      if (display?.moveList.getCurrentMove() === node) display.forwardMove();
    }
  }

  private _nextToJudge(from: Move | null | undefined): Move | undefined {
    const { colour } = this._settings;
    for (let move = from ?? undefined; move && !move.atEnd; move = move.next) {
      if (!move.emptyMove && (colour === undefined || move.toMove() === colour)) return move;
    }
    return undefined;
  }

  private _isInGame(move: Move): boolean {
    const list = this._panel.board?.getMoveList();
    return Boolean(list && isInTree(move, list.getListStart()));
  }
}

/** Whether the played move is clearly worse. Scores are the mover's. A missed or slower mate always counts. */
function isClearlyWorse(played: EngineLine, best: EngineLine, threshold: number): boolean {
  const difference = Math.abs((played.score ?? 0) - (best.score ?? 0));
  if (played.isMate || best.isMate) return played.isMate !== best.isMate || difference > 0;
  return difference > roundDecimal(100 * threshold, 6);
}
