/*
 * Fills the problem panels with sample data. Each group is placed as markup, fetched back from its
 * section as elements, and then driven through the panels' own methods. The socket's `send` is
 * replaced before that, so requests for the lists of three sample problems are answered here,
 * while other messages go through to the service.
 */
import '../../src/problems/panels/panel-elements.ts';
import '../../src/problems/panels/problem-result.ts';
import { html, type Markup } from '../../src/foundation/markup.ts';
import { socketOf } from '../../src/foundation/net/element-socket.ts';
import type { ProblemHistory } from '../../src/problems/panels/problem-history.ts';
import type { ProblemInfoPanel } from '../../src/problems/panels/problem-info.ts';
import type { ProblemMistakes } from '../../src/problems/panels/problem-mistakes.ts';
import type { ProblemResult } from '../../src/problems/panels/problem-result.ts';
import type { ProblemSession } from '../../src/problems/panels/problem-session.ts';
import type { SetChanger } from '../../src/problems/panels/set-changer.ts';
import type { StarVoting } from '../../src/problems/panels/star-voting.ts';
import { ENDGAME, HISTORY, MISTAKES, RESULTS, SOURCE, TACTIC } from '../../src/problems/panels/test-samples.ts';
import { snackbar } from '../../src/ui/notices/snackbar.ts';
import { addSection } from './section.ts';

/**
 * Goes with the last result line, the one that reports an endgame.
 */
const ENDGAME_RESULT = { total_moves: 14, suboptimal_total: 3, suboptimal_moves_total: 2, userResult: 0.7 };

/**
 * `show` creates one element for each function here and pairs them by index, so a new case is just
 * one more entry. The calls of `setResult` cover a gain, a solved problem that still costs 0.35
 * points, a failure, and an endgame with its extra figures.
 */
const RESULT_LINES: ((line: ProblemResult) => void)[] = [
  (line) => line.showTryAgain('32.Nf7+'),
  (line) => line.showTryAgain('32.Nf7+', html`There is a faster mate, and it begins with a sacrifice.`),
  (line) => line.showAltOptionalPlayBest('18...Rxd4'),
  (line) => line.showEndgameAlt('Ke5', 6),
  (line) => line.setResult(true, '', 1507.4, 7.4, 1483.1),
  (line) => line.setResult(true, '', 1507, -0.35, 1483.1),
  (line) => line.setResult(false, '32...exd1=Q+', 1491.8, -12.34, 1497.5),
  (line) => line.setResult(true, '', 1507.4, 7.4, 1320, ENDGAME_RESULT),
];

/** The replies to requests for the lists of the problems 1 to 3. */
const LISTS: Record<number, object> = {
  1: { mistakes: MISTAKES, history: HISTORY },
  2: { mistakes: [], history: [] },
  3: { errorResult: 'systemDown' },
};

/** Shows every kind of result, and the panels of the page of details: full, empty and failed. */
export function show(page: Element): void {
  // This has to run before `showLists`, whose panels ask for their lists. Requests sent earlier
  // would go to the service.
  answerLists(page);
  const lines = RESULT_LINES.map(() => html`<problem-result mobile="true"></problem-result>`);
  for (const [i, line] of add<ProblemResult>(page, 'Results', lines).entries()) RESULT_LINES[i]?.(line);
  showDetails(page);
  showSessions(page);
  showLists(page);
  const stars = [html`<star-voting></star-voting>`, html`<star-voting ro="true"></star-voting>`];
  for (const voting of add<StarVoting>(page, 'Votes of a user and of a guest', stars)) {
    voting.setTargetId(1);
    voting.setStars(3.4);
  }
  const [changer] = add<SetChanger>(page, 'Sets', [html`<set-changer></set-changer>`]);
  changer?.on('problemSetChanged', ({ problemSetName }) => snackbar.showToast(problemSetName));
}

/** Adds a section as wide as the screen. Returns the panels in it. */
function add<Panel extends Element>(page: Element, title: string, panels: Markup[]): Panel[] {
  // The last child of the section is the wrapper, as the heading comes first.
  const place = addSection(page, title, html`<div class="gallery-panels">${panels}</div>`).lastElementChild as Element;
  // For a panel inside a collapsible this returns the panel and not its frame; an element without
  // such a body, like `problem-result`, is returned itself. The type parameter is the caller's
  // word and isn't checked, so it has to fit the markup passed in.
  return [...place.children].map((child) => child.querySelector('.ov-collapsible-body-inner > *') ?? child) as Panel[];
}

/**
 * The tag becomes the name of the element in the body, which is the element that `add` digs out
 * again.
 */
const section = (icon: string, tag: string) =>
  html`<ov-collapsible icon="${icon}" start-open><${tag}></${tag}></ov-collapsible>`;

function showDetails(page: Element): void {
  const info = section('info', 'problem-info');
  // The same markup used twice gives two separate panels. The endgame gets no source, which shows
  // the panel without one.
  const [tactic, endgame] = add<ProblemInfoPanel>(page, 'Details', [info, info]);
  tactic?.setProblem(TACTIC);
  tactic?.setSource(SOURCE);
  endgame?.setProblem(ENDGAME);
}

function showSessions(page: Element): void {
  const session = section('assessment', 'problem-session');
  // The second panel is left untouched and so shows a session before its first problem.
  const [running] = add<ProblemSession>(page, 'Sessions', [session, session]);
  running?.setProblems({ isProblemActive: () => false, getProblem: (id) => snackbar.showToast(`#${id}`) });
  running?.resetClock();
  for (const result of RESULTS) running?.addResult(result);
  // Drawn last, when the results are in.
  running?.drawMiniGraph();
}

function showLists(page: Element): void {
  const lists = [section('event_busy', 'problem-mistakes'), section('event_note', 'problem-history')];
  // Problem `i + 1` picks the reply in `LISTS`: 1 is full, 2 is empty, 3 is an error. The counts
  // are set before the lists are asked for. In the third round they promise entries that never
  // arrive.
  for (const [i, title] of ['Lists', 'Empty lists', 'Lists that did not come'].entries()) {
    const [mistakes, history] = add(page, title, lists) as [ProblemMistakes, ProblemHistory];
    for (const panel of [mistakes, history]) panel.setMoveNumOffset(62);
    mistakes.setNumberMistakes(i === 1 ? 0 : MISTAKES.length);
    history.setNumberHistory(i === 1 ? 0 : HISTORY.length);
    mistakes.getMistakes(i + 1);
    history.getHistory(i + 1);
  }
}

/** Replies to requests for lists, because a new service knows no attempts. Other messages go to the service. */
function answerLists(page: Element): void {
  const socket = socketOf(page);
  // Keeps the original method, bound to its socket, before it is replaced. Calling `socket.send`
  // inside the replacement would call the replacement itself without end.
  const send = socket.send.bind(socket);
  socket.send = (message) => {
    const { eventName, data } = message as { eventName: string; data: { problemId: number } };
    const list = LISTS[data.problemId];
    // The reply repeats the data of the request and adds both lists, whichever was asked for:
    // problem 2 gets its `problemId` with empty `mistakes` and `history`, under the event name of
    // the request plus "-result". The delay lets it arrive after the caller has finished, as a
    // reply over the network would.
    if (list) setTimeout(() => socket.deliver(`${eventName}-result`, { ...data, ...list }), 300);
    else send(message);
  };
}
