/*
 * Plays whole games of guessing in a real page, from the request for a game to its review. A
 * `Guesser` acts for both sides: it taps on the board and the buttons as the user, and answers
 * through a scripted socket as the service. A test typically opens the screen, loads a variant of
 * `RATED`, plays a move and answers its score, then compares the requests sent and the text on the
 * page. The order matters, because a move counts as a guess only while a game is loaded and no
 * earlier guess is waiting for its answer.
 */
import '../../styles/app.css';
import './guess-the-move.ts';
import { expect, onTestFinished, test, vi } from 'vitest';
import { BoardFinger } from '../../board/test-board.ts';
import { fill, html } from '../../foundation/markup.ts';
import { ScriptedSocket } from '../../foundation/net/test-socket.ts';
import { isBusySolving } from '../../problems/notices/solving-state.ts';
import { preferences } from '../../shell/preferences/preferences.ts';
import { featureMarkup } from '../../shell/views/feature-markup.ts';
import { DialogElement } from '../../ui/notices/dialog.ts';
import { snackbar } from '../../ui/notices/snackbar.ts';
import { guessTheMove } from './feature.ts';
import { GuessTheMove } from './guess-the-move.ts';
import type { GtmGameToPlay } from './records.ts';
import { guess, SPANISH_GAME, verdict } from './test-samples.ts';

const LOAD = 'get-gtm-game-to-play';
const SCORE = 'gtm-score-move';
const MOVES = '.ov-move-list-container';

/**
 * The basis of the other records: a rated game without guesses so far, in which the user has
 * White. Tests override single fields, so a change here affects nearly all of them.
 */
const RATED: GtmGameToPlay = {
  ...{ playgm_id: 12, game_id: 501, game_ended: false, is_rated: true, pgn: SPANISH_GAME, play_as_colour: 'w' },
  ...{ playgm_attempt_id: 77, skippedOpening: 0, historyMoves: [], white_name: 'Anna', black_name: 'Bert' },
};
const UNRATED = { ...RATED, is_rated: false };
/**
 * With `game_ended` set, the loader doesn't start the game but first asks whether to play it
 * unrated or to review it.
 */
const PLAYED = { ...RATED, game_ended: true, historyMoves: [guess()] };

const main = document.body.appendChild(document.createElement('main'));

/** The screen below the app's top bar, for a test that plays both the user and the service. */
class Guesser {
  /**
   * Field initialisers run before the constructor's body, so the scripted socket exists before the
   * screen is put into the page.
   */
  readonly server = new ScriptedSocket();
  readonly screen: GuessTheMove;
  private readonly _finger: BoardFinger;

  /**
   * The way to get a `Guesser`: a constructor can't wait until the screen is available.
   */
  static async open(conf: object = {}): Promise<Guesser> {
    const guesser = new Guesser(conf);
    await guesser.screen.available();
    return guesser;
  }

  private constructor(conf: object) {
    const attributes = { 'data-id': 'gtm', 'attribute-controller-id': 'gtm', 'dont-display-selector-at-start': 'true' };
    fill(
      main,
      html`${guessTheMove.bar?.()}${featureMarkup('guess-the-move', { ...attributes, 'board-disable-sound': 'true' }, conf)}`,
    );
    this.screen = main.querySelector('guess-the-move') as GuessTheMove;
    this._finger = new BoardFinger(this.screen.getBoard());
    // The screen is destroyed after a failed test too, so that its listeners don't react to the
    // next test's events.
    onTestFinished(() => this.screen.destroy());
  }

  /** Asks for a game and gets this one. */
  async load(record: GtmGameToPlay = RATED): Promise<void> {
    this.screen.getGame(record.playgm_id);
    await this.answer(LOAD, record);
  }

  /**
   * Waits for a timer and not just for a promise, so that the chain of promises behind the answer
   * has run when this returns.
   */
  async answer(eventName: string, data: object): Promise<void> {
    this.server.answer(eventName, data);
    await new Promise((done) => setTimeout(done));
  }

  /** Tries a move such as "e2e4", and says whether it has gone to the service as a guess. */
  play(move: string): boolean {
    // Judged by the number of scores sent, so the result is false both for a move that the board
    // refuses and for a free move in a review.
    const before = this.server.sent(SCORE).length;
    // Settled before the taps, so that they meet a board at rest, and again after them, so that
    // the move is complete when the requests are counted.
    this._finger.board.settle();
    this._finger.tap(move.slice(0, 2));
    this._finger.tap(move.slice(2));
    this._finger.board.settle();
    return this.server.sent(SCORE).length > before;
  }

