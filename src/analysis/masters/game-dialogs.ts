/*
 * Opens the two dialogs about finished games: one offers a choice for a game already played, the
 * other reports the end of a game. The first reports back through the callbacks in `Choices`, the
 * second only informs.
 */
import { translate } from '../../foundation/i18n/translate.ts';
import { html, type Markup } from '../../foundation/markup.ts';
import { DialogElement } from '../../ui/notices/dialog.ts';
import type { OpenDialog } from '../../ui/notices/dialog-config.ts';
import { okButton } from '../../ui/notices/stock-dialogs.ts';

/** What the user can do with a game that is already finished. */
interface Choices {
  /**
   * These functions are taken off their object before they are called, so they must not rely on
   * `this`.
   */
  playUnrated(): void;
  review(): void;
  /** Called if the dialog closes without a choice. */
  leave(): void;
}

const dialogClass = 'ov-gtm-end-of-game-dialog ov-view-dialog';

export function askAboutPlayedGame({ playUnrated, review, leave }: Choices): DialogElement {
  let choice = leave;
  const button = (label: string, choose: () => void) => ({
    label,
    raised: true,
    // Only records the choice and closes. The chosen function runs from the close callback, so it
    // must be stored before `close`.
    action: ({ dialog }: { dialog: OpenDialog }) => {
      choice = choose;
      dialog.close();
    },
  });
  return DialogElement.create({
    title: translate('Viewing An Already Played Game'),
    content: translate(
      'You have chosen a game that you have already played, you can choose to solve this unrated, or review your most recent attempt.',
    ),
    dialogClass,
    closeButton: false,
    buttons: [button(translate('Play Unrated'), playUnrated), { ...button(translate('Review'), review), accent: true }],
    // The arrow function reads `choice` at closing time. Passing `choice` itself would fix it to
    // `leave`.
    closeCallback: () => choice(),
  });
}

/** `score` tells how well the user has guessed. */
export function tellGameCompleted(score: Markup): void {
  DialogElement.create({
    title: translate('Game Completed'),
    content: html`${translate('You have reached the end of the game.')}${score}`,
    dialogClass,
    buttons: [okButton()],
  });
}
