import { readableDate } from '../../chess/pgn-date.ts';

/** The date of a master's game for the reader, as far as it is known. It may hold anything: escape it. */
export const formatGameDate = (date: string | undefined): string => readableDate(date ?? '');
