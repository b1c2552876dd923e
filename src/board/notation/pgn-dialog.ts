import './pgn-dialog.css';
import { movesOf } from '../../chess/move-list-search.ts';
import type { PgnGame } from '../../chess/pgn/pgn-game.ts';
import { translate } from '../../foundation/i18n/translate.ts';
import { Logger } from '../../foundation/logger.ts';
import { downloadData } from '../../foundation/storage/download.ts';
import type { TextFieldElement } from '../../ui/controls/text-field.ts';
import { DialogElement } from '../../ui/notices/dialog.ts';
import { okButton } from '../../ui/notices/stock-dialogs.ts';

/** The phone's sheet for handing a text to another app. */
export interface ShareSheet {
  share(content: { title: string; text: string; dialogTitle: string }): Promise<unknown>;
}

/** Writes a game as PGN, with the parts that the user wants. */
export type PgnWriter = (wishes: { outputMoveTimes: boolean; ignoreComments: boolean }) => string;

const log = new Logger('move-list-component');

/** Shows a game's text, to be copied or shared; without a share sheet, to be saved as a file. */
export function openPgnDialog(game: PgnGame, write: PgnWriter, sheet: ShareSheet | undefined): void {
  const wishes = { outputMoveTimes: true, ignoreComments: false };
  const nodes = [...movesOf(game.moveList.getListStart()), game.moveList.getMainEnd()];
  const hasComments = nodes.some((node) => node.hasEval() || node.hasComments(0, { includeBoardAnnotations: true }));
  const hasTimes = nodes.some((node) => node.hasMoveTime() || node.hasTimeRemaining());
  const toggle = (name: string, label: string, isShown: boolean) => ({
    type: 'Toggle',
    name,
    label,
    checked: true,
    ignoreChild: !isShown,
  });
  const dialog = DialogElement.create({
    title: translate('Game PGN'),
    dialogClass: 'ov-show-pgn-dialog',
    onlyOne: true,
    formJson: {
      children: [
        {
          type: 'TextField',
          fieldType: 'textarea',
          name: 'pgnField',
          literal: true,
          classes: 'ov-show-pgn-field',
          label: translate('PGN'),
          value: write(wishes),
        },
        toggle('showComments', translate('Comments'), hasComments),
        toggle('showMoveTimes', translate('Move times'), hasTimes),
      ],
    },
    buttons: [
      {
        label: sheet ? translate('Share') : translate('Download'),
        raised: true,
        action: () => void handOver(String(dialog.getFormJSON().pgnField ?? ''), game.getFilename(), sheet),
      },
      okButton(),
    ],
  });
  dialog.getForm()?.on('inputChange', ({ name, checked = false }) => {
    if (name === 'showComments') wishes.ignoreComments = !checked;
    if (name === 'showMoveTimes') wishes.outputMoveTimes = checked;
    const field = dialog.querySelector<TextFieldElement>('.ov-show-pgn-field');
    if (field) field.value = write(wishes);
  });
}

/**
 * Shares or saves the text. Sharing also fails if the user only closes the sheet. The dialog stays open, so the text
 * can still be copied by hand.
 */
async function handOver(text: string, filename: string, sheet: ShareSheet | undefined): Promise<void> {
  try {
    if (sheet) await sheet.share({ title: filename, text, dialogTitle: translate('Share PGN') });
    else await downloadData({ data: text, contentType: 'application/x-chess-pgn', filename });
  } catch (error) {
    log.info(error, 'the game was not shared');
  }
}
