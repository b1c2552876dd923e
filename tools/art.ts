// Draws the pieces, the boards and the two fonts anew, into src/styles, and the bookshelf of the books' first page:
// `npm run art`. Needs Chromium.
import { mkdirSync, rmSync, writeFileSync } from 'node:fs';
import { chromium } from 'playwright';
import { BOARD_STYLES } from '../src/board/view/board-styles.ts';
import { BOARD_LOOKS } from './art/board-looks.ts';
import { SHADES, texturePath } from './art/board-sheet.ts';
import { bookshelfFile } from './art/bookshelf.ts';
import { figurineFont, signFont } from './art/fonts.ts';
import { sheets } from './art/sheets.ts';
import { textureFile } from './art/texture.ts';
import { chromiumArgs, chromiumPath } from './chromium.ts';

/**
 * Paths resolve against this module and not the working directory, so the script writes to the
 * same place wherever it is started.
 */
const inStyles = (path: string) => new URL(`../src/styles/${path}`, import.meta.url);

// Each folder is emptied and made again, so a picture of a style that was dropped does not linger,
// and a file put there by hand is lost. `force` lets a missing folder pass. The writes into these
// folders have to come after this loop.
for (const folder of ['pieces', 'boards', 'img', 'fonts']) {
  rmSync(inStyles(folder), { recursive: true, force: true });
  mkdirSync(inStyles(folder));
}
for (const [path, text] of sheets()) writeFileSync(inStyles(path), text);
writeFileSync(inStyles('fonts/figurine.otf'), figurineFont());
writeFileSync(inStyles('fonts/signs.otf'), signFont());

const browser = await chromium.launch({ executablePath: chromiumPath(), args: chromiumArgs });
const page = await browser.newPage();
for (const { name, type } of BOARD_STYLES) {
  for (const shade of SHADES) {
    const { colour, texture } = BOARD_LOOKS[name]?.[shade] ?? {};
    // Flat and gradient squares get no picture, and `boardRules` names no file for them either.
    if (!colour || !texture) continue;
    const span = type === 'ov-board-style-tiled' ? 4 : 8;
    // The two shades of a style always differ by 8: "granite" has 7 letters, which gives 112 for
    // light and 120 for dark. Names of equal length share their numbers.
    const cut = name.length * 16 + (shade === 'dark' ? 8 : 0);
    writeFileSync(inStyles(texturePath(name, shade)), await textureFile(page, { colour, texture }, span, cut));
  }
}
const bookshelf = new URL('../public/images/bookshelf-books-preblur.jpg', import.meta.url);
writeFileSync(bookshelf, await bookshelfFile(page));
await browser.close();
