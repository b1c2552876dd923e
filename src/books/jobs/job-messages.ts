import { ask, exchange, hear, news, type SentOf } from '../../foundation/net/ask.ts';
import type { WebSocketClient } from '../../foundation/net/socket.ts';
import { randomTimeId } from '../../foundation/util/ids.ts';
import type { BookId, BookSettings, CreatedBook, OneBook } from '../contracts.ts';
import type { JobHost } from './job-host.ts';
import type {
  BookPgnReply,
  BookSource,
  BookStatsRecord,
  CheckReply,
  CheckRequest,
  GtmImportProgress,
  GtmImportReport,
  ProblemImportReport,
  PublishForm,
  QualityAnalysisProgress,
  QuotaFigures,
  SettingsReply,
} from './records.ts';

/** A request for `askForWork`. */
interface BookWork extends OneBook {
  requestId?: string;
}

interface Reader {
  username: string;
}

const WORK = { id: 'requestId' } as const;

/** The messages for work on a whole book. */
export const jobMessages = {
  'create-book': exchange<BookSource, CreatedBook>({ isSentOnce: true }),
  /** Makes new content for a book. The editor replaces the old content by it. */
  'reimport-book': exchange<BookSource & OneBook, Pick<CreatedBook, 'doc' | 'attrs'>>({ isSentOnce: true }),
  /** Changes only the settings that are sent. All authors of the book get the reply. */
  'edit-book-settings': exchange<BookWork & BookSettings, SettingsReply>(WORK),

  'analyse-book-problems': exchange<BookWork & CheckRequest, CheckReply>(WORK),
  'analyse-book-problems-progress': news<QualityAnalysisProgress>(),
  /** The request for the check then gets its reply, with what was found so far. */
  'stop-book-analysis': exchange<OneBook, object>({ doneCode: 'noAnalysisInProgress' }),
  /** Imports the problems of a book into the service. */
  'import-book-problems': exchange<BookWork, ProblemImportReport & QuotaFigures>(WORK),
  /** Imports the marked games of a book into "guess the move". */
  'import-gtm-games-from-book': exchange<BookWork, GtmImportReport & QuotaFigures>(WORK),
  'import-book-gtm-progress': news<GtmImportProgress>(),

  'fill-book-stats': exchange<BookWork, { stats: BookStatsRecord }>(WORK),
  'export-book-pgn': exchange<BookWork & { title: string }, BookPgnReply>(WORK),
  'publish-request': exchange<BookWork & PublishForm, Required<PublishForm>>(WORK),
  /** Gives a book to a student. */
  'give-book': exchange<BookWork & Reader, Reader>(WORK),
  /** Invites somebody to write the book, too. */
  'invite-to-book': exchange<Reader & { docId: BookId; requestId?: string }, Reader>(WORK),
};

/** Calls `take` for each reply or news with this name, until the editor is destroyed. */
export function hearWork<Name extends keyof typeof jobMessages>(
  { socket, life }: JobHost,
  name: Name,
  take: Parameters<typeof hear<typeof jobMessages, Name>>[3],
): void {
  hear(socket, jobMessages, name, take, life);
}

/**
 * Requests work on a whole book. The reply goes to the listeners of `hearWork`. If it is lost with the connection, the
 * request is sent again: by its id, the service knows that the work has been done or is in progress. Returns this id,
 * which the reply repeats. With the id of another page's request, this page gets the same reply.
 */
export function askForWork<Name extends keyof typeof jobMessages>(
  socket: WebSocketClient,
  name: Name,
  data: SentOf<(typeof jobMessages)[Name]>,
): string {
  const { requestId = randomTimeId() } = data as BookWork;
  ask(socket, jobMessages, name, { ...data, requestId }).catch(() => {
    // The listeners get refusals, too, and tell the user.
  });
  return requestId;
}
