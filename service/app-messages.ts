import type { guessMessages } from '../src/analysis/masters/messages.ts';
import type { commentMessages } from '../src/board/comments/comment-messages.ts';
import type { bookMessages } from '../src/books/book-messages.ts';
import type { editorMessages } from '../src/books/editor/editor-messages.ts';
import type { jobMessages } from '../src/books/jobs/job-messages.ts';
import type { BackOf, News } from '../src/foundation/net/ask.ts';
import type { explorerMessages } from '../src/openings/explorer/explorer-messages.ts';
import type { openingMessages } from '../src/openings/opening-messages.ts';
import type { repertoireChanges } from '../src/openings/repertoire-changes.ts';
import type { playingMessages } from '../src/playing/playing-messages.ts';
import type { loopMessages } from '../src/problems/loops/loop-messages.ts';
import type { noticeMessages } from '../src/problems/notices/notice-messages.ts';
import type { problemMessages } from '../src/problems/problem-messages.ts';
import type { tagMessages } from '../src/problems/tags/tag-messages.ts';
import type { preferenceMessages } from '../src/shell/preferences/preference-messages.ts';
import type { studentMessages } from '../src/shell/preferences/student-messages.ts';
import type { usageMessages } from '../src/shell/usage/usage-report.ts';
import type { streakMessages } from '../src/stats/achievements/achievement-streak.ts';
import type { statsMessages } from '../src/stats/messages.ts';
import type { User } from './accounts/accounts.ts';

/** All that the app and the service say to each other, family by family. */
export type AppMessages = typeof guessMessages &
  typeof commentMessages &
  typeof bookMessages &
  typeof editorMessages &
  typeof jobMessages &
  typeof playingMessages &
  typeof loopMessages &
  typeof noticeMessages &
  typeof problemMessages &
  typeof tagMessages &
  typeof preferenceMessages &
  typeof studentMessages &
  typeof usageMessages &
  typeof streakMessages &
  typeof statsMessages &
  typeof explorerMessages &
  typeof openingMessages &
  typeof repertoireChanges;

/** What the service may tell without being asked: news, and replies that concern others, too. */
export type Told = {
  [Name in keyof AppMessages as AppMessages[Name] extends News ? Name : `${Name}-result`]: BackOf<AppMessages[Name]>;
};

/** Tells it, to somebody who is known already. */
export type Tell = <Name extends keyof Told>(name: Name, data: Told[Name]) => void;

/** Tells it to all connections of a user. */
export type Push = <Name extends keyof Told>(user: User, name: Name, data: Told[Name]) => void;
