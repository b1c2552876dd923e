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

/** What is asked for by `askForWork`. */
interface BookWork extends OneBook {
  requestId?: string;
}

interface Reader {
  username: string;
}

const WORK = { id: 'requestId' } as const;

/** What the service does with a whole book. */
export const jobMessages = {
  'create-book': exchange<BookSource, CreatedBook>({ isSentOnce: true }),
  /** Makes new content for a book, which its editor puts in the place of the old. */
  'reimport-book': exchange<BookSource & OneBook, Pick<CreatedBook, 'doc' | 'attrs'>>({ isSentOnce: true }),
  /** Changes only the settings that are sent. All who write the book are told. */
  'edit-book-settings': exchange<BookWork & BookSettings, SettingsReply>(WORK),

  'analyse-book-problems': exchange<BookWork & CheckRequest, CheckReply>(WORK),
  'analyse-book-problems-progress': news<QualityAnalysisProgress>(),
  /** The check itself then answers with what it has found. */
  'stop-book-analysis': exchange<OneBook, object>(),
  /** Makes problems of the service out of those of a book. */
  'import-book-problems': exchange<BookWork, ProblemImportReport & QuotaFigures>(WORK),
  /** Offers the marked games of a book for guessing. */
  'import-gtm-games-from-book': exchange<BookWork, GtmImportReport & QuotaFigures>(WORK),
  'import-book-gtm-progress': news<GtmImportProgress>(),

  'fill-book-stats': exchange<BookWork, { stats: BookStatsRecord }>(WORK),
  'export-book-pgn': exchange<BookWork & { title: string }, BookPgnReply>(WORK),
  'publish-request': exchange<BookWork & PublishForm, Required<PublishForm>>(WORK),
  /** Gives a book to a student. */
  'give-book': exchange<BookWork & Reader, Reader>(WORK),
  /** Lets somebody write a book, too. */
  'invite-to-book': exchange<Reader & { docId: BookId; requestId?: string }, Reader>(WORK),
};

/** Takes the answers and news of a name as long as the editor stands. */
export function hearWork<Name extends keyof typeof jobMessages>(
  { socket, life }: JobHost,
  name: Name,
  take: Parameters<typeof hear<typeof jobMessages, Name>>[3],
): void {
  hear(socket, jobMessages, name, take, life);
}

/**
 * Asks for work on a whole book. Its answer goes to whoever hears it. When that is lost with the connection, the request
 * is sent again; by its id the service knows that the work has been done, or is under way. Gives this id, which the answer
 * repeats.
 */
export function askForWork<Name extends keyof typeof jobMessages>(
  socket: WebSocketClient,
  name: Name,
  data: SentOf<(typeof jobMessages)[Name]>,
): string {
  const requestId = randomTimeId();
  ask(socket, jobMessages, name, { ...data, requestId }).catch(() => {
    // Whoever hears the answer tells the user of a refusal.
  });
  return requestId;
}
