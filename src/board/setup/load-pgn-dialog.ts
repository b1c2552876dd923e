import type { PgnGame } from '../../chess/pgn/pgn-game.ts';
import { PgnParser } from '../../chess/pgn/pgn-parser.ts';
import { translate } from '../../foundation/i18n/translate.ts';
import { html } from '../../foundation/markup.ts';
import type { TextFieldElement } from '../../ui/controls/text-field.ts';
import { DialogElement } from '../../ui/notices/dialog.ts';
import { snackbar } from '../../ui/notices/snackbar.ts';
import { cancelButton, mainButton } from '../../ui/notices/stock-dialogs.ts';
import { pgnFiles } from '../notation/pgn-files.ts';

const LONG_TEXT = 50_000;
const NEXT_GAME = /\n(?=\[Event )/;
const hasSeveral = (text: string) => NEXT_GAME.test(text.trim());

/**
 * Asks for games as text or as a file, and passes the first one to `use`. The dialog stays open until a game could be
 * read.
 */
export function openLoadPgnDialog(use: (game: PgnGame) => void): DialogElement {
  /** The text in the field, if it comes from a file with several games. */
  let firstPart: string | undefined;
  const load = async () => {
    const text = field.value ?? '';
    const { game, error } = await readFirstGame(text);
    if (dialog.closed) return;
    if (error) DialogElement.showError(html`${error}`, translate('Error loading PGN'));
    else if (game) {
      dialog.close();
      // Shown before the call of `use`, which may replace it with a notice that matters more: an offer to bring back
      // what the game has replaced.
      if (text === firstPart || hasSeveral(text))
        snackbar.showToast(translate('This is the first of several games in the file.'));
      use(game);
    }
  };
  const dialog = DialogElement.create({
    title: translate('Load PGN'),
    dialogClass: 'ov-setup-load-pgn-dialog',
    formJson: {
      children: [
        {
          type: 'TextField',
          fieldType: 'textarea',
          name: 'pgnField',
          literal: true,
          label: translate('PGN'),
          classes: 'ov-setup-load-pgn-field',
        },
        {
          type: 'FileInput',
          name: 'pgn_import',
          label: translate('Upload'),
          title: translate('Import from PGN'),
          classes: 'ov-repertoire-pgn-input-button',
          accept: pgnFiles(),
        },
      ],
    },
    buttons: [mainButton(translate('Load'), load), cancelButton()],
  });
  const field = dialog.querySelector('text-field') as TextFieldElement;
  dialog.addEventListener('file-uploaded', (event) => {
    const { content } = (event as CustomEvent<{ content: string }>).detail;
    field.value = shownPart(content);
    firstPart = hasSeveral(content) ? field.value : undefined;
  });
  return dialog;
}

/**
 * The part of a file for the field. Of a long file it is only the first game: the others aren't used, and thousands of
 * them would stall a phone.
 */
function shownPart(text: string): string {
  return text.length > LONG_TEXT ? (text.trimStart().split(NEXT_GAME, 1)[0] ?? '') : text;
}

/** For an empty text, the result has neither a game nor an error. */
async function readFirstGame(text: string): Promise<{ game?: PgnGame | undefined; error?: string }> {
  try {
    const [game] = await new PgnParser({ maxGames: 1, isForgiving: true }).parsePGNPromise(text);
    return { game };
  } catch (error) {
    return { error: (error as Error).message };
  }
}
