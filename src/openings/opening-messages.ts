import { ask, exchange, news } from '../foundation/net/ask.ts';
import { CONNECTION_LOST } from '../foundation/net/requests.ts';
import type { WebSocketClient } from '../foundation/net/socket.ts';
import type { ContainerRecord } from './model/records.ts';
import type { RepertoireSummary } from './model/summary.ts';
import { ANY_CONTAINER, type OneRepertoire } from './repertoire-changes.ts';

/** All repertoires of the user, and which container was current. */
export interface ContainersReply {
  repertoires: ContainerRecord[];
  currentRepContainer?: string;
}

/** The service's reply to moves that were sent to its engine. */
export interface AnalysisReply {
  totalMoves: number;
  /** The moves without an evaluation. */
  numMissingFens: number;
  /** Of these, the moves whose evaluation the engine had ready. */
  alreadyCached?: number;
  actuallyAdded?: number;
  alreadyInQueue?: number;
  /** Moves of the endgame, which the engine leaves out. */
  numIgnoredFens?: number;
  /** How many more moves the user may send today. */
  quotaLeft: number;
}

/** Which repertoires are exported as PGN, and what the export contains. */
export interface PgnExportOptions {
  /** The position key after the first move of a branch; null for whole repertoires. */
  startNode?: string | null;
  exportComments?: boolean;
  exportEvals?: boolean;
  /** Whether to include the moves that lead to the branch. */
  fillToRoot?: boolean;
  addTrainingData?: boolean;
  onlyCurrentRepertoire?: boolean;
  onlyWhiteRepertoires?: boolean;
  onlyBlackRepertoires?: boolean;
}

/** Statistics that the service stored on an earlier day. */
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

/** Addresses a message to all repertoires. */
export const ALL_REPERTOIRES = { ...ANY_CONTAINER, c: 1, vers: 2 };
type AllRepertoires = typeof ALL_REPERTOIRES;

/** Which moves get an engine's evaluation. */
export interface EvalSyncWishes {
  keepExisting: boolean;
  minDepth?: string;
}

/** How many moves got an evaluation, and how deep the engine has searched. */
export interface EvalSync {
  numSynced: number;
  avDepth?: number;
  minDepth?: number;
  maxDepth?: number;
}

/** Which games count, and what happens to statistics that the moves already have. */
export interface ExplorerSyncWishes {
  queryType: string;
  minElo?: string;
  maxElo?: string;
  keepExisting: boolean;
  clearUnmatched: boolean;
}

/** How many moves got statistics, and how many lost them. */
export interface ExplorerSync {
  numSynced: number;
  numCleared?: number;
}

/** The app's requests about a user's repertoires. */
export const openingMessages = {
  /** Another device of the user has changed the repertoires, or what was learnt. */
  'repertoires-changed': news(),
  /** Asks whether another device has done so since a time, in ms. */
  'ot-have-changed': exchange<{ since: number }, { haveChanged: boolean }>({ isSentOnce: true }),
  /** Sent by `requestContainers`, which repeats it after a lost reply. */
  'ot-get-repertoire-containers': exchange<AllRepertoires, ContainersReply>({ isSentOnce: true }),
  'ot-get-repertoires-as-pgn': exchange<Partial<OneRepertoire> & PgnExportOptions, { pgnString: string }>(),
  'ot-add-stats-row': exchange<SentSummary, object>({ isSentOnce: true }),
  /** Gets the statistics of earlier days, the oldest first. The id -1 stands for all repertoires together. */
  'ot-get-history-data': exchange<OneRepertoire, { history: StatsSnapshot[] }>(),
  /** Sends moves to the service's engine. */
  'ot-analyse-moves': exchange<OneRepertoire & { moveIds: number[]; tzOffset: number }, AnalysisReply>({
    isSentOnce: true,
  }),
  /** Adds the evaluations that the service knows. Rejects with "too-fast" if sent too often. */
  'ot-sync-evals': exchange<AllRepertoires & EvalSyncWishes, EvalSync>({ isSentOnce: true }),
  /** Adds the explorer's statistics. Rejects with "too-fast" if sent too often. */
  'ot-sync-op-ex': exchange<AllRepertoires & ExplorerSyncWishes, ExplorerSync>({ isSentOnce: true }),
  /** Deletes the user's comments on all repertoires. */
  'ot-delete-all-comments': exchange<object, object>({ isSentOnce: true }),
};

/** Requests all repertoires, after `changes` has sent everything that is left. Repeats this after a lost reply. */
export async function requestContainers(
  socket: WebSocketClient,
  changes?: { catchUp(): Promise<void> | undefined },
): Promise<ContainersReply> {
  for (;;) {
    const caughtUp = changes?.catchUp();
    if (caughtUp !== undefined) await caughtUp; // even awaiting undefined would delay the request
    try {
      return await ask(socket, openingMessages, 'ot-get-repertoire-containers', ALL_REPERTOIRES);
    } catch (error) {
      if ((error as Error).message !== CONNECTION_LOST) throw error;
    }
  }
}