  /** Waits until the opponent has replied. */
  async replied(text: string): Promise<void> {
    // Polls because the reply isn't there at once when the score arrives. The board is settled
    // afterwards, so that the next move can follow directly.
    await expect.poll(() => this.text(MOVES)).toContain(text);
    this._finger.board.settle();
  }

  /**
   * Finds a button of the top bar or an action of the board by the same short name, and sends both
   * kinds of event, so that a test needn't know which one the control listens to.
   */
  tap(name: string): void {
    const button = main.querySelector(`.ov-mobile-gtm-${name}, .ov-board-action-${name}`) as Element;
    for (const type of ['tap', 'click']) button.dispatchEvent(new CustomEvent(type, { bubbles: true }));
  }

  choose(label: string): void {
    const buttons = [...document.querySelectorAll('ov-dialog ov-button')];
    // Takes the last match, because a dialog from before may still be in the document with a
    // button of the same label.
    const button = buttons.findLast((one) => one.textContent.trim() === label) as Element;
    button.dispatchEvent(new CustomEvent('tap', { bubbles: true }));
  }

  /**
   * False also for a button that isn't in the page: `undefined` isn't equal to `false`.
   */
  offers(name: string): boolean {
    return main.querySelector(`.ov-mobile-gtm-${name}`)?.matches('.ov-hidden') === false;
  }

  /**
   * Removes all white space, so expected texts must be written without it, as in
   * "GoodMove-Score:10.00". An element that isn't found gives an empty text.
   */
  text(selector: string): string {
    return main.querySelector(selector)?.textContent.replace(/\s+/g, '') ?? '';
  }
}

test('a guess is scored beside the moves of master and engine, and the game goes on', async () => {
  const guesser = await Guesser.open();
  await guesser.load();
  // One loss of focus before the guess: it is sent as `lf: 1`. The next guess has 0 again, as the
  // count starts anew once a guess is scored.
  window.dispatchEvent(new Event('blur'));
  expect(guesser.play('e2e4')).toBe(true);
  expect(guesser.server.sent(SCORE)).toEqual([
    {
      ...{ playgm_id: 12, s: expect.any(Number), f: 'rnbqkbnr/pppppppp/8/8/8/8/PPPPPPPP/RNBQKBNR w KQkq - 0 1', mn: 1 },
      ...{ gml: 'e2e4', gmp: 'e4', uml: 'e2e4', ump: 'e4', enc: true, bml: 'e2e4', bmp: 'e4' },
      ...{ pe: verdict(31), ge: verdict(31), be: verdict(31), lf: 1, lm: false, mc: 'w', aid: 77, so: 0 },
    },
  ]);
  // The first guess has no answer yet, so no second one may go out.
  expect(guesser.play('e7e5')).toBe(false);
  // The answer brings a new attempt id, 78 in place of the loaded 77, and the next guess has to
  // carry it.
  await guesser.answer(SCORE, guess({ playgm_attempt_id: 78 } as object));
  expect(guesser.text('.ov-gtm-result-outcome')).toContain('GoodMove-Score:10.00');
  await guesser.replied('e5');
  expect(guesser.play('g1f3')).toBe(true);
  expect(guesser.server.sent(SCORE)[1]).toMatchObject({ aid: 78, lf: 0, mn: 2, bml: 'b1c3' });
});

test("the master's move takes the place of a wrong guess", async () => {
  const guesser = await Guesser.open();
  await guesser.load();
  guesser.play('g2g4');
  expect(guesser.server.sent(SCORE)).toMatchObject([{ gmp: 'e4', ump: 'g4', pe: verdict(-95), ge: verdict(31) }]);
  const moves = { move_pgn: '1.g4', played_eval: verdict(-95) };
  await guesser.answer(SCORE, guess({ ...moves, score: 0.2, unrated: true }));
  await guesser.replied('e5');
  // The master's move comes first in the list with its +0.31 (from 31), the guess follows with
  // -0.95 (from -95), and the game continues with 1...e5 from the master's move.
  expect(guesser.text(MOVES)).toMatch(/^\(\+0.31\)1.e4.*\(-0.95\)1.g4.*1...e5$/);
  expect(guesser.text('.ov-gtm-result')).toContain('1.g4-0.95Master:1.e4+0.31');
  expect(guesser.text('.ov-gtm-statistics')).toContain('MasterMatches:0/1');
});

