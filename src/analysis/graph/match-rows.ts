import type { DeviationStats, Deviations } from '../../chess/game-evals.ts';
import { english } from '../../foundation/i18n/english.ts';
import { numberText } from '../../foundation/i18n/number-text.ts';
import { translate } from '../../foundation/i18n/translate.ts';

/** Figures about how often one side played the engine's moves, with their names and explanations. */
const FIGURES: readonly (readonly [name: string, tooltip: string, figure: (stats: DeviationStats) => string])[] = [
  [
    english('Average deviation'),
    english('Average difference in pawns between best engine move and played move.'),
    ({ totalDeviation, count }) => numberText(totalDeviation / count / 100, 2),
  ],
  [
    english('Top move'),
    english('% of moves that matched the best engine move.'),
    ({ bestMatches, count }) => share(bestMatches, count),
  ],
  [
    english('Top two moves'),
    english('% of moves that matched the best or second best engine moves.'),
    ({ bestMatches, secondBestMatches, count }) => share(bestMatches + secondBestMatches, count),
  ],
];

const share = (part: number, count: number) => `${part} (${numberText((part / count) * 100, 1)}%)`;

/** The rows of the table. A side without an analysed move has dashes. */
export function matchRows(deviations: Deviations) {
  return FIGURES.map(([name, tooltip, figure]) => {
    const [white, black] = deviations.map((stats) => (stats.count > 0 ? figure(stats) : '-'));
    return { name: translate(name), tooltip: translate(tooltip), white, black };
  });
}
