/*
 * Shows a form filled from the FEN of a position, and turns its entries into a change to be
 * applied later. The state passed in serves just to fill the form: on "Ok" the caller receives a
 * function and decides which state it edits, so changes made in the meantime aren't lost. Entries
 * that aren't numbers keep the old count.
 */
import type { BoardState } from '../../chess/board-state.ts';
import { BLACK, WHITE } from '../../chess/piece.ts';
import { translate } from '../../foundation/i18n/translate.ts';
import { SelectElement } from '../../ui/controls/select.ts';
import { DialogElement } from '../../ui/notices/dialog.ts';
import { cancelButton, mainButton } from '../../ui/notices/stock-dialogs.ts';

/**
 * Asks for the details of a position that the pieces don't tell. On "Ok", calls `use` with a function that writes them
 * into a position.
 */
export function openDetailsDialog(state: BoardState, use: (write: (state: BoardState) => void) => void): DialogElement {
  // Skips the placement and the castling rights, which are edited in the panel itself.
  const [, side, , enpassant, halfMove, fullMove] = state.toFen().split(' ');
  const field = (name: string, label: string, value = '') => ({
    type: 'TextField',
    name,
    label,
    value,
    classes: `ov-setup-${name}`,
    autoComplete: false,
    literal: true,
  });
  const sides = [
    { label: translate('White to move'), value: 'white' },
    { label: translate('Black to move'), value: 'black' },
  ];
  const dialog = DialogElement.create({
    title: translate('Board details'),
    dialogClass: 'ov-setup-details-dialog',
    formJson: {
      children: [
        field('full-move', translate('Move #'), fullMove),
        field('half-move', translate('1/2 Move #'), halfMove),
        field('enpassant', translate('E.p.'), enpassant === '-' ? '' : enpassant),
        {
          type: 'Select',
          name: 'to-move',
          spokenLabel: translate('Side to move'),
          classes: 'ov-setup-to-move',
          choices: SelectElement.createChoices(sides, side === 'w' ? 'white' : 'black'),
        },
      ],
    },
    buttons: [
      mainButton(translate('Ok'), () => {
        // The form is read when the caller runs the function, so this has to come before the
        // dialog closes.
        use((edited) => writeDetails(edited, dialog.getFormJSON() as Entries));
        dialog.close();
      }),
      cancelButton(),
    ],
  });
  // The select's name ends in "-move" as well; `text-field` keeps it out.
  for (const input of dialog.querySelectorAll<HTMLInputElement>('text-field [name$="-move"]'))
    input.inputMode = 'numeric';
  return dialog;
}

/** The values of the form. Empty fields are missing. */
type Entries = Partial<Record<'full-move' | 'half-move' | 'enpassant' | 'to-move', string>>;

function writeDetails(state: BoardState, entries: Entries): void {
  const isWhite = entries['to-move'] === 'white';
  // Must be read before `plyNumber` is overwritten below. Plies 39 and 40 both give move 20, so
  // changing the side keeps the move number.
  const fullMove = readCount(entries['full-move'], 1) ?? (state.plyNumber + 1) >> 1;
  state.toMove = isWhite ? WHITE : BLACK;
  // Move 12 is ply 23 with White to move and ply 24 with Black.
  state.plyNumber = 2 * fullMove - (isWhite ? 1 : 0);
  state.halfMoveNumber = readCount(entries['half-move'], 0) ?? state.halfMoveNumber;
  state.setEnpassantFromFenSquare(entries.enpassant?.toLowerCase() ?? '-');
}

/** Reads a number, which is `least` for an empty field. Undefined if the text isn't a number. */
function readCount(text = '', least: number): number | undefined {
  // An empty text counts as 0 and is then raised to `least`. Signs, spaces and more than six
  // digits don't match.
  return /^\d{0,6}$/.test(text) ? Math.max(least, Number(text)) : undefined;
}