test('each result shows from its first line, also if the last one was scrolled', async () => {
  const guesser = await Guesser.open();
  await guesser.load();
  const result = main.querySelector('.ov-gtm-result') as HTMLElement;
  // A height of 20 pixels makes the verdict overflow; in a box that holds all of it there would be
  // nothing to scroll.
  result.style.cssText = 'min-height: 0; height: 20px';
  for (const [move, reply] of [
    ['e2e4', 'e5'],
    ['g1f3', 'Nc6'],
  ] as const) {
    guesser.play(move);
    await guesser.answer(SCORE, guess());
    await guesser.replied(reply);
    expect(result.scrollTop).toBe(0);
    result.scrollTop = 10;
    // Proves that the box can really be scrolled. Otherwise the check for 0 in the next round
    // would pass without the view having done anything.
    expect(result.scrollTop).toBe(10);
  }
});

test('the reply goes on with the game, wherever the user has stepped to meanwhile', async () => {
  const guesser = await Guesser.open({ useNextMoveButton: true });
  await guesser.load();
  guesser.play('d2d4');
  // The user leaves the position of the guess while its score is pending.
  guesser.screen.getBoard().moveList?.backMove();
  await guesser.answer(SCORE, guess());
  // Back in the earlier position, the same move would be possible on the board, but this turn has
  // already been guessed.
  expect(guesser.play('d2d4')).toBe(false);
  guesser.tap('next-move');
  await guesser.replied('e5');
  // Possible only if "Next" has brought the board back to the game: from the start position the
  // reply 1...e5 couldn't have followed.
  expect(guesser.play('g1f3')).toBe(true);
});

test('turning "Next" off plays the reply that has waited for it', async () => {
  const guesser = await Guesser.open({ useNextMoveButton: true });
  await guesser.load();
  guesser.play('e2e4');
  // The score is there, but with this setting the opponent's reply waits for a tap on "Next".
  await guesser.answer(SCORE, guess());
  const change = { preferenceName: 'use_next_move_button', preferenceValue: false, requiresReload: false };
  preferences.fire('preferenceChanged', change);
  await guesser.replied('e5');
  expect(guesser.offers('next-move')).toBe(false);
});

// The verdict of -95 is from the view of Black, who moved. It is shown as -0.95 in that view, and
// with the opposite sign, +0.95, in White's.
test.each([
  [true, 'g5+0.95'],
  [false, 'g5-0.95'],
])('with White’s view changed to %s, a bad move of Black counts as %s', async (preferenceValue, text) => {
  // Opened with the opposite setting, so that the expected sign can come only from the change of
  // the preference.
  const guesser = await Guesser.open({ useWhiteBasedEval: !preferenceValue });
  // Must come before the game is loaded here, since the loader hands the setting to the game when
  // it creates it.
  preferences.fire('preferenceChanged', { preferenceName: 'engine_eval_from_white_view', preferenceValue });
  const pgn = 'e2e4 e7e5 ( { EVAL:-20 DEPTH:12 } e7e5 ) ( { EVAL:-95 DEPTH:12 } g7g5 ) g1f3 *';
  await guesser.load({ ...RATED, pgn, play_as_colour: 'b' });
  await guesser.replied('e4');
  guesser.play('g7g5');
  await guesser.answer(SCORE, guess({ move_pgn: '1...g5', played_eval: verdict(-95), score: 0.2, unrated: true }));
  expect(guesser.text('.ov-gtm-result')).toContain(text);
});

test('a score that comes late does nothing to the next game', async () => {
  const guesser = await Guesser.open();
  await guesser.load(UNRATED);
  guesser.play('e2e4');
  guesser.screen.getGame(13);
  await guesser.answer(LOAD, { ...UNRATED, playgm_id: 13, playgm_attempt_id: 90 });
  expect(guesser.play('e2e4')).toBe(false); // its answer could not be told from the other
  // This answers the guess in game 12. It may neither show a result nor add moves in game 13, but
  // it ends the wait, so that guesses are taken again.
  await guesser.answer(SCORE, guess({ playgm_attempt_id: 78 } as object));
  expect([guesser.text('.ov-gtm-result-rating'), guesser.text(MOVES)]).toEqual(['', '']);
  expect(guesser.play('d2d4')).toBe(true);
  // The attempt is the 90 of the new game; the 78 from the late answer must not replace it.
  expect(guesser.server.sent(SCORE)[1]).toMatchObject({ playgm_id: 13, aid: 90 });
});

