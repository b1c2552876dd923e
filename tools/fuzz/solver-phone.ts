import type { Page } from 'playwright';
import { readEndgame, scoredMoves } from '../../service/endgames/scores.ts';
import { play } from '../../service/input/positions.ts';
import { readOwnProblems } from '../../service/problems/own-games.ts';
import { readTactics } from '../../service/problems/tactics.ts';
import { BoardState } from '../../src/chess/board-state.ts';
import type { ClockElement } from '../../src/chess/clock-element.ts';
import type { Dice } from '../../src/chess/test-games.ts';
import type { ChessProblems } from '../../src/problems/chess-problems.ts';
import type { ProblemSession } from '../../src/problems/panels/problem-session.ts';
import type { MobileUI } from '../../src/shell/mobile-ui.ts';
import type { AchievementStreak } from '../../src/stats/achievements/achievement-streak.ts';
import { goTo } from '../../test/e2e/journey.ts';
import { skipTime } from './fast-time.ts';
import { Phone } from './phone.ts';

/** The sets that a user of the app can choose by a link. */
export const SETS = [
  ...[0, 1, 2, 3, 40692, 1000001].map((id) => `/chess-tactics/set/${id}`),
  ...[789, 790, 128803].map((id) => `/chess-endgames/set/${id}`),
];
/** What users of the app open by links: sets, certain problems, and the screens as they left them. */
const LINKS = [...SETS, '/chess-problems/3', '/chess-tactics/4', '/chess-tactics', '/chess-endgames'];

/** A result that the app has for the service. */
export interface Result {
  /** The id that the service gave to the problem. 0 if the user chose the problem, which then doesn't count. */
  n: number;
  problemId: number | undefined;
  correct: boolean;
  at: number;
  /** The ids of the set that the problem is from, and of the set that the screen names, if its panels have loaded. */
  sets: [problem?: number, screen?: number];
  /** Whether the user's last move was the only good one, or a mate. Undefined if that isn't known. */
  isBest: boolean | undefined;
  /** The time on the clock. */
  seconds: number;
}

/** A difficulty for a set, stars for a problem, or a setting. */
export interface Choice {
  of: 'difficulties' | 'stars' | 'settings';
  id: number | string;
  value: string | number | boolean;
}

/** Settings that don't affect solving. */
export const SETTINGS = ['engine_eval_from_white_view', 'playing_hide_ratings_game_tab', 'achievement_notifications'];

/** What a device has shown at the end of a problem. */
export interface ShownResult {
  correct: boolean;
  rating: number;
  change: number;
}

/** A row of the solving history. */
export interface HistoryEntry extends ShownResult {
  problemId: number;
  at: number;
  /** Such as "1:05". */
  seconds: string;
}

declare global {
  interface Window {
    /** Whether the user's last move was the best one, or a mate. Undefined if that isn't known. */
    isLastMoveBest: boolean | undefined;
    /** The position in which the user is waiting for the opponent's move, and for how many steps. */
    wait: { fen: string; steps: number } | undefined;
  }
}

/** What the page of a `SolverPhone` can call. */
interface Helpers {
  note(result: Result): void;
  /** Called with the `n` of each problem that appears on the screen. */
  see(n: number): void;
  /** Called with the result of each problem that ends, once the service has rated it. */
  show(n: number, result: ShownResult): void;
  findMove(fen: string): Promise<string | undefined>;
}

/** The men and the side to move. The app counts the moves from the problem's start. */
const placeOf = (fen: string) => fen.split(' ', 2).join(' ');

/** The next move in each position of all solutions of tactics. */
const solutions = new Map<string, string>();
for (const { position, prevmove, moves } of [...readTactics(), ...readOwnProblems()]) {
  const state = new BoardState(position);
  for (const move of `${prevmove} ${moves}`.split(' ')) {
    solutions.set(placeOf(state.toFen()), move);
    play(state, move);
  }
}

