import type { Answer } from '../../service/answers.ts';
import { requestedRows } from '../../service/table-rows.ts';
import { attempts } from './attempts.ts';

/** What the service answers only for the gallery. */
export const galleryAnswers: [string, Answer][] = [
  ['get-sample-attempts', ({ data }) => requestedRows([...attempts], data)],
];
