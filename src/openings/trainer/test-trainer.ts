/*
 * Mounts the opening trainer in a page and puts a scripted socket at the other end, so that a test
 * can tap like the user and answer like the service. A test awaits open(), which hands over the
 * repertoires, then plays moves and reads the outcome from the page's text and the messages sent.
 * The trainers of all tests use the same main element and the same local storage. So each trainer
 * destroys its screen when its test finishes, and a hook closes dialogs and empties the storage.
 */
import '../../styles/app.css';
import './opening-training-ui.ts';
import { afterEach, expect, onTestFinished } from 'vitest';
import { BoardFinger } from '../../board/test-board.ts';
import type { ChessBoard } from '../../board/view/chess-board.ts';
import { fill, html } from '../../foundation/markup.ts';
import { ScriptedSocket } from '../../foundation/net/test-socket.ts';
import { DAY } from '../../foundation/time/units.ts';
import { featureMarkup } from '../../shell/views/feature-markup.ts';
import { DialogElement } from '../../ui/notices/dialog.ts';
import { openingTraining } from '../feature.ts';
import type { ContainerRecord } from '../model/records.ts';
import type { TrainerConfig } from './config.ts';
import type { OpeningTrainingUI } from './opening-training-ui.ts';

/** The part of the page that holds the trainer. */
export const main = document.body.appendChild(document.createElement('main'));
export const LEARNING = 'ot-update-learning-data';

afterEach(async () => {
  DialogElement.closeAllOpen();
  localStorage.clear();
  // A closed dialog takes taps until it has faded.
  await expect.poll(() => document.querySelector('ov-dialog')).toBeNull();
});

/** The trainer below the app's top bar, for a test that plays both the user and the service. */
export class Trainer {
  /**
   * Field initialisers run before the constructor's body, so the scripted socket exists before the
   * screen is put into the page.
   */
  readonly server = new ScriptedSocket();
  readonly screen: OpeningTrainingUI;
  readonly board: ChessBoard;
  private readonly _finger: BoardFinger;

  static async open(record: ContainerRecord, conf: TrainerConfig = {}): Promise<Trainer> {
    // The caller's settings are spread last and so replace these defaults.
    const trainer = new Trainer({
      opening_learning_mode: 'spacedrepetition',
      opening_anim_speed_dilation: 0.01,
      opening_initial_correct_interval: DAY,
      ...conf,
    });
    // The record can be sent only as an answer, so the trainer must have asked for it first.
    await expect.poll(() => trainer.server.sent('ot-get-repertoire-containers').length).toBe(1);
    const [first] = record.whiteRepertoires ?? [];
    // The first white repertoire becomes the current one. If the record has none, no current
    // repertoire is named.
    const currentRep = first && { colour: first.ourColour, name: first.name };
    trainer.server.answer('ot-get-repertoire-containers', { repertoires: [{ ...record, currentRep }] });
    await expect.poll(() => trainer.screen.classList.contains('ov-hidden')).toBe(false);
    return trainer;
  }

  private constructor(conf: TrainerConfig) {
    // The screen starts hidden. That open() sees this class go is its sign that the trainer has
    // taken in the record.
    const attributes = { 'attribute-controller-id': 'ovot', 'board-disable-sound': 'true', class: 'ov-hidden' };
    fill(
      main,
      html`${openingTraining.bar?.()}${featureMarkup('opening-training-ui', attributes, conf, 'ov-ot-config')}`,
    );
    this.screen = main.querySelector('opening-training-ui') as OpeningTrainingUI;
    this.board = this.screen.querySelector('.ov-ot-chess-board') as ChessBoard;
    this._finger = new BoardFinger(this.board);
    // Registers with the running test, so a trainer can be opened only inside one.
    onTestFinished(() => this.screen.destroy());
  }

  play(...moves: string[]): void {
    for (const move of moves) {
      this.board.settle();
      // A move is two taps: "e2e4" becomes "e2" and then "e4".
      this._finger.tap(move.slice(0, 2));
      this._finger.tap(move.slice(2));
      this.board.settle();
    }
  }

  /** Waits until the trainer has played a move and asks for the next one. */
  async replied(move: string): Promise<void> {
    // Looks for the text anywhere in the move list, so a move that already stands there ends the
    // wait at once.
    await expect.poll(() => this.moves).toContain(move);
    await new Promise((asked) => setTimeout(asked, 30)); // browsers stretch timers that follow one another
  }

  /**
   * The event bubbles, so listeners on parent elements hear it too. A selector that matches
   * nothing does nothing.
   */
  tap(selector: string): void {
    main.querySelector(selector)?.dispatchEvent(new CustomEvent('tap', { bubbles: true }));
  }

  /**
   * Gives an empty string for an element that is absent or has the hidden class itself. A hidden
   * parent isn't noticed.
   */
  text(selector: string): string {
    const place = main.querySelector(selector);
    return place?.classList.contains('ov-hidden') ? '' : (place?.textContent ?? '').replace(/\s+/g, ' ').trim();
  }

  /** What is said of the last answer, without its sign. */
  get result(): string {
    return this.text('.ov-ot-result').replace(/^(check|close|refresh)/, '');
  }

  /**
   * Keeps only letters, digits, underscores, dots, spaces and hyphens: "Bb5+" reads "Bb5", while
   * "O-O" stays whole.
   */
  get moves(): string {
    return this.text('.ov-ot-move-list .ov-move-list-container')
      .replaceAll(/[^\w. -]/g, '')
      .trim();
  }

  /** The answers that were sent: the move, "+" or "-". */
  get answers(): string[] {
    return this.server.sent(LEARNING).map(({ moves, correct }) => {
      const [{ lalg }] = moves as [{ lalg: string }];
      return `${lalg}${correct ? '+' : '-'}`;
    });
  }

  /**
   * Unlike isShown(), this also takes hidden parents into account. Both give false if the element
   * doesn't exist.
   */
  get isAsking(): boolean {
    return main.querySelector('.ov-ot-question')?.checkVisibility() === true;
  }

  isShown(selector: string): boolean {
    return main.querySelector(selector)?.classList.contains('ov-hidden') === false;
  }
}