async function findMove(fen: string): Promise<string | undefined> {
  const solution = solutions.get(placeOf(fen));
  if (solution) return solution; // some tactics are endings whose tables would take minutes
  const endgame = await readEndgame(fen);
  return endgame && scoredMoves(endgame)[0]?.move;
}

/** A device on which somebody solves problems. */
export class SolverPhone extends Phone {
  /** Gives a page what its simulated user needs. Call it before the app opens. */
  static async prepare(page: Page, { note, see, show }: Pick<Helpers, 'note' | 'see' | 'show'>): Promise<void> {
    await page.exposeFunction('note', note);
    await page.exposeFunction('see', see);
    await page.exposeFunction('show', show);
    await page.exposeFunction('findMove', findMove);
    await page.addInitScript(skipTime, globalThis.skippedMs ?? 0); // its clock shows the same as that of the service
    await page.addInitScript(() => {
      /** Whether another move than the best one is good, too, so that the app may accept it. */
      const hasRivals = (pgn = '') =>
        [...pgn.matchAll(/\) \( \{ EVAL:(?:mate_)?(-?\d+)/g)].some(([, score]) => Number(score) >= 0);
      const reportAction = (action: string, { correct }: Result) => {
        const screen = document.querySelector(action === 'tactic-finished' ? 'chess-tactics' : 'chess-endgames');
        const { n, problem_id: problemId, problem_set_id } = screen?.probData ?? {};
        const sets: Result['sets'] = [
          problem_set_id,
          screen?.querySelector<ProblemSession>('problem-session')?.getProblemSetId?.(),
        ];
        const clock = document.querySelector<ClockElement>(`ov-clock[data-id="${screen?.dataset.id}"]`);
        const result = {
          ...{ n: Number(n), problemId, correct, at: Date.now(), sets },
          isBest: hasRivals(screen?.probData?.pgn_analysis) ? undefined : window.isLastMoveBest,
          seconds: Number(clock?.getTimeUsed()) / 1000,
        };
        if (action.endsWith('-finished')) (window as unknown as Helpers).note(result);
      };
      Object.defineProperty(window, '_ova', { get: () => ({ reportAction, reportError() {} }), set: () => {} });
      for (const tag of ['chess-tactics', 'chess-endgames']) {
        void customElements.whenDefined(tag).then(({ prototype }: { prototype: ChessProblems }) => {
          const show = prototype.processGetResult;
          prototype.processGetResult = function (reply, ...more) {
            (window as unknown as Helpers).see(Number(reply.problemInfo?.n));
            show.call(this, reply, ...more);
          };
          const end = prototype.processMarkResult;
          prototype.processMarkResult = function (reply) {
            end.call(this, reply);
            const result = this.querySelector('problem-result .ov-problem-result-output');
            const [rating, change] = [...(result?.querySelectorAll('[aria-label^=Rating]') ?? [])].map((part) =>
              Number(part.textContent.replace(/[ ,]/g, '')),
            );
            if (!result || rating === undefined || change === undefined || reply.notLive || reply.abandon) return;
            const correct = result.textContent.startsWith('check');
            (window as unknown as Helpers).show(Number(this.probData?.n), { correct, rating, change });
          };
        });
      }
    });
  }

  /** Uses the app for some steps. Returns what the user did. */
  async solve(dice: Dice, steps: number): Promise<string[]> {
    const chances = Array.from({ length: steps }, () => dice(1_000_000));
    const done = await this.page.evaluate(useTrainer, { chances, links: LINKS });
    return done.map((deed) => `${this.name}: ${deed}`);
  }

  /** Chooses a difficulty for the current set, or gives stars to the problem that was solved last. */
  choose(dice: Dice): Promise<Choice | undefined> {
    return this.page.evaluate(
      ([kind, number]) => {
        const screen = document.querySelector<ChessProblems>(`chess-${kind}:defined`);
        const session = document.querySelector<ProblemSession>(`problem-session[data-id=${kind}]:defined`);
        const id = session?.getProblemSetId();
        const stars = screen?.querySelector('star-voting:not(.ov-hidden)');
        const problemId = screen?.probData?.problem_id;
        if (number % 2 && stars && problemId && !screen.isProblemActive()) {
          const value = 1 + (number % 5);
          stars.classList.remove('ov-voted');
          stars.querySelector(`[data-starnum="${value}"]`)?.dispatchEvent(new Event('tap', { bubbles: true }));
          return stars.matches('.ov-voted') ? { of: 'stars' as const, id: problemId, value } : undefined;
        }
        const value = ['easy', 'medium', 'hard'][number % 3] as string;
        // Some sets have no difficulty to choose, such as those of books.
        const isOffered = document.querySelector(`.ov-${kind}-problem-difficulty-selector:not(.ov-hidden)`) !== null;
        if (id === undefined || !isOffered || !screen || screen.getProblemSetDifficulty() === value) return undefined;
        screen.changeDifficulty(value);
        return { of: 'difficulties' as const, id, value };
      },
      [dice(3) ? 'tactics' : 'endgames', dice(30)] as const,
    );
  }

  override async reload(): Promise<string> {
    const event = await super.reload();
    await this.page.waitForSelector('body[class*=ov-mobile-view]');
    return event;
  }

  async skipTime(ms: number): Promise<void> {
    await this.page.addInitScript(skipTime, ms);
    await this.page.evaluate(skipTime, ms);
  }

  /** Whether the code for the streak has loaded. If the service starts again meanwhile, only a fresh page gets it. */
  hasStreak(): Promise<boolean> {
    return this.page.evaluate(() => {
      const timeout = new Promise((passed) => setTimeout(passed, 60_000));
      const loaded = customElements.whenDefined('achievement-streak').then(() => true);
      return Promise.race([loaded, timeout.then(() => false)]);
    });
  }

  /**
   * Waits until the service has answered several times. After a lost connection, the app has then also repeated what it
   * doesn't store, such as an abandon.
   */
  async exchange(): Promise<void> {
    await this.page.evaluate(async () => {
      const streak = document.querySelector('achievement-streak') as AchievementStreak;
      for (let count = 0; count < 4; count++) {
        for (streak.lastData = undefined; !streak.lastData; ) {
          streak.getStreakData();
          await new Promise((passed) => setTimeout(passed, 500));
        }
      }
    });
  }

  /** Whether the service hasn't answered all results yet. */
  hasUnsent(): Promise<boolean> {
    return this.page.evaluate(() => Object.keys(localStorage).some((key) => /^unsent-mark.*:\d/.test(key)));
  }

  /** The user's achievements and activity, as a page with statistics gets them. */
  readFigures(): Promise<unknown[]> {
    return this.page.evaluate(() => {
      const body = new URLSearchParams({ username: 'demo', includeUnachieved: 'true' });
      const read = async (path: string) => (await fetch(path, { method: 'POST', body })).json();
      return Promise.all(['/api/achievements', '/api/activity-data'].map(read));
    });
  }

  /** The solving history, which must be open. */
  readHistory(): Promise<HistoryEntry[]> {
    return this.page.evaluate(() =>
      [...document.querySelectorAll('problems-history .ov-dt-row:has(a)')].map((row) => {
        const cell = (name: string) => row.querySelector(`[data-column=${name}]`);
        const text = (name: string) => cell(name)?.textContent.replaceAll(',', '') ?? '';
        const [, rating, change] = /(.*) \((.*)\)/.exec(text('user_rating')) ?? [];
        return {
          problemId: Number(text('prob_id')),
          at: Number(cell('timestamp')?.querySelector('ov-time')?.getAttribute('mstime')),
          correct: !row.matches('.ov-wrong'),
          seconds: text('seconds'),
          rating: Number(rating),
          change: Number(change),
        };
      }),
    );
  }

  /** Changes most of the settings, one after the other. */
  async changeSettings(dice: Dice): Promise<Choice[]> {
    await goTo(this.page, '/settings');
    await this.page.waitForSelector(`preferences-panel input[name=${SETTINGS[0]}]`, { state: 'attached' });
    const changed = SETTINGS.filter(() => dice(4));
    return this.page.evaluate(
      (names) =>
        names.map((id) => {
          const input = document.querySelector(`preferences-panel input[name=${id}]`) as HTMLInputElement;
          input.click();
          return { of: 'settings' as const, id, value: input.checked };
        }),
      changed,
    );
  }

  /** The settings by their names. The screen with the settings must be open. */
  readSettings(): Promise<Record<string, boolean>> {
    return this.page.evaluate(
      (names) =>
        Object.fromEntries(
          names.map((name) => {
            const input = document.querySelector<HTMLInputElement>(`preferences-panel input[name=${name}]`);
            return [name, Boolean(input?.checked)];
          }),
        ),
      SETTINGS,
    );
  }

  /** The streak, and the graph of the session if it is in sight. */
  readProgress() {
    return this.page.evaluate(() => {
      const streak = document.querySelector<AchievementStreak>('achievement-streak');
      streak?.getStreakData(); // as when the drawer opens
      const sessions = [...document.querySelectorAll<ProblemSession>('problem-session')];
      const session = sessions.find((each) => each.checkVisibility());
      const points = [...(session?.querySelectorAll('.ov-rating-point') ?? [])];
      return {
        streak: Number(streak?.textContent),
        session: session && {
          setId: session.getProblemSetId(),
          ratings: points.map(({ ariaLabel }) => Number(ariaLabel)),
          done: Number(session.querySelector('.ov-session-summary-correct-done')?.textContent.split('/')[1] ?? 0),
        },
      };
    });
  }
}

/**
 * A user in the page, who mostly does what the app waits for: answers a dialog, plays a move, or asks for the next
 * problem. Now and then, they follow a link, whatever is on its way. Each number is a chance for one step. Returns what
 * the user did.
 */
async function useTrainer({ chances, links }: { chances: number[]; links: string[] }): Promise<string[]> {
  const FORWARD = [
    'ov-dialog ov-button, set-changer .ov-tree-label, .ov-promotion-piece-holder',
    '.ov-tactics-next-button, .ov-endgames-next-button, .ov-mobile-tactics-launch, .ov-mobile-endgames-launch',
  ];
  const OTHERS = [
    '.ov-problem-give-up-button',
    '.ov-endgames-play-best-button, .ov-endgames-blitz-button',
    '.ov-tactics-solution-button, .ov-endgames-solution-button',
    '.ov-tactics-retry-button, .ov-endgames-retry-button',
    '.ov-toggle-session-button, .ov-mobile-nav-back, [data-button-name] ov-button',
    '.ov-problem-change-set-button, .ov-problem-end-session-button',
  ];
  /** How many steps a user waits for the opponent's move in these sets. In others, an engine or the service makes it. */
  const MAX_WAIT = 60;
  const LOCAL_SETS = [0, 1, 2, 40692];
  const { findMove } = window as unknown as Helpers;

  /** Taps one of the elements in sight. Unlike a real touch, it needn't wait for a frame, which is slow on a busy machine. */
  const tap = (selector: string, chance = 0) => {
    const all = [...document.querySelectorAll<HTMLElement>(selector)].filter((each) => each.checkVisibility());
    const chosen = all[chance % all.length];
    if (!chosen) return undefined;
    chosen.scrollIntoView({ block: 'nearest' });
    const { x, y, width, height } = chosen.getBoundingClientRect();
    const place = { clientX: x + width / 2, clientY: y + height / 2 };
    const touch = { ...place, bubbles: true, cancelable: true, detail: 1, pointerId: 1, pointerType: 'touch' };
    const target = document.elementFromPoint(place.clientX, place.clientY);
    for (const type of ['pointerdown', 'pointerup', 'click']) target?.dispatchEvent(new PointerEvent(type, touch));
    return chosen.textContent.trim() || chosen.ariaLabel || chosen.className;
  };

  const play = async (screen: ChessProblems, chance: number) => {
    const state = screen.board.getBoardState();
    const fen = state.toFen();
    const isOpponentsTurn = fen.includes(' b ') !== screen.board.isFlipped();
    if (isOpponentsTurn) {
      window.wait = { fen, steps: window.wait?.fen === fen ? window.wait.steps + 1 : 1 };
      const isLocal = LOCAL_SETS.includes(screen.probData?.problem_set_id ?? -1);
      if (isLocal && window.wait.steps > MAX_WAIT) throw new Error(`No move comes in ${fen}`);
      return undefined;
    }
    const moves = state.getCandidateMoves().map((move) => move.toLALG());
    const isBest = chance % 12 > 0;
    const best = await findMove(fen);
    if (screen.board.getBoardState().toFen() !== fen) return undefined; // another problem has arrived meanwhile
    const move = (isBest && best) || (moves[Math.floor(chance / 12) % moves.length] as string);
    const isMate = state
      .getCandidateMoves()
      .some((legal) => legal.toLALG() === move && state.getStateAfterMove(legal).isCheckmate());
    window.isLastMoveBest = best === undefined ? undefined : best === move || isMate;
    for (const square of [move.slice(0, 2), move.slice(2, 4)]) tap(`${screen.localName} [data-square-id=${square}]`);
    if (move[4]) tap(`${screen.localName} [data-promote-char=${move[4].toLowerCase()}]`);
    return move;
  };

  /** Checks that the computer's lines don't call the solution a losing move. Some solutions only save a draw. */
  const checkSolution = (screen: ChessProblems) => {
    const verdicts = [...screen.querySelectorAll('.ov-mainline-tactic-move .ov-move-comment')];
    const odd = verdicts.find(({ textContent }) => /^(mate -|-[1-9])/.test(textContent));
    if (odd) throw new Error(`The solution's value is ${odd.textContent}`);
  };

  /** Looks at the position before the last move. */
  const stepBack = (screen: ChessProblems) => {
    const count = () => screen.board.getBoardState().plyNumber;
    const before = count();
    const name = tap(`${screen.localName} .ov-board-action-back`);
    if (before - count() > 1) throw new Error(`A step back takes back ${before - count()} moves`);
    return name;
  };

  const study = (screen: ChessProblems, chance: number) =>
    chance % 2 ? stepBack(screen) : tap(`${screen.localName} .ov-board-action-toggleProblemAnalysis`);

  const follow = (chance: number) => {
    const path = links[chance % links.length] as string;
    document.querySelector<MobileUI>('mobile-ui')?.pushRoute(path);
    return path;
  };

  const done: string[] = [];
  for (const chance of chances) {
    window.isLastMoveBest = undefined;
    await new Promise((passed) => setTimeout(passed, 500));
    const screens = [...document.querySelectorAll<ChessProblems>('chess-tactics:defined, chess-endgames:defined')];
    const shown = document.querySelector('ov-dialog') ? undefined : screens.find((each) => each.checkVisibility());
    const solving = shown?.isProblemActive() ? shown : undefined;
    const choice = Math.floor(chance / 20);
    if (shown && !solving) checkSolution(shown);
    const deed =
      chance % 20 === 0
        ? tap(OTHERS[choice % OTHERS.length] as string, choice)
        : chance % 20 === 1
          ? follow(choice)
          : solving
            ? await play(solving, choice)
            : ((shown && chance % 20 < 5 ? study(shown, choice) : undefined) ??
              tap(FORWARD[0] as string, choice) ??
              tap(FORWARD[1] as string, choice));
    if (deed) done.push(deed);
  }
  return done;
}
