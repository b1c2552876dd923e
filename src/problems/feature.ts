/*
 * Describes the two trainers to the shell: their addresses, markup, bar buttons and what happens
 * at a visit. `trainer` builds the part they share, and each adds its own. A route turns an
 * address into a `ProblemRequest` for `openView`; `opened` gets the request as `wish`, hands it to
 * `openProblem` and then decides whether the start dialog is due. For guests of the tactics
 * trainer, `awaited` can offer an early start, which `opened` picks up.
 */
import { english } from '../foundation/i18n/english.ts';
import { translate } from '../foundation/i18n/translate.ts';
import { html, type Markup } from '../foundation/markup.ts';
import { WebSocketClient } from '../foundation/net/socket.ts';
import type { RouteParams } from '../foundation/router/route-pattern.ts';
import type { AppFeature, Visit } from '../shell/app-feature.ts';
import { barButton, barClock, nextButton } from '../shell/frame/bar-parts.ts';
import type { StartData } from '../shell/start/load-data.ts';
import { boardAttributes, featureMarkup } from '../shell/views/feature-markup.ts';
import { type Shell, screen } from '../shell/views/screens.ts';
import { firstOf } from '../shell/views/waiting-list.ts';
import type { WaitingKind } from '../shell/views/waiting-messages.ts';
import { preload } from '../ui/chunks.ts';
import { snackbar } from '../ui/notices/snackbar.ts';
import type { ChessProblems } from './chess-problems.ts';
import { openProblem, type ProblemRequest } from './open-problem.ts';
import { ENDGAMES, PROBLEM_ADDRESSES, type ProblemKind, TACTICS } from './problem-kinds.ts';
import { offerEarlyStart, takeEarlyStart } from './screen/early-start.ts';
import { SentResults } from './stages/sent-results.ts';

/** The trainer for tactics. */
export const tactics: AppFeature = {
  ...trainer('tactics'),
  load: () => import('./chess-tactics.ts'),
  started(shell) {
    sendLeftResults(TACTICS, shell);
    if (shell.getView() !== 'tactics') preload('chess-board', 'chess-tactics'); // most people go there first
  },
  title: english('Chess Tactics'),
  bar: () => bar('tactic'),
  square: { label: english('Tactics'), pieces: 'N' },
  icon: 'extension',
  settings: () => import('./settings.ts'),
  awaited(shell, wish?: ProblemRequest) {
    const { isGuest, tactics } = shell.start;
    // Without a wish, `wish?.problemId` is undefined and not -1, so a problem counts as wanted and
    // nothing is offered. `wish.setId` needs no `?.`, as it is read only when `problemId` was -1
    // and the wish therefore exists.
    const wantsProblem = tactics.viewingOnly || tactics.solvingDirect || wish?.problemId !== -1 || wish.setId !== -1;
    const isOffered = isGuest && !wantsProblem && shell.isFirstVisit(startDialogOf('tactics'));
    if (isOffered) offerEarlyStart(TACTICS);
    return isOffered;
  },
  forbidsEngines: () => refusalFor('chess-tactics'),
};

/** The trainer for endgames. It needs an account. */
export const endgames: AppFeature = {
  ...trainer('endgames'),
  load: () => import('./chess-endgames.ts'),
  title: english('Chess Endgames'),
  guestPrompt: english('{REGISTER_BUTTON} for free to access endgame training.'),
  bar: () =>
    html`${bar('endgame')}${button('endgame', 'blitz', translate('Blitz'))}${button('endgame', 'play-best', translate('Best'))}`,
  square: { label: english('Endgames'), pieces: 'KP' },
  icon: 'grid_on',
  started: (shell) => sendLeftResults(ENDGAMES, shell),
  forbidsEngines: () => refusalFor('chess-endgames'),
};

/** Sends the results that are left from the last run, unless the app starts with the trainer, which does so itself. */
function sendLeftResults(kind: ProblemKind, shell: Shell): void {
  if (shell.getView() !== kind.plural) {
    new SentResults(kind, WebSocketClient.init([], { port: shell.start.port }), () => {});
  }
}

/**
 * `awaited` and `opened` have to ask about the first visit with the same key.
 */
const startDialogOf = (kind: 'tactics' | 'endgames') => `start dialog of ${kind}`;

