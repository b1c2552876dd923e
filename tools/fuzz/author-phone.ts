import type { BookEditor } from '../../src/books/editor/book-editor.ts';
import { type Dice, oneOf } from '../../src/chess/test-games.ts';
import { press } from '../../test/e2e/journey.ts';
import type { Key, Keyboard } from '../../test/e2e/keyboards.ts';
import { Phone } from './phone.ts';

/** The items of the menu "Publish" that work on the whole book and end with a dialog. */
const JOBS = ['Create Deriri Problems', 'Update book stats'];

/** A device on which somebody writes a book. What the author does returns a description. */
export class AuthorPhone extends Phone {
  /** The marks of all texts, words and games that the author has written. Each must be in the book once. */
  readonly written: string[] = [];
  keyboard!: Keyboard;

  private _next(kind: string): string {
    const word = `§${kind}${this.written.length}.`;
    this.written.push(word);
    return word;
  }

  async ready(): Promise<void> {
    await this.page.waitForSelector('book-editor .chaptertitle');
  }

  override async reload(): Promise<string> {
    const event = await super.reload();
    await this.ready();
    return event;
  }

  /** The document as the device has it. */
  look() {
    return this.page.locator('book-editor').evaluate((editor: BookEditor) => editor.getDocJson()?.doc);
  }

  /** Writes a word at the end of a random paragraph. Titles stay, because the service finds a reader's place by them. */
  async write(dice: Dice): Promise<string> {
    const word = this._next('word');
    await this._goTo('.chapter > p', dice);
    await this.keyboard.type(` ${word}`);
    const keys = oneOf<Key[]>([[], ['Enter'], ['Enter', 'Backspace']], dice);
    for (const key of keys) await this.keyboard.press(key);
    return `write ${word} ${keys}`;
  }

  /** Presses a key at an edge of a title, where it must not delete anything. */
  async mistype(dice: Dice): Promise<string> {
    const isEnter = dice(2) === 1;
    const titles = isEnter ? '.gametitle, .problemtitle' : '.gametitle, .problemtitle, .chaptertitle, .booktitle';
    await this._goTo(titles, dice, !isEnter);
    const key = isEnter ? 'Enter' : 'Backspace';
    await this.keyboard.press(key);
    return `press ${key} in a title`;
  }

  /** Pastes a game behind a random paragraph. */
  async paste(dice: Dice): Promise<string> {
    const name = this._next('game');
    await this._goTo('.chapter > p', dice);
    await this.page.evaluate((pgn) => {
      const clipboardData = new DataTransfer();
      clipboardData.setData('text/plain', pgn);
      document.activeElement?.dispatchEvent(
        new ClipboardEvent('paste', { clipboardData, bubbles: true, cancelable: true }),
      );
    }, `[White "${name}"]\n\n1. d4 d5 *`);
    await this.page.locator('.ov-book-editor .gametitle', { hasText: name }).waitFor();
    return `paste ${name}`;
  }

  async addChapter(dice: Dice): Promise<string> {
    const title = this._next('chapter');
    await this._goTo('.chapter > p', dice);
    await this._choose('Insert', 'Chapter');
    await this.keyboard.type(title);
    return `begin ${title}`;
  }

  async work(dice: Dice): Promise<string> {
    const job = oneOf(JOBS, dice);
    await this._choose('Publish', job);
    await this.page.locator('ov-dialog').getByRole('button', { name: 'Ok', exact: true }).tap();
    await this.page.waitForSelector('ov-dialog', { state: 'detached' });
    return job;
  }

  /** Replaces the whole book by the games of a PGN file. */
  async reimport(pgn: string): Promise<string> {
    await this._choose('Publish', 'Reimport');
    const file = { name: 'book.pgn', mimeType: 'application/x-chess-pgn', buffer: Buffer.from(pgn) };
    await this.page.setInputFiles('.ov-book-import-pgn-dialog [type=file]', file);
    const opensAgain = this.page.waitForEvent('load');
    await press(this.page, 'Confirm');
    await opensAgain;
    await this.ready();
    this.written.splice(0, Infinity, ...this.written.filter((word) => pgn.includes(word)));
    return 'replace the book by its games';
  }

  private async _choose(menu: string, item: string): Promise<void> {
    const entry = this.page.locator(`.ProseMirror-menu-dropdown-menu :text-is("${item}")`).first();
    // If the page takes more than 100 ms of its fast clock to open the menu, that closes at once.
    while (!(await entry.isVisible())) await this.page.tap(`.ProseMirror-menubar :text-is("${menu}")`);
    await entry.tap();
  }

  /** Puts the cursor at the end of a random element, or at its start. */
  private async _goTo(selector: string, dice: Dice, isStart = false): Promise<void> {
    const places = this.page.locator(`.ov-book-editor :is(${selector})`);
    await places.nth(dice(await places.count())).evaluate(async (place, toStart) => {
      // When it gets the focus, the editor first restores its own cursor.
      place.closest<HTMLElement>('[contenteditable=true]')?.focus();
      await new Promise((done) => setTimeout(done, 100));
      place.scrollIntoView();
      getSelection()?.selectAllChildren(place);
      if (toStart) getSelection()?.collapseToStart();
      else getSelection()?.collapseToEnd();
      await new Promise((done) => setTimeout(done, 100));
    }, isStart);
  }
}