test('a guess that was lost with its connection is sent again: its player has already seen the solution', async () => {
  const guesser = await Guesser.open();
  await guesser.load();
  guesser.play('d2d4');
  guesser.server.disconnect();
  guesser.server.connect();
  await expect.poll(() => guesser.server.sent(SCORE)).toHaveLength(2);
  await guesser.answer(SCORE, guess({ move_lalg: 'd2d4' }));
  expect(guesser.text('.ov-gtm-result')).toContain('Master:1.e4');
  // A lost connection only repeats the guess. The game isn't loaded again, as it would be after a
  // refusal.
  expect(guesser.server.sent(LOAD)).toHaveLength(1);
});

test('after a refused guess, the service says what has counted', async () => {
  const told = vi.spyOn(snackbar, 'showToast');
  const guesser = await Guesser.open();
  await guesser.load();
  guesser.play('e2e4');
  // Answered directly on the server, because the next step to wait for is the request that the
  // refusal sets off.
  guesser.server.answer(SCORE, { errorResult: 'notNextMove' });
  await expect.poll(() => guesser.server.sent(LOAD)).toHaveLength(2);
  expect(guesser.server.sent(LOAD)[1]).toEqual({ gtmGameId: 12, isUuid: false });
  // The old game is already gone and the new one hasn't come, so there is nothing to guess in.
  expect(guesser.play('e7e5')).toBe(false);
  // In this case the service did count the guess: it comes back in the history, and the statistics
  // show one move without another score being sent.
  await guesser.answer(LOAD, { ...RATED, historyMoves: [guess()] });
  expect(guesser.text('.ov-gtm-statistics')).toContain('MovesPlayed:1');
  expect(guesser.text('.ov-gtm-result')).toContain('PlayedMasterMove:1.e4');
  expect(told).toHaveBeenCalledOnce();
  expect(guesser.play('g1f3')).toBe(true);
  // The refused guess and 2.Nf3. The first isn't sent again after the reload, unlike one whose
  // connection was lost.
  expect(guesser.server.sent(SCORE)).toHaveLength(2);
});

test('a game without a history is guessed from its first move', async () => {
  const guesser = await Guesser.open();
  guesser.screen.getGame(RATED.playgm_id);
  // The loader reads the length of `historyMoves`, so null must have become a list before the
  // record gets there.
  await guesser.answer(LOAD, { ...RATED, historyMoves: null });
  expect(guesser.play('e2e4')).toBe(true);
});

test('a game whose request was lost is asked for again', async () => {
  const guesser = await Guesser.open();
  const loaded = vi.fn();
  guesser.screen.getGame('a-b-c', true, loaded);
  guesser.server.disconnect();
  guesser.server.connect();
  await expect.poll(() => guesser.server.sent(LOAD)).toHaveLength(2);
  await guesser.answer(LOAD, RATED);
  // Two requests went out, but the callback is called just once, for the one that was answered.
  expect([loaded.mock.calls, guesser.screen.getLastUuid()]).toEqual([[[true]], 'a-b-c']);
  expect(guesser.play('e2e4')).toBe(true);
});

test('who asks for another game before the first has come gets the other one', async () => {
  const guesser = await Guesser.open();
  const told: string[] = [];
  for (const id of ['first', 'second']) guesser.screen.getGame(id, true, (loaded) => told.push(`${id}: ${loaded}`));
  // Neither reply has a `promiseQueueId`; they come in the order of the requests, so the one with
  // Anna belongs to "first".
  const inOrder = { ...RATED, promiseQueueId: undefined };
  await guesser.answer(LOAD, inOrder);
  await guesser.answer(LOAD, { ...inOrder, white_name: 'Carl' });
  // The callback of "first" isn't called at all, not even with false: asking for the second game
  // ended the first one's lifetime. Carl has White and so is at the bottom.
  expect([told, guesser.text('.ov-gtm-player-bottom')]).toEqual([['second: true'], 'Carl']);
});

test('no notice covers the verdicts on guesses, whatever the user does at the board', async () => {
  const { screen } = await Guesser.open();
  expect(isBusySolving()).toBe(true);
  screen.getBoard().style.display = 'none'; // as on the page of details
  expect(isBusySolving()).toBe(false);
});

