/*
 * Turns small text pictures into SVG path data, one rectangle for each unbroken run of characters
 * in a row. The body and the marks come from two passes over the same rows, so they share one
 * grid. The pictures are read once, when the module loads.
 */
import type { Family, Figure } from '../figure.ts';

/**
 * Width and height of one character in drawing units: 12 columns are 27 wide, 15 rows are 33.75
 * high.
 */
const CELL = 2.25;

/** Reads a picture row by row from the top: "#" is the body, "o" a mark. */
function figure(picture: string): Figure {
  // Splitting at white space drops the indentation, so empty cells have to be written as dots and
  // not as spaces.
  const rows = picture.trim().split(/\s+/);
  // The pattern needs the `g` flag, as `matchAll` throws without it.
  const cells = (runs: RegExp) =>
    rows
      .flatMap((row, line) =>
        [...row.matchAll(runs)].map(({ index, 0: { length } }) => {
          // A row is centred on x = 0 by its own length, so dots at both ends count and the rows
          // of a picture need equal lengths. Rows are measured up from 39.4, which puts pictures
          // of any height on one ground line. The king's top row has its run at index 5 of 12, in
          // the first of 15 rows: x is -2.25 and y is 5.65.
          const [x, y] = [(index - row.length / 2) * CELL, 39.4 - (rows.length - line) * CELL];
          return `M${x} ${y}h${length * CELL}v${CELL}h${-length * CELL}z`;
        }),
      )
      .join('');
  // The body takes in the "o" cells as well, so it has no holes under the marks. Without an "o",
  // as in the pawn, `marks` is an empty string.
  return { parts: [cells(/[#o]+/g)], marks: cells(/o+/g) };
}

/** Pieces built of square blocks. */
export const pixel: Family = {
  king: figure(`
    .....##.....
    ...######...
    ...######...
    .....##.....
    .....##.....
    .....##.....
    .##########.
    ############
    #####oo#####
    #####oo#####
    .##########.
    ..########..
    ..oooooooo..
    .##########.
    .##########.`),
  queen: figure(`
    ......##......
    .....####.....
    ......##......
    ##....##....##
    ##....##....##
    .#...####...#.
    .##..####..##.
    .############.
    ..####oo####..
    ..##########..
    ...########...
    ....######....
    ....oooooo....
    ..##########..
    ..##########..`),
  rook: figure(`
    ##..##..##
    ##..##..##
    ##########
    ##########
    .#oooooo#.
    ..######..
    ..######..
    ..######..
    ..######..
    ..oooooo..
    .########.
    ##########
    ##########`),
  bishop: figure(`
    ....##....
    ....##....
    ...####...
    ..####o#..
    .####o###.
    .###o####.
    .########.
    ..######..
    ...####...
    ....##....
    ....##....
    ...oooo...
    ##########
    ##########`),
  knight: figure(`
    .....#.......
    .....###.....
    ....######...
    ...##o####o..
    ..#########..
    .##########o.
    ############.
    ####...####o.
    .##...######.
    .....######o.
    ....########.
    ...ooooooooo.
    ..###########
    ..###########`),
  pawn: figure(`
    ..####..
    .######.
    .######.
    .######.
    ..####..
    ...##...
    ...##...
    ..####..
    ########
    ########`),
};
