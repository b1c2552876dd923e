import { BLACK, WHITE } from '../../chess/piece.ts';
import { translate } from '../../foundation/i18n/translate.ts';
import { onEnd } from '../../foundation/lifetime.ts';
import { Logger } from '../../foundation/logger.ts';
import type { ReplyData, RequestError } from '../../foundation/net/requests.ts';
import { snackbar } from '../../ui/notices/snackbar.ts';
import { askAboutPlayedGame, tellGameCompleted } from './game-dialogs.ts';
import type { GuessContext } from './guess-context.ts';
import type { GuessMode } from './guess-view.ts';
import { GuessedGame } from './guessed-game.ts';
import { Guessing } from './guessing.ts';
import { type GameRequest, requestGame } from './messages.ts';
import type { GtmGameToPlay, GtmHistoryMove } from './records.ts';
import { Solution } from './solution.ts';
import { showSourceGame } from './source-game.ts';

/**
 * Tells the surrounding screen whether the game that it requested was loaded. After a failure, `reply` is that of the
 * service. Not called if another game was requested meanwhile.
 */
export type LoadCallback = (loaded: boolean, reply?: ReplyData) => void;

/** The board's actions that would help with guessing. */
export const PLAYING_HIDES_ANNO = [
  ...['annotate', 'toggleAutoplay', 'toggleFolding', 'toggleShowVariations'],
  ...['analyse', 'playAgainstComputer'],
];
export const PLAYING_HIDES = ['showPgn', 'viewInDb', ...PLAYING_HIDES_ANNO];

const log = new Logger('guess-the-move');

/** Loads games, one at a time, to be guessed or to be reviewed. */
export class GameLoader {
  /** The last loaded game, as the service sent it. */
  record: GtmGameToPlay | undefined;
  game: GuessedGame | undefined;
  /** Undefined while a finished game is reviewed. */
  guessing: Guessing | undefined;
  private readonly _context: GuessContext;
  private _life = new AbortController();

  constructor(context: GuessContext) {
    this._context = context;
  }

  /** Removes the last game, and requests another. */
  load(request: GameRequest, callback?: LoadCallback | null): void {
    this._leaveGame();
    this._context.view.clear();
    void this._request(request, callback);
  }

  /** Whether the user may play a move on the board: a guess, or any move in a finished game. */
  allowsMove(): boolean {
    return this.guessing ? this.guessing.takesMove() : this.game !== undefined;
  }

  /** Shows "Next" if the user wants that button, but not in a finished game. */
  showNext(): void {
    const { conf, view } = this._context;
    const isOver = this.game !== undefined && this.guessing === undefined;
    view.bar.show('next', conf.useNextMoveButton && !isOver);
  }

  /** Ends everything that was started for the current game. */
  destroy(): void {
    this._life.abort();
  }

  /** Lets the user choose a game, if none is loaded. */
  offerGames(): void {
    if (this.game) return;
    this._context.view.clear();
    this._context.view.bar.show('select', true);
  }

  private _leaveGame(): void {
    this._life.abort();
    this._life = new AbortController();
    this.game = this.guessing = undefined;
    const { bar, board } = this._context.view;
    board.beginTask();
    bar.clock?.stop();
    bar.show('skip', false);
    bar.enableNext(false);
  }

  private async _request(request: GameRequest, callback?: LoadCallback | null): Promise<void> {
    const life = this._life.signal;
    try {
      const record = await this._context.requests.run(requestGame(this._context.socket, request));
      if (life.aborted) return;
      this._loadGame(record);
    } catch (error) {
      if (life.aborted) return; // another game was asked for meanwhile
      log.error(error, 'Error getting game:');
      this._leaveGame();
      this.offerGames();
      if (callback) callback(false, (error as RequestError).msg);
      else snackbar.showLongToast(translate('The game could not be loaded.'));
      return;
    }
    callback?.(true);
  }

