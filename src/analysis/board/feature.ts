import type { PgnGame } from '../../chess/pgn/pgn-game.ts';
import { english } from '../../foundation/i18n/english.ts';
import { translate } from '../../foundation/i18n/translate.ts';
import { html } from '../../foundation/markup.ts';
import type { AppFeature, Visit } from '../../shell/app-feature.ts';
import { Page } from '../../shell/frame/page.ts';
import { native } from '../../shell/native/native-bridge.ts';
import { closeMenus, dialogsInSight } from '../../shell/views/dialogs-in-sight.ts';
import { boardAttributes, engineAttributes, featureMarkup } from '../../shell/views/feature-markup.ts';
import type { AnalysisRequest, PendingAnalysis, Shell } from '../../shell/views/screens.ts';
import { DialogElement } from '../../ui/notices/dialog-element.ts';
import type { AnalysisBoard } from './analysis-board.ts';
import type { GameAnalysisPGNViewer } from './game-analysis-viewer.ts';

/** A board with an engine, for any position or game. */
export const analysisBoard: AppFeature = {
  tag: 'analysis-board',
  load: () => import('./analysis-board.ts'),
  title: english('Analysis board'),
  address: '/analysis-board',
  view: 'analysis-board',
  wayBack: 'titled',
  isPlacedAtStart: true,
  content: (start) =>
    featureMarkup('analysis-board', {
      class: 'ov-hidden',
      'analysis-panel': 'true',
      'board-allowdrawing': 'true',
      ...engineAttributes(start),
      'move-list-resize-handles': 'b',
      ...boardAttributes('ab'),
    }),
  routes: (shell) => ({
    '/analysis-board': () => shell.visitAnalysisBoard(),
    '/analysis-board/play-computer': () => shell.visitAnalysisBoard(),
  }),
  opened(board: AnalysisBoard, { shell, wish }: Visit<AnalysisRequest>) {
    const { parent, showCopyButtons, playComp, game } = wish ?? {};
    board.initParent(parent, showCopyButtons, playComp);
    latest = wish;
    if (game) void showGame(board, game, () => latest === wish && shell.getView() === 'analysis-board');
  },
  square: { label: english('Analysis board'), pieces: 'B' },
  launch: (shell) => void shell.launchAnalysis(),
  icon: 'find_in_page',
  settings: () => import('./settings.ts'),
  started: (shell) => native.on('opened', (address) => openFile(shell, address)),
};

/** The last request to open the board. */
let latest: AnalysisRequest | undefined;

async function showGame(board: AnalysisBoard, read: () => Promise<PgnGame>, isWanted: () => boolean): Promise<void> {
  try {
    const game = await read();
    if (isWanted()) board.initFromGame(game, game.moveList);
  } catch (error) {
    if (isWanted()) DialogElement.showError(html`${(error as Error).message}`, translate('Error loading PGN'));
  }
}

/**
 * On Android, the address of a file often ends with a mere number. The system has then chosen this app by the file's
 * type.
 */
const NAMELESS = /^content:\/\/.*\/[^/.]+$/;

/** Whether the address that another app has sent is that of a PGN file. */
function isPgnFile(address: string | undefined): address is string {
  return address !== undefined && (/\.pgn$/i.test(address) || NAMELESS.test(address));
}

/** Opens a PGN file that another app has passed to this one. */
function openFile(shell: Shell, address: string | undefined): void {
  if (!isPgnFile(address)) return;
  Page.closeDrawer();
  const game = async () => (await import('../../shell/native/opened-file.ts')).readFirstGame(address);
  if (!shell.launchAnalysis(null, false, { game })) return;
  // These stay open if the analysis board was in sight before.
  closeMenus();
  for (const dialog of dialogsInSight()) dialog.close();
}

/** The view of a finished game, with its mistakes. */
export const gameAnalysis: AppFeature = {
  tag: 'game-analysis-pgn-viewer',
  load: () => import('./game-analysis-viewer.ts'),
  title: english('Game analysis'),
  address: '/game-analysis',
  view: 'game-analysis',
  wayBack: 'titled',
  isPlacedAtStart: true,
  content: (start) =>
    featureMarkup('game-analysis-pgn-viewer', {
      class: 'ov-game-analysis-pgn-viewer',
      'board-size': 'auto',
      'board-actions-menu-direction': 'down',
      'buttons-above-moves': 'true',
      'eval-graph': 'true',
      'analysis-panel': 'true',
      ...engineAttributes(start),
      ...boardAttributes('pv'),
    }),
  opened(viewer: GameAnalysisPGNViewer, { shell, isFirst, wish }: Visit<PendingAnalysis>) {
    if (isFirst) {
      viewer.board.eventHub.on('launchMobileAnalysisBoard', (e) => {
        shell.gameAnalysisAnalysisLaunch({ gameAnalysis: viewer, e });
      });
    }
    // The same game stays as it was left, with the user's own comments and moves, unless moves of the game are missing.
    if (!wish || wish.pgn === viewer.loadedText) return;
    const { pgn, analysis, thinkTimes, difficulty, nags, flip } = wish;
    viewer.setupFromPGN(pgn, false, analysis, thinkTimes as (number | null)[], difficulty, nags);
    // The board may still be turned for the last game.
    if (Boolean(flip) !== viewer.board.isFlipped()) viewer.board.flipBoard();
  },
};
