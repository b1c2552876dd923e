/** The rated sets of endgames, by their rating types. */
export const ENDGAME_MODES = { theory: 789, practice: 790, benchmark: 128803 } as const;

/** The rated sets of tactics, by their rating types. */
export const TACTIC_MODES = { blitz: 0, standard: 1, mixed: 40692 } as const;

/** Whether a set is one of the rated sets above. */
export const isRatedSet = (id: number | undefined): boolean =>
  Object.values({ ...TACTIC_MODES, ...ENDGAME_MODES }).some((rated) => rated === id);
