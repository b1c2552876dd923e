// A book can change while somebody reads it. So that their place is found again, each place has a sign: a number that
// stands for its text. The service sends the signs of a book with its text, and the app repeats those around the place
// where the reader stops.

/** The signs of all places in a text that a bookmark can have, and of all pages of the study mode. */
export interface BookSigns {
  index: number[];
  upto: number[];
}

/** The signs of a place in a book and of those around it. They find it again after changes to the text. */
export type Landmarks = number[];

/**
 * The places whose signs are kept, as distances from the reader's own. Those far above are still there if the author
 * deletes the reader's whole chapter.
 */
const AROUND = [0, 1, -1, 2, -2, 3, -3, -5, -8, -12, -18, -27, -40, -60];
/** A landmark counts the more, the nearer it is. The reader's own place outweighs all those around it together. */
const weightOf = (distance: number) => (distance === 0 ? AROUND.length : 1 / Math.abs(distance));
/** How many landmarks a place has. */
export const MAX_LANDMARKS = AROUND.length;

/** The signs at a place and around it. */
export const landmarksAt = (signs: readonly number[], index: number): Landmarks =>
  AROUND.map((distance) => signs[index + distance] ?? 0);

/** Whether a place is the noted one itself. If its text has changed, both neighbours must still be the same. */
export function isSamePlace(signs: readonly number[], index: number, [own, ...around]: Landmarks): boolean {
  const [present, ...presentAround] = landmarksAt(signs, index);
  return present === own || [0, 1].every((i) => presentAround[i] === around[i]);
}

/**
 * The place where most of the landmarks stand now. Of several, the one nearest to `index`. If the text there has changed,
 * the place after the nearest landmark above, so that the reader skips nothing.
 */
export function findAgain(signs: readonly number[], index: number, landmarks: Landmarks): number {
  // Empty paragraphs have the sign 0, and older versions of the app keep fewer landmarks.
  const stands = (i: number, place: number) =>
    Boolean(landmarks[i]) && signs[place + Number(AROUND[i])] === landmarks[i];
  const likeness = (place: number) =>
    AROUND.reduce((sum, distance, i) => (stands(i, place) ? sum + weightOf(distance) : sum), 0);
  let best = { place: index, likeness: 0 };
  // If the end of the book is deleted, landmarks may be left of a place behind the new end.
  for (let place = 0; place < signs.length - Math.min(...AROUND); place++) {
    const found = { place, likeness: likeness(place) };
    const isNearer = Math.abs(place - index) < Math.abs(best.place - index);
    if (found.likeness > best.likeness || (found.likeness === best.likeness && isNearer)) best = found;
  }
  const { place } = best;
  const above = stands(0, place) ? undefined : AROUND.find((distance, i) => distance < 0 && stands(i, place));
  return Math.max(0, Math.min(above ? place + above + 1 : place, signs.length - 1));
}
