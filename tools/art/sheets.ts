/*
 * Turns each entry of the piece and board tables into the full text of one CSS file, and returns
 * the texts without writing them.
 */
import { BOARD_LOOKS } from './board-looks.ts';
import { boardRules } from './board-sheet.ts';
import { PIECE_SETS } from './piece-sets.ts';
import { pieceRules } from './piece-sheet.ts';

/**
 * Normal declarations outside any cascade layer win over these, whatever their specificity.
 */
const sheet = (rules: string[]) =>
  `/* Written by \`npm run art\` from tools/art. */\n@layer board {\n${rules.join('\n')}\n}\n`;

/** The text of every style's sheet, by its path in src/styles. */
export function sheets(): Map<string, string> {
  const texts = new Map<string, string>();
  for (const [name, set] of Object.entries(PIECE_SETS)) texts.set(`pieces/${name}.css`, sheet(pieceRules(name, set)));
  for (const [name, look] of Object.entries(BOARD_LOOKS))
    texts.set(`boards/${name}.css`, sheet(boardRules(name, look)));
  return texts;
}
