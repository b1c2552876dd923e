import { read } from '../../src/playing/xmpp/stanza.ts';
import { readPosition } from '../input/positions.ts';
import type { Terms } from './games/game.ts';
import { speedOf } from './people/player-ratings.ts';
import { type Caller, Refusal } from './switchboard.ts';
import { textElement } from './xml.ts';

const MAX_SECONDS = 366 * 86_400;

/** Refuses a challenge. The app translates the reasons that it knows. */
export const badSeek = (text: string) => new Refusal(textElement('bad-seek', text));

/** Whether a guest can play a game with these terms. */
export function isForGuests(terms: Terms): boolean {
  return !terms.rated && !['long', 'correspondence'].includes(speedOf(terms));
}

/** Reads the terms of a new challenge. Returns a refusal if nobody could play it. */
export function readTerms(create: Element, { isGuest }: Caller): Terms | Refusal {
  const time = (name: string) => Number(read(create, name) ?? 0);
  const times = { initTime: time('init_time'), perMoveTime: time('per_move_time'), maxTime: time('max_time') };
  const wrong = Object.entries(times).find(([, seconds]) => !(seconds >= 0 && seconds <= MAX_SECONDS));
  if (wrong) return badSeek(`invalid ${wrong[0]}`);
  if (times.initTime + times.perMoveTime + times.maxTime === 0) return badSeek('invalid initTime');
  const rated = (read(create, 'rated') ?? 'True') === 'True';
  if (isGuest && !isForGuests({ ...times, rated })) return badSeek('REASON_GUEST');
  const fen = read(create, 'start_pos');
  if (!fen) return { ...times, rated };
  if (rated) return badSeek('cannot play a rated game from an arbitrary start position');
  const start = readPosition(fen);
  if (!start?.getCandidateMoves().length) return badSeek('This position cannot be played');
  return { ...times, rated, startPosition: start.toFen() };
}
