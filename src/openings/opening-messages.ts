import { ask, exchange } from '../foundation/net/ask.ts';
import { CONNECTION_LOST, QUEUE_ID } from '../foundation/net/requests.ts';
import type { WebSocketClient } from '../foundation/net/socket.ts';
import type { ContainerRecord } from './model/records.ts';
import type { RepertoireSummary } from './model/summary.ts';
import { ANY_CONTAINER, type OneRepertoire } from './repertoire-changes.ts';

/** All repertoires of the user, and which container was current. */
export interface ContainersReply {
  repertoires: ContainerRecord[];
  currentRepContainer?: string;
}

/** What the server says about moves that were given to its engine. */
export interface AnalysisReply {
  totalMoves: number;
  /** Those without an evaluation. */
  numMissingFens: number;
  /** Of these, those whose evaluation the engine had ready. */
  alreadyCached?: number;
  actuallyAdded?: number;
  alreadyInQueue?: number;
  /** Moves of the endgame, which it leaves out. */
  numIgnoredFens?: number;
  /** How many more moves it takes today. */
  quotaLeft: number;
}

/** Which repertoires are exported as PGN, and with what. */
export interface PgnExportOptions {
  /** The position key after the first move of a branch; null for whole repertoires. */
  startNode?: string | null;
  exportComments?: boolean;
  exportEvals?: boolean;
  /** Also the moves that lead to the branch. */
  fillToRoot?: boolean;
  addTrainingData?: boolean;
  onlyCurrentRepertoire?: boolean;
  onlyWhiteRepertoires?: boolean;
  onlyBlackRepertoires?: boolean;
}

/** What the server has kept of an earlier day. */
export interface StatsSnapshot {
  /** In ms. */
  timestamp: number;
  stats: Pick<RepertoireSummary, 'globalSummary'>;
}

/** The present figures, for the charts of progress. */
interface SentSummary {
  stats: {
    globalSummary: RepertoireSummary['globalSummary'];
    repSummaries: (RepertoireSummary['repSummaries'][number] & { repertoireId: string })[];
  };
}

/** Says that all repertoires are meant. */
export const ALL_REPERTOIRES = { ...ANY_CONTAINER, c: 1, vers: 2 };
type AllRepertoires = typeof ALL_REPERTOIRES;

/** Which moves get an engine's evaluation. */
export interface EvalSyncWishes {
  keepExisting: boolean;
  minDepth?: string;
}

/** How many moves got one, and how deep the engine had looked. */
export interface EvalSync {
  numSynced: number;
  avDepth?: number;
  minDepth?: number;
  maxDepth?: number;
}

/** Which games count, and what becomes of statistics that the moves have. */
export interface ExplorerSyncWishes {
  queryType: string;
  minElo?: string;
  maxElo?: string;
  keepExisting: boolean;
  clearUnmatched: boolean;
}

/** How many moves got statistics, and how many lost theirs. */
export interface ExplorerSync {
  numSynced: number;
  numCleared?: number;
}

/** What the app asks about a user's repertoires, and has the service do with them. */
export const openingMessages = {
  /** `requestContainers` asks it, and after a lost reply asks again itself. */
  'ot-get-repertoire-containers': exchange<AllRepertoires, ContainersReply>({ isSentOnce: true }),
  'ot-get-repertoires-as-pgn': exchange<Partial<OneRepertoire> & PgnExportOptions, { pgnString: string }>({
    id: QUEUE_ID,
  }),
  'ot-add-stats-row': exchange<SentSummary, object>({ isSentOnce: true }),
  /** The oldest first. The history of all repertoires together has the id -1. */
  'ot-get-history-data': exchange<OneRepertoire, { history: StatsSnapshot[] }>({ id: QUEUE_ID }),
  /** Has the engine judge moves. */
  'ot-analyse-moves': exchange<OneRepertoire & { moveIds: number[]; tzOffset: number }, AnalysisReply>({
    id: QUEUE_ID,
    isSentOnce: true,
  }),
  /** Adds the evaluations that the service knows. Fails with "too-fast" when asked too often; so does the next. */
  'ot-sync-evals': exchange<AllRepertoires & EvalSyncWishes, EvalSync>({ isSentOnce: true }),
  /** Adds statistics of the explorer. */
  'ot-sync-op-ex': exchange<AllRepertoires & ExplorerSyncWishes, ExplorerSync>({ isSentOnce: true }),
  /** Deletes those that the user has written, on all repertoires. */
  'ot-delete-all-comments': exchange<object, object>({ id: QUEUE_ID, isSentOnce: true }),
};

/** Asks for all repertoires, each time after waiting for what `changes` may still have to say about them. */
export async function requestContainers(
  socket: WebSocketClient,
  changes?: { catchUp(): Promise<void> | undefined },
): Promise<ContainersReply> {
  for (;;) {
    const caughtUp = changes?.catchUp();
    if (caughtUp !== undefined) await caughtUp; // otherwise the question leaves at once, while the screen is being made
    try {
      return await ask(socket, openingMessages, 'ot-get-repertoire-containers', ALL_REPERTOIRES);
    } catch (error) {
      if ((error as Error).message !== CONNECTION_LOST) throw error;
    }
  }
}