test('without a game no move is taken, and there is a way to choose one', async () => {
  const guesser = await Guesser.open();
  // Before any request there is no button for choosing either; it appears only once loading has
  // failed.
  expect([guesser.play('e2e4'), guesser.offers('select-game-button')]).toEqual([false, false]);
  const loaded = vi.fn();
  guesser.screen.getGame(12, false, loaded);
  await guesser.answer(LOAD, { errorResult: 'noSuchGame' });
  expect(loaded.mock.calls).toMatchObject([[false, { errorResult: 'noSuchGame' }]]);
  expect([guesser.play('e2e4'), guesser.offers('select-game-button')]).toEqual([false, true]);
  // A record without a single move can't be guessed, and ends like a refused request: no game, and
  // the button for choosing another.
  await guesser.load({ ...RATED, pgn: '*' });
  expect([guesser.play('e2e4'), guesser.offers('select-game-button')]).toEqual([false, true]);
  await guesser.load();
  expect([guesser.play('e2e4'), guesser.offers('select-game-button')]).toEqual([true, false]);
  guesser.screen.getGame(13);
  // The old game's names and counter go as soon as another game is asked for, before any answer.
  expect([guesser.text('.ov-gtm-player'), guesser.text('.ov-gtm-move-counter')]).toEqual(['', '']);
});

test('a game that was played before is guessed again without a rating, or looked back on', async () => {
  const guesser = await Guesser.open({ useNextMoveButton: true });
  await guesser.load(PLAYED);
  expect(guesser.play('e2e4')).toBe(false);
  // Closing the question without an answer counts as leaving, which offers the choice of another
  // game.
  DialogElement.closeAllOpen();
  expect(guesser.offers('select-game-button')).toBe(true);
  await guesser.load(PLAYED);
  guesser.choose('Play Unrated');
  expect(guesser.text('.ov-gtm-score-info-collapsible')).toContain('Scoring:(PlayingUnrated)');
  // Choosing another game stays possible in an unrated game, whereas a rated one hides that
  // button.
  expect([guesser.play('e2e4'), guesser.offers('select-game-button')]).toEqual([true, true]);
  expect(guesser.offers('next-move')).toBe(true);
  await guesser.answer(SCORE, guess());
  await guesser.load(PLAYED);
  guesser.choose('Review');
  expect(guesser.offers('next-move')).toBe(false);
  expect(guesser.text('.ov-gtm-score-info-collapsible')).toContain('Scoring:(ReviewMode)');
  expect(guesser.text(MOVES)).toContain('MASTER/PLAYED/ENGINE');
  // In a review the move is made on the board but doesn't go to the service: `play` returns false
  // although the list now has a3.
  expect([guesser.play('a2a3'), guesser.text(MOVES).includes('a3')]).toEqual([false, true]);
  // Collects the actions that are still hidden, be it by themselves or by an element around them.
  // The review has to bring all of them back.
  const hidden = GuessTheMove.hiddenActionsDuringPlaying.filter((name) =>
    main.querySelector(`.ov-board-action-${name}`)?.closest('.ov-hidden'),
  );
  expect(hidden).toEqual([]);
  const endComputerGame = vi.fn();
  // Stands for something else that occupies the board, such as a game against the computer.
  // Loading a game begins a new task on the board, which has to end this one.
  guesser.screen.getBoard().beginTask(endComputerGame);
  await guesser.load();
  expect(endComputerGame).toHaveBeenCalledOnce();
});

test('a replay that was begun goes on, and the finished game can still be looked back on', async () => {
  // Two attempts in one record: `historyMoves` is the replay under way, with 1.e4, and
  // `finishedMoves` the completed attempt, with 1.d4. A review shows the second, and playing goes
  // on after the first.
  const replay = { ...UNRATED, historyMoves: [guess()], finishedMoves: [guess({ move_lalg: 'd2d4' })] };
  const guesser = await Guesser.open();
  await guesser.load(replay);
  guesser.choose('Review');
  expect(guesser.text(MOVES)).toContain('PLAYED');
  expect(guesser.text(MOVES)).toContain('1.d4');
  await guesser.load(replay);
  guesser.choose('Play Unrated');
  // 2.Nf3 is accepted at once, so the replay continued after its first guess and didn't start
  // over.
  expect(guesser.play('g1f3')).toBe(true);
});

test('Black sees the first move, and can skip the opening', async () => {
  const guesser = await Guesser.open();
  await guesser.load({ ...RATED, play_as_colour: 'b' });
  expect([guesser.text(MOVES), guesser.text('.ov-gtm-player-bottom')]).toEqual(['1.e4', 'Bert']);
  guesser.tap('skip-opening-button');
  // No guess is taken until the service has answered the skipping.
  expect(guesser.play('e7e5')).toBe(false);
  await guesser.answer('skip-gtm-opening', { plySkipped: 2 });
  // Black's next guess is now the second of three, and the moves before it are on the board.
  expect([guesser.text(MOVES), guesser.text('.ov-gtm-move-counter')]).toEqual(['1.e4e52.Nf3', '2/3']);
  guesser.play('b8c6');
  // The number of skipped half-moves that the service confirmed goes along with the guess.
  expect(guesser.server.sent(SCORE)).toMatchObject([{ so: 2, mn: 2, mc: 'b' }]);
});

