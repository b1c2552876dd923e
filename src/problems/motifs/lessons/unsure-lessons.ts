import { english } from '../../../foundation/i18n/english.ts';
import { type Lessons, NO_EXAMPLE } from '../lesson.ts';

/** Motifs that are still undecided, and not shown. */
export const UNSURE_LESSONS: Lessons = {
  'Attacking f7/f2': {
    about: english('At the start of a game only the king protects f7 and f2.'),
    examples: [NO_EXAMPLE],
  },
  'Protected Attacker': {
    about: english("An attacker can't be driven away because another piece protects it."),
    examples: [NO_EXAMPLE],
  },
  Indefensibility: {
    about: english('There is a threat, and no move meets it.'),
    examples: [NO_EXAMPLE],
  },
  'King Chase Mate': {
    about: english('The king is chased across the board and mated.'),
    examples: [NO_EXAMPLE],
  },
  Underrated: {
    about: english('The problem is harder than its rating says.'),
    examples: [NO_EXAMPLE],
  },
};
