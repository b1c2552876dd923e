/*
 * Translates stored preferences, one by one, into the settings of a problem screen. Each becomes a
 * small object with at most one setting, and these are merged into a single result.
 */
import type { PreferenceRecord } from '../../shell/preferences/preference-values.ts';
import type { BestMoveHint } from '../records.ts';
import type { ProblemScreenConfig } from './screen-config.ts';

/** The settings of a problem screen that these preferences affect. */
export function settingsFrom(preferences: PreferenceRecord): ProblemScreenConfig {
  // Preferences that are absent leave no key behind, so the result holds only what was passed in;
  // an empty record gives an empty object.
  return Object.assign({}, ...Object.entries(preferences).map(([name, value]) => settingFrom(name, value)));
}

function settingFrom(name: string, value: PreferenceRecord[string]): ProblemScreenConfig {
  const isOn = Boolean(value);
  switch (name) {
    case 'use_endgame_recos':
      return { useEndgameRecos: isOn };
    case 'use_tactics_recos':
      return { useTacticsRecos: isOn };
    case 'board_flipping_option':
      // Only a value that converts to 1 puts the player at the top; 0 and 2 both give false.
      return { playerAtTop: Number(value) === 1 };
    case 'continue_on_correct':
      return { continueOnCorrect: isOn };
    case 'continue_on_failed':
      return { continueOnFailed: isOn };
    case 'distraction_free_solving':
      return { distractionFreeSolving: isOn };
    case 'distraction_free_board_size':
      return { distractionFreeBoardSize: String(value) };
    case 'book_try_again_hints':
      // The cast checks nothing at run time, so the stored value passes through unchanged.
      return { showBestMethod: value as BestMoveHint };
    case 'book_disable_study_comments_first_move':
      return { disableStudyCommentsFirstMove: isOn };
    case 'book_disable_study_comments_all_moves':
      return { disableStudyCommentsAllMoves: isOn };
    case 'show_solution_button':
      return { showSolutionButton: isOn };
    case 'hide_solving_clock':
      return { hideClock: Number(value) === 1 };
    // Names that don't concern this screen add nothing to the merge.
    default:
      return {};
  }
}