test('the result follows the board, and at the end tells of the last guess again', async () => {
  const guesser = await Guesser.open();
  const second = guess({ gm_move_lalg: 'g1f3', move_lalg: 'g1f3', move_pgn: '2.Nf3', gm_move_pgn: '2.Nf3' });
  await guesser.load({ ...RATED, historyMoves: [guess(), second] });
  const { moveList } = guesser.screen.getBoard();
  // Going back shows the verdict on the first guess in place of the last one, which was shown on
  // loading.
  moveList?.jumpToBeginning();
  await expect.poll(() => guesser.text('.ov-gtm-result')).toContain('1.e4');
  moveList?.jumpToEnd();
  await expect.poll(() => guesser.text('.ov-gtm-result')).toContain('2.Nf3');
});

test('after the last guess the game can be looked at freely', async () => {
  const guesser = await Guesser.open();
  const history = [guess(), guess({ gm_move_lalg: 'g1f3', move_lalg: 'g1f3' })];
  // With two of White's three moves guessed, the next guess is the last, which is sent as `lm:
  // true`.
  await guesser.load({ ...RATED, historyMoves: history });
  guesser.play('f1c4');
  const evals = { gm_eval: verdict(40), played_eval: verdict(40), best_eval: verdict(40) };
  const moves = { gm_move_lalg: 'f1b5', move_lalg: 'f1c4', gm_move_pgn: '3.Bb5', move_pgn: '3.Bc4' };
  const last = guess({ ...moves, ...evals });
  expect(guesser.server.sent(SCORE)).toMatchObject([{ lm: true }]);
  // A screen reader reads the verdict after each change.
  const readings: MutationRecord[] = [];
  // Collects the changes of the verdict from here on. Exactly one is allowed, although finishing
  // goes through the whole history again and moves the board.
  const ear = new MutationObserver((changes) => void readings.push(...changes));
  ear.observe(main.querySelector('.ov-gtm-result-outcome') as Element, { childList: true });
  // An answer with `historyMoves` ends the game, and its list replaces the guesses known on this
  // device.
  await guesser.answer(SCORE, { ...last, historyMoves: [...history, last] });
  await expect.poll(() => document.body.textContent).toContain('You have reached the end of the game.');
  expect(readings).toHaveLength(1);
  guesser.choose('Ok');
  expect(guesser.text('.ov-gtm-statistics')).toContain('MovesPlayed:3');
  expect(guesser.offers('select-game-button')).toBe(true);
  guesser.screen.getBoard().moveList?.jumpToBeginning();
  await expect.poll(() => guesser.text('.ov-gtm-result-outcome')).toContain('1.e4');
  guesser.tap('toggle-score');
  expect(main.querySelector('.ov-board-action-toggle-score')?.ariaPressed).toBe('false'); // the moves are shown instead
});

test('a game that was finished on another device ends with all guesses', async () => {
  const guesser = await Guesser.open();
  await guesser.load();
  guesser.play('e2e4');
  // Only one move was guessed here, but the service's history has all three. The summary must
  // count that list, hence 3/3.
  const history = ['e2e4', 'g1f3', 'f1b5'].map((move) => guess({ move_lalg: move, gm_move_lalg: move }));
  await guesser.answer(SCORE, { ...guess(), historyMoves: history });
  await expect.poll(() => document.body.textContent).toContain('Master Matches: 3/3');
  guesser.choose('Ok');
});

test('the clock runs only while the user sees the game, also if that comes late', async () => {
  const guesser = await Guesser.open();
  const isTicking = () => main.querySelector('.ov-clock-ticking') !== null;
  guesser.screen.style.display = 'none';
  await new Promise((drawn) => new ResizeObserver(drawn).observe(document.body)); // the game notices it with this frame
  await guesser.load();
  // The game was loaded while the screen was hidden, so the clock must stand still first, start
  // when the screen appears, and stop when it is hidden again.
  for (const isOpen of [false, true, false]) {
    guesser.screen.style.display = isOpen ? '' : 'none';
    await expect.poll(isTicking).toBe(isOpen);
  }
});
