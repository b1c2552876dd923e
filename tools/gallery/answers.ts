import type { Answer } from '../../service/messages.ts';
import { range } from '../../service/problems/problem-history.ts';
import { attempts } from './attempts.ts';

/** What the service answers only for the gallery. */
export const galleryAnswers: [string, Answer][] = [['get-sample-attempts', ({ data }) => range([...attempts], data)]];