  private _loadGame(record: GtmGameToPlay): void {
    const solution = Solution.read(record.pgn);
    this.record = record;
    this._context.view.bar.clock?.reset();
    const { game_ended, finishedMoves } = record;
    if (!game_ended && !finishedMoves) {
      this._processGameData(record, solution, record.is_rated ? 'rated' : 'unrated');
      return;
    }
    const historyMoves = finishedMoves ?? record.historyMoves;
    const dialog = askAboutPlayedGame({
      playUnrated: () => this._processGameData(record, solution, 'unrated'),
      review: () => this._processGameData({ ...record, historyMoves }, solution, 'review'),
      leave: () => this.offerGames(),
    });
    onEnd(this._life.signal, () => dialog.close());
  }

  private _processGameData(record: GtmGameToPlay, solution: Solution, mode: GuessMode): void {
    const { view, conf, statistics } = this._context;
    const game = new GuessedGame(record, solution, view, conf.useWhiteBasedEval, this._life.signal);
    this.game = game;
    conf.ourColour = game.colour;
    statistics.reset();
    view.panels.open(record.playgm_id, mode === 'rated');
    view.showPlayers(record);
    view.board.setColourToBottom(game.colour);
    game.restart();
    if (mode === 'review') this._lookBack(game);
    else this._play(game, mode);
    view.showStatistics(statistics.markup());
  }

  private _play(game: GuessedGame, mode: GuessMode): void {
    const { view } = this._context;
    const { record } = game;
    const isReplay = record.game_ended;
    this.guessing = new Guessing(game, this._context, {
      finish: (history) => this._finish(game, history),
      reload: () => this._reload(game),
    });
    this.showNext();
    view.controls.hideActions(PLAYING_HIDES);
    view.moveList.suppress = { deleteLineToEnd: true };
    view.showEngine(false);
    view.showSource(false);
    view.showMode(mode);
    view.bar.show('select', mode !== 'rated');
    const hasHistory = record.historyMoves.length > 0 && !isReplay;
    view.bar.show('skip', record.is_rated && !hasHistory);
    if (hasHistory) {
      this._showHistory(game, record.historyMoves, false);
      view.toEnd();
      view.showResult(record.historyMoves.at(-1), game.evalView);
    } else view.askForMove(game.colour === WHITE ? record.white_name : record.black_name);
    this.guessing.playOpening(hasHistory ? 0 : game.skippedOpening);
    view.startClock();
  }

  /** Shows the user's last attempt at a finished game. */
  private _lookBack(game: GuessedGame): void {
    const { view } = this._context;
    view.toggleMoves(true);
    this._showHistory(game, game.record.historyMoves, true);
    this._setupReview(game);
  }

  private _showHistory(game: GuessedGame, history: readonly GtmHistoryMove[], forReview: boolean): void {
    const { statistics } = this._context;
    game.showHistory(history, forReview);
    statistics.reset(); // the user may have guessed some of the moves on another device
    for (const guess of history) {
      statistics.count({ ...guess, matchesMaster: guess.move_lalg === guess.gm_move_lalg });
    }
  }

  private _finish(game: GuessedGame, history: readonly GtmHistoryMove[]): void {
    const { view, statistics } = this._context;
    view.board.doWithSoundsAndAnimsOff(() => {
      this._showHistory(game, history, true);
      view.moveList.jumpToEnd();
    });
    this._setupReview(game);
    view.showStatistics(statistics.markup());
    tellGameCompleted(statistics.summary());
  }

  private _setupReview(game: GuessedGame): void {
    const { view, socket } = this._context;
    this.guessing = undefined;
    this.showNext();
    view.moveList.suppress = {};
    view.bar.show('select', true);
    view.showEngine(true);
    view.showMode('review');
    view.controls.showActions(PLAYING_HIDES);
    view.panels.setWriteOnly(false);
    view.panels.refresh();
    view.showSource(true);
    const place = { holder: view.find('.ov-source-game-data'), game: game.solution.game };
    showSourceGame(place, socket, game.record.game_id, game.colour === BLACK);
  }

  /** Loads the game again after a refused guess: only the service knows which guesses have counted. */
  private _reload({ record }: GuessedGame): void {
    this.load({ gtmGameId: record.playgm_id, isUuid: false });
    snackbar.showLongToast(translate('Your move may not have counted. The game is loaded again.'));
  }
}
