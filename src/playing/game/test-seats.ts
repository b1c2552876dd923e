import type { GameRecord, Side } from '../../../service/xmpp/games/game.ts';

/**
 * Reads from a game screen who plays, and on which side the user sits. A browser test may run it in another page, so it
 * uses nothing else from this file.
 */
export function readSeats(screen: Element) {
  const nameOf = (side: string) => screen.querySelector(`.ov-playing-${side}-clock-name .ov-playing-name`);
  const below = screen.querySelector('.ov-playing-bottom-clock-name');
  const nearSide = below?.contains(nameOf('white')) ? 'white' : 'black';
  const topSquare = screen.querySelector<HTMLElement>('chess-board .ov-square')?.dataset.squareId;
  return {
    white: nameOf('white')?.textContent.trim(),
    black: nameOf('black')?.textContent.trim(),
    /** The side whose name and men are at the bottom. */
    seat: (nearSide === 'white') === (topSquare === 'a8') ? nearSide : 'unclear',
  };
}

/** What `readSeats` has to return for a player. */
export function seatsOf(record: GameRecord, name: string): ReturnType<typeof readSeats> {
  const label = (side: Side) => `${record[side]} (${record.ratings[side]})`;
  return { white: label('white'), black: label('black'), seat: record.white === name ? 'white' : 'black' };
}
