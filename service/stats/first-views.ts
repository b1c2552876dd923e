import type { FilterSpec, StatsView } from '../../src/stats/records.ts';
import { BENCHMARK, BLITZ, MIXED, PRACTICE, STANDARD, THEORY } from '../problems/problem-sets.ts';

/** The panels of each view, from the top left. */
const VIEWS: Record<string, string[]> = {
  home: ['allRatings', 'totals', 'ratingLine', 'calendarMonth', 'problemAttemptsHistory'],
  tactics: ['tacticsRating', 'ratingLine', 'calendarYear', 'candles', 'distribution', 'problemAttemptsHistory'],
  'tactics-advanced': [
    'timeLine',
    'scatter',
    'boardHeat',
    'accuracy3d',
    'problemHours',
    'problemMotifPerformance',
    'tacticsMateLengthPerformance',
    'problemsGameMoveNumPerformance',
    'problemAttemptRepeatsHistory',
    'customSetPerformance',
  ],
  endgames: ['endgamesRating', 'endgamesLine', 'endgameTypePerformance'],
  'endgames-advanced': ['timeLine', 'scatter', 'distribution', 'problemHours', 'problemAttemptsHistory'],
  playing: ['blitzRating', 'gamesLine', 'openingSummary', 'gamesPlayedHistory'],
  'playing-advanced': ['openingSunburst', 'finishReasons', 'gameHours', 'gameCandles'],
  books: ['bookProblemAttempts', 'problemAttemptsHistory'],
  repertoires: ['openingRepertoiresSummary'],
  achievements: ['achievements'],
  'activity-stats': ['activity'],
  students: ['studentsList'],
  gtm: ['guessingLine', 'guessingScores'],
};

const inSets = (...value: number[]) => ({ fieldName: 'attemptProblemSetTypes', operatorName: 'anyOf', value });

/** In views about one kind of problems, the general panels begin with this filter. The user can remove it. */
const FILTERS: Record<string, FilterSpec> = {
  tactics: inSets(BLITZ, STANDARD, MIXED),
  endgames: inSets(PRACTICE, THEORY, BENCHMARK),
  books: { fieldName: 'onlyWithContentId', operatorName: null, value: true },
};
/** The panels that are always about one set, or one kind of problems. */
const ABOUT_ONE_KIND = [
  ...['tacticsRating', 'ratingLine', 'candles', 'customSetPerformance'],
  ...['endgamesRating', 'endgamesLine', 'endgameTypePerformance', 'bookProblemAttempts'],
];

/** The views that everybody begins with. */
export function firstViews(): StatsView[] {
  return Object.entries(VIEWS).map(([viewName, ids]) => {
    const filter = FILTERS[viewName.replace('-advanced', '')];
    const panels = ids.map((baseId) => ({
      id: `${viewName}-${baseId}`,
      baseId,
      ...(filter && !ABOUT_ONE_KIND.includes(baseId) && { savedFilters: [{ id: 'set', ...filter }] }),
    }));
    return { viewName, panels };
  });
}
