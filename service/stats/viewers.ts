/** Who looks at a user's statistics, seen from him. */
export type Viewer = 'self' | 'coach' | 'other';

/** Views, panels, and the sources of their rows, that tell how a user works and not how he plays. */
const FOR_COACHES = [
  ...['books', 'bookProblemAttempts', 'repertoires', 'openingRepertoiresSummary'],
  ...['achievements', 'activity'],
];
const FOR_HIMSELF = ['students', 'studentsList', 'studentTargets'];

/** Whether somebody may see a view or a panel of a user, or a source of rows. */
export function maySee(viewer: Viewer, name: string): boolean {
  return viewer === 'self' || !(FOR_HIMSELF.includes(name) || (viewer === 'other' && FOR_COACHES.includes(name)));
}
