import type { Colour } from '../chess/piece.ts';
import { exchange } from '../foundation/net/ask.ts';
import type { RangeRequest } from '../ui/table/websocket-data-source.ts';
import type { HistoryRow } from './history/history-columns.ts';
import type { Mistake, PastAttempt, SessionReply, SetTreeReply } from './panels/panel-records.ts';
import type {
  AfterSetChange,
  AnalysisReply,
  BookRecommendations,
  CheckEndgameRequest,
  CheckEndgameResult,
  MarkResult,
  ProblemRecord,
  ProblemReply,
  SetChange,
} from './records.ts';
import type { AbandonMessage, MarkMessage } from './screen/mark-message.ts';

/** Asks which game a problem was taken from. The names are those in the problem's solution, or empty. */
export interface SourceRequest {
  problemId: number | undefined;
  /** For a problem from one of the user's own games. */
  userGameId?: number;
  whiteName: string;
  blackName: string;
}

/** The game from which a problem was taken. */
export interface SourceGameRecord {
  game_id: number | string;
  /** Names are escaped as in chat addresses. */
  white?: string;
  black?: string;
  elowhite?: number | string;
  eloblack?: number | string;
  /** Seconds since 1970, or a date as PGN writes it. */
  date?: number | string;
  site?: string;
  event?: string;
  /** Its parts are separated by colons. */
  opening_name?: string;
  eco?: string;
  /** "w", "b" or "d". */
  result?: string;
  toMove?: string;
}

/** The reply to a `SourceRequest`. */
export interface ProblemSource {
  problemId?: number;
  sourceGame?: SourceGameRecord;
  /** Whether the game is one of the user's own. */
  userGame?: boolean;
}

/** Which problem to load; -1 is the next one of the set. */
export interface ProblemQuestion {
  problemId?: number;
  /** View the problem without solving it. */
  vo?: boolean;
  /** Resume the problem that is still open. */
  resume?: boolean;
  /** For an endgame that begins at a position. */
  fen?: string;
  /** The set and the difficulty of the screen. Without them, the service takes those of the session. */
  problemSetId?: number | undefined;
  difficulty?: string;
}

/** The result of a problem, or the message that abandons it. */
export interface SentResult extends Partial<MarkMessage>, Partial<Pick<AbandonMessage, 'abandon'>> {
  /** The code of the platform. */
  pl: number;
  /** When the problem ended, in ms. A result from a device that was offline arrives later. */
  at: number;
  /** Where the user was, such as "Europe/Rome". It tells on which day the result counts. */
  timeZone: string | null;
}

interface SetChangeRequest {
  problemType: 'tactic' | 'endgame';
  problemSetId: number | string;
  getNextAfterChange?: boolean;
  retData?: AfterSetChange;
}

/** Asks for books that suit a kind of problems, or a game that was played online. */
interface BookQuestion {
  recoType: string;
  /** The moves of the game. */
  moves?: string[];
  startPosition?: string;
  ourColour?: Colour;
}

/** Messages about problems, their results and their sets. */
export const problemMessages = {
  'get-tactic': exchange<ProblemQuestion, ProblemReply>(),
  'get-endgame': exchange<ProblemQuestion, ProblemReply>(),
  /**
   * Tells the time on the clock of a rated problem, in ms: when the problem appears, and whenever its clock stops or goes
   * on. Before that, the service expects no result, because nobody has seen the problem. The reply says whether the user
   * has finished the problem on another device. Without `used`, the message only asks for that.
   */
  'problem-clock': exchange<{ n: unknown; used?: number | undefined }, { isOver?: boolean }>(),
  /** The engine's lines for a problem. */
  'get-problem-analysis': exchange<ProblemRecord & { pguid: string }, AnalysisReply>({ isEncoded: true }),
  'mark-tactic': exchange<SentResult, MarkResult>({ isEncoded: true }),
  'mark-endgame': exchange<SentResult, MarkResult>({ isEncoded: true }),
  'check-endgame': exchange<CheckEndgameRequest, CheckEndgameResult>(),

  'get-problem-set-tree': exchange<{ problemSetType: number }, SetTreeReply>(),
  'update-problem-set': exchange<SetChangeRequest, SetChange>(),
  'set-problem-difficulty': exchange<{ difficulty: string; problemSetId: number | undefined }, object>(),
  'get-problem-session-data': exchange<{ problemSetId: number; sessionSize: number }, SessionReply>({
    isSentOnce: true,
  }),

  'get-problem-source': exchange<SourceRequest, ProblemSource>(),
  'get-problem-mistakes': exchange<{ problemId: number }, { mistakes: Mistake[] }>(),
  'get-problem-history': exchange<{ problemId: number }, { history: PastAttempt[] }>(),
  /** All attempts of the user, for a table. */
  'get-problems-history': exchange<RangeRequest, { data: HistoryRow[]; totalLength: number }>(),
  /** Takes a faulty problem out of all sets; for moderators only. */
  'disable-problem': exchange<{ problemId: number }, { problemId: number }>(),
  /** Gives 1 to 5 stars to a problem, or to a game of guess the move. */
  'vote-quality': exchange<{ quality: number; targetId: number }, object>(),
  'vote-gtm-quality': exchange<{ quality: number; targetId: number }, object>(),
  'get-book-recos': exchange<BookQuestion, BookRecommendations>(),
};
