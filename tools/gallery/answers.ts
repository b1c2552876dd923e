import type { Answer } from '../../service/answers.ts';
import { requestedRows } from '../../service/input/table-rows.ts';
import { attempts } from './attempts.ts';

/** Replies of the service that only the gallery needs. */
export const galleryAnswers: [string, Answer][] = [
  ['get-sample-attempts', ({ data }) => requestedRows([...attempts], data)],
];
