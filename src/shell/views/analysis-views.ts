import './analysis-views.css';
import type { PgnGame } from '../../chess/pgn/pgn-game.ts';
import { translate } from '../../foundation/i18n/translate.ts';
import { html } from '../../foundation/markup.ts';
import { DialogElement } from '../../ui/notices/dialog.ts';
import { dialogsInSight } from './dialogs-in-sight.ts';
import { type LaunchEvent, type PendingAnalysis, type Screens, screen } from './screens.ts';
import { ViewSwitch } from './view-switch.ts';

/** The two views for analysing, and the ways into them from the boards of the other screens. */
export abstract class AnalysisViews extends ViewSwitch {
  /** The analysis board, once it has taken the latest launch. */
  private _launched: Promise<Screens['analysis-board']> | undefined;

  /** Opens the analysis board on a board's moves, or on the start position. False when it isn't allowed now. */
  showAnalysisBoard(parent: HTMLElement | null = null, showCopyButtons = false, playComputer = false): boolean {
    const refusal = reasonAgainstAnalysis();
    if (refusal) {
      refuse(refusal, this.getView());
      return false;
    }
    this.setView('analysis-board');
    this._launched = new Promise((resolve) => {
      this._withScreen('analysis-board', (board) => {
        board.initParent(parent, showCopyButtons, playComputer);
        resolve(board);
      });
    });
    return true;
  }

  /** Does the same for an address, and leaves it again when that isn't allowed. */
  visitAnalysisBoard(): void {
    const refusal = reasonAgainstAnalysis();
    if (!refusal) {
      this.showAnalysisBoard();
      return;
    }
    // Only after the way back: a dialog closes with the view that it lies over.
    window.addEventListener('popstate', () => refuse(refusal, this.getView()), { once: true });
    history.back();
  }

  /** Does the same for a button. The address only records the view: coming back to it opens the start position. */
  launchAnalysis(board: HTMLElement | null = null, showCopyButtons = false, { playComp }: LaunchEvent = {}): boolean {
    const wasOpen = this.getView() === 'analysis-board';
    if (!this.showAnalysisBoard(board, showCopyButtons, playComp)) return false;
    const address = playComp ? '/analysis-board/play-computer' : '/analysis-board';
    if (wasOpen) this._router.replace(address, true);
    else this._router.push(address, true);
    return true;
  }

  /** Opens the analysis board and, where that is allowed, reads a game into it. `read` fails with what to tell the user. */
  async analyseGame(read: () => Promise<PgnGame>): Promise<void> {
    if (!this.launchAnalysis()) return;
    for (const dialog of dialogsInSight()) dialog.close(); // the analysis board may have been open
    const launched = this._launched;
    const isWanted = () => launched === this._launched && this.getView() === 'analysis-board';
    try {
      const [board, game] = await Promise.all([launched, read()]);
      if (isWanted()) board?.initFromGame(game, game.moveList);
    } catch (error) {
      if (isWanted()) DialogElement.showError(html`${(error as Error).message}`, translate('Error loading PGN'));
    }
  }

  /** Shows a finished game with its mistakes, or without one the view as it was left. */
  showGameAnalalysis(pending?: PendingAnalysis): void {
    this.setView('game-analysis');
    this._withScreen('game-analysis-pgn-viewer', (viewer) => {
      if (this._isFirstVisit('game-analysis')) {
        viewer.board.eventHub.on('launchMobileAnalysisBoard', (e) => {
          this.gameAnalysisAnalysisLaunch({ gameAnalysis: viewer, e });
        });
      }
      if (!pending) return;
      const { pgn, analysis, thinkTimes, difficulty, nags, flip } = pending;
      viewer.setupFromPGN(pgn, false, analysis, thinkTimes, difficulty, nags);
      // It may still be turned as the game before was.
      if (Boolean(flip) !== viewer.board.isFlipped()) viewer.board.flipBoard();
    });
  }

  /** Does the same for a button, and records the view in the address. */
  launchGameAnalysis(pending: PendingAnalysis): void {
    this._router.push('/game-analysis', true);
    this.showGameAnalalysis(pending);
  }

  problemsAnalysisLaunch({ problems, e }: { problems: { board: HTMLElement }; e: LaunchEvent }): void {
    this.launchAnalysis(problems.board, true, e);
  }

  gtmAnalysisLaunch({ gtm, e }: { gtm: { getBoard(): HTMLElement }; e: LaunchEvent }): void {
    this.launchAnalysis(gtm.getBoard(), true, e);
  }

  openingTrainerAnalysisLaunch({ board, e }: { board: HTMLElement; e: LaunchEvent }): void {
    this.launchAnalysis(board, true, e);
  }

  gameAnalysisAnalysisLaunch({ gameAnalysis, e }: { gameAnalysis: { board: HTMLElement }; e: LaunchEvent }): void {
    this.launchAnalysis(gameAnalysis.board, false, e);
  }
}

/** What has to end first, which the user may have left long ago, and the way to it. */
interface Refusal {
  reason: string;
  view: string;
  address: string;
  label: string;
}

function refuse({ reason, view, address, label }: Refusal, present: string | undefined): void {
  const link = html`<a class="ov-mobile-route-link ov-refusal-link" href="${address}">${label}</a>`;
  DialogElement.showError(html`${reason}${view !== present && link}`, translate('Analysis board not allowed'));
}

function reasonAgainstAnalysis(): Refusal | undefined {
  const solving = translate("You can't launch the analysis board while a problem is being solved");
  if (screen('chess-tactics')?.isProblemActive()) {
    return {
      reason: solving,
      view: 'tactics',
      address: '/chess-tactics',
      label: translate('Go to the tactics problem'),
    };
  }
  if (screen('chess-endgames')?.isProblemActive()) {
    return { reason: solving, view: 'endgames', address: '/chess-endgames', label: translate('Go to the endgame') };
  }
  if (screen('playing-ui')?.getPlaying()?.isPlayingLive()) {
    const reason = translate(
      "You can't launch the analysis board while playing live games. Engine usage in correspondence games is also not allowed.",
    );
    return { reason, view: 'playing', address: '/play-chess-online', label: translate('Go to the game') };
  }
  return undefined;
}
