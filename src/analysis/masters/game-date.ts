export { formatGameDate } from '../../problems/panels/views/time-texts.ts';
