import './rating-minigraph.ts';

export { historyTable, mistakesTable } from './list-tables.ts';
export { detailsContent, detailsHeader, toggleOtherRatings } from './problem-details.ts';
export { sessionHeader, sessionTable } from './session-statistics.ts';
export { sourceLink } from './source-link.ts';
