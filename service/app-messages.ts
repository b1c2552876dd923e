import { guessMessages } from '../src/analysis/masters/messages.ts';
import { commentMessages } from '../src/board/comments/comment-messages.ts';
import { bookMessages } from '../src/books/book-messages.ts';
import { editorMessages } from '../src/books/editor/editor-messages.ts';
import { jobMessages } from '../src/books/jobs/job-messages.ts';
import type { BackOf, News } from '../src/foundation/net/ask.ts';
import { explorerMessages } from '../src/openings/explorer/explorer-messages.ts';
import { openingMessages } from '../src/openings/opening-messages.ts';
import { repertoireChanges } from '../src/openings/repertoire-changes.ts';
import { playingMessages } from '../src/playing/playing-messages.ts';
import { loopMessages } from '../src/problems/loops/loop-messages.ts';
import { noticeMessages } from '../src/problems/notices/notice-messages.ts';
import { problemMessages } from '../src/problems/problem-messages.ts';
import { tagMessages } from '../src/problems/tags/tag-messages.ts';
import { usernameMessages } from '../src/shell/frame/username-messages.ts';
import { reviewMessages } from '../src/shell/native/review-messages.ts';
import { preferenceMessages } from '../src/shell/preferences/preference-messages.ts';
import { studentMessages } from '../src/shell/preferences/student-messages.ts';
import { usageMessages } from '../src/shell/usage/usage-report.ts';
import { waitingMessages } from '../src/shell/views/waiting-messages.ts';
import { streakMessages } from '../src/stats/achievements/streak-messages.ts';
import { statsMessages } from '../src/stats/messages.ts';
import type { User } from './accounts/accounts.ts';

/** All messages between the app and the service. The service imports these files, so none may need a page. */
export const appMessages = {
  ...guessMessages,
  ...commentMessages,
  ...bookMessages,
  ...editorMessages,
  ...jobMessages,
  ...playingMessages,
  ...loopMessages,
  ...noticeMessages,
  ...problemMessages,
  ...tagMessages,
  ...preferenceMessages,
  ...studentMessages,
  ...reviewMessages,
  ...usageMessages,
  ...usernameMessages,
  ...waitingMessages,
  ...streakMessages,
  ...statsMessages,
  ...explorerMessages,
  ...openingMessages,
  ...repertoireChanges,
};
export type AppMessages = typeof appMessages;

/** What the service may send without being asked: news, and replies that concern others, too. */
export type Told = {
  [Name in keyof AppMessages as AppMessages[Name] extends News ? Name : `${Name}-result`]:
    | BackOf<AppMessages[Name]>
    | (AppMessages[Name] extends News ? never : { errorResult: string });
};

/** Sends such a message to a fixed recipient. */
export type Tell = <Name extends keyof Told>(name: Name, data: Told[Name]) => void;

/** Sends such a message to all connections of a user. */
export type Push = <Name extends keyof Told>(user: User, name: Name, data: Told[Name]) => void;