/** What both trainers have in common. */
function trainer(kind: 'tactics' | 'endgames') {
  const { solving: address, viewing } = PROBLEM_ADDRESSES[kind];
  // The address of a waiting comment has to fit the route `/:problemid/comments` below.
  const toComments = (text: string) => (waiting: WaitingKind) =>
    [firstOf(waiting, text), `${viewing}/${waiting.id}/comments`] satisfies [string, string];
  return {
    tag: `chess-${kind}`,
    address,
    view: kind,
    pages: { info: english('Problem details') },
    // Endgames give false instead of a screen when `uid` isn't positive; tactics have a screen for
    // guests too.
    content: (start: StartData) => (kind === 'tactics' || start.uid > 0) && problemScreen(kind, start),
    routes(shell: Shell) {
      // An empty or non-numeric part becomes -1, which stands for no particular problem or set.
      // The viewing address with 12 thus asks for problem 12 and set -1, with `solving` false.
      const open = (problemId = '', setId = '', solving = true, opensComments = false) =>
        shell.openView(kind, 'board', { problemId: idOf(problemId), setId: idOf(setId), solving, opensComments });
      return {
        [address]: () => open(),
        [`${address}/:problemid`]: ({ problemid }: RouteParams) => open(problemid),
        [`${viewing}/:problemid`]: ({ problemid }: RouteParams) => open(problemid, '', false),
        [`${viewing}/:problemid/comments`]({ problemid }: RouteParams) {
          history.replaceState(null, '', `${viewing}/${problemid}`); // "Back" leads from the comments to the problem
          open(problemid, '', false, true);
        },
        [`${address}/set/:setid`]: ({ setid }: RouteParams) => open('', setid),
      };
    },
    waiting: {
      [`${kind}-comment`]: toComments(english('{USERNAME} answered your comment')),
      ...(kind === 'tactics' && { 'book-comment': toComments(english('{USERNAME} commented on a problem of yours')) }),
    },
    opened(problems: ChessProblems, { shell, wish }: Visit<ProblemRequest>) {
      // Comes before the returns below, so that an early choice is taken over at a visit without a
      // wish too.
      const wasOffered = takeEarlyStart(problems.startChoices);
      problems.showSolver(); // both trainers share the top bar's mark of the side to move
      if (!wish) return;
      const { problem_id: problemId, problem_set_id: setId } = problems.probData ?? {};
      // A -1 in the wish fits whatever is loaded. With problem 7 loaded, a wish for 7 and set -1
      // isn't another one; a wish for 8 is.
      const isOther = ![-1, problemId].includes(wish.problemId) || ![-1, setId].includes(wish.setId);
      if (isOther && problems.isProblemActive()) snackbar.showToast(translate('Finish this problem first.'));
      // No dialog follows when `openProblem` reports no success, when the choice was already
      // offered, or when a problem is being solved or waited for.
      if (!openProblem(problems, wish) || wasOffered || problems.isProblemActive() || problems.awaited()) return;
      // From the second visit on, a loaded problem is reason enough to show no dialog.
      if (!shell.isFirstVisit(startDialogOf(kind)) && problems.probData) return;
      const { viewingOnly, solvingDirect } = shell.start[kind];
      if (!viewingOnly && !solvingDirect) problems.showStartDialog();
    },
  } as const;
}

/** The number in an address; -1 if there is none, or something else. */
const idOf = (text: string) => (/^\d+$/.test(text) ? Number(text) : -1);

/**
 * `socketOf` takes `ssl` by its presence alone, so even the text `false` would turn it on.
 */
function problemScreen(id: 'tactics' | 'endgames', start: StartData): Markup | undefined {
  const attributes = {
    mobile: 'true',
    websocketPort: start.port,
    ssl: 'true',
    guest: start.isGuest && 'true',
    ...boardAttributes('ovm'),
    'no-move-list-resizable': 'true',
    'move-list-resize-handles': 'b',
    'analysis-panel-user': start.username,
    'analysis-panel-tactic-opponent': 'true',
    'data-id': id,
    'attribute-controller-id': id,
  };
  return featureMarkup(`chess-${id}`, attributes, start[id]);
}

/** The clock and the buttons of both trainers. */
function bar(kind: 'tactic' | 'endgame'): Markup {
  const solution = html`<span role="img" aria-label="${translate('Solution')}">?</span>`;
  return html`${barClock(`${kind}s`, 'ov-hidden')}${button(kind, 'solution', solution)}
    ${button(kind, 'next', translate('Next'), nextButton)}${button(kind, 'retry', translate('Retry'))}`;
}

/**
 * Needs the singular and adds the plural itself: `tactic` and `next` give `ov-tactic-action-button
 * ov-tactics-next-button`. `make` lets the Next button have a form of its own.
 */
function button(kind: 'tactic' | 'endgame', name: string, label: Markup | string, make = barButton): Markup {
  return make(`ov-${kind}-action-button ov-${kind}s-${name}-button`, label, html` touch-action="auto"`);
}

/**
 * A screen that isn't there yet refuses nothing. The state is read at each call, since a problem
 * may start or end in between.
 */
function refusalFor(tag: string): string | undefined {
  if (!screen<ChessProblems>(tag)?.isProblemActive()) return undefined;
  return translate("You can't launch the analysis board while a problem is being solved");
}
