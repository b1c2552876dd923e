/** Who is looking at a user's statistics. */
export type Viewer = 'self' | 'coach' | 'other';

/** The views, panels and sources of rows that tell how a user works, and not how well they play. */
const FOR_COACHES = [
  ...['books', 'bookProblemAttempts', 'repertoires', 'openingRepertoiresSummary'],
  ...['achievements', 'activity'],
];
/** Those about the students of a user. */
const FOR_SELF = ['students', 'studentsList', 'studentAchievements', 'studentTargets'];

/** Whether somebody may see a view, a panel or a source of rows of a user. */
export function maySee(viewer: Viewer, name: string): boolean {
  return viewer === 'self' || !(FOR_SELF.includes(name) || (viewer === 'other' && FOR_COACHES.includes(name)));
}
