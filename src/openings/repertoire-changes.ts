import type { MoveEval } from '../chess/evaluation.ts';
import type { BoardAnnotationsJson } from '../chess/marks.ts';
import { ask, type BackOf, exchange, type SentOf } from '../foundation/net/ask.ts';
import type { WebSocketClient } from '../foundation/net/socket.ts';
import type { MoveReference } from './control/move-references.ts';
import type { CommentRecord } from './model/game-import.ts';
import type { RepertoirePositionNode } from './model/position-node.ts';
import type { AddedMove, ImportReply, SentMove, SentPosition } from './model/records.ts';

/** The limit for the names of repertoires, shortcuts and their folders. */
export const MAX_NAME_LENGTH = 200;

/** Names a repertoire in a message. */
export interface OneRepertoire {
  repertoireId: number | undefined;
}

/** A move as it is added to a repertoire. */
interface AddedMoveRecord extends OneRepertoire {
  /** The position key before the move. */
  fen: string;
  lalg: string;
  eval: MoveEval | undefined;
  nags: number[] | null;
  banno: BoardAnnotationsJson | null;
  orderNum: number;
  disabled: boolean;
}

/** All positions of a repertoire after an import, and the comments that came with it. */
export interface SentImport extends OneRepertoire {
  positions: readonly SentPosition[];
  /** The repertoire's name in `positions`. Another device may have renamed it. Older versions of the app don't send it. */
  name?: string;
  /**
   * The ids of stored moves that the imported games contain. The service ignores other stored moves, which may have
   * been deleted meanwhile. If undefined, it takes all moves.
   */
  brought?: readonly number[];
  comments: readonly CommentRecord[];
  isPrivate: boolean;
}

/** The new order of the moves in a position. */
interface MoveOrder extends OneRepertoire {
  /** All moves of the position, also those of other repertoires. */
  repNode: RepertoirePositionNode;
  /**
   * The moves that the repertoire had there, as long algebraic text. If the service gets the message again, it may have
   * newer ones, which stay behind these. Older versions of the app don't send it.
   */
  order?: readonly string[];
}

/** A new repertoire. Without a FEN it starts at the initial position. */
interface NewRepertoire {
  name: string;
  colour: 'w' | 'b';
  createFen: string | null;
}

/** The learning data of some moves. */
interface LearningReport extends LearningUpdate {
  moves: SentMove[];
}

/** How far a repertoire was reviewed in order. */
export interface ReviewPlace {
  /** The position key before the move reviewed last. */
  uptoFen?: string | undefined;
  /** That move. Older versions of the app don't store it. */
  uptoMove?: string | undefined;
}

/** What a message about learning data says besides the moves. */
export interface LearningUpdate extends ReviewPlace {
  /** The repertoire's id; undefined for a view of all repertoires of a colour. */
  rid?: number | undefined;
  /** Whether the answer that changed the data was correct. */
  correct?: boolean;
}

/** The app's changes to a user's repertoires. The service may get each of them twice. */
export const repertoireChanges = {
  'ot-create-repertoire': exchange<NewRepertoire, { repertoireId?: number; result?: unknown }>(),
  'ot-delete-repertoire': exchange<OneRepertoire>(),
  'ot-rename-repertoire': exchange<OneRepertoire & { newName: string }>(),
  'ot-add-shortcut': exchange<OneRepertoire & { name: string; folderName: string | null; fen: string }>(),
  'ot-delete-shortcut': exchange<OneRepertoire & { fen: string; name: string }>(),
  'ot-rename-shortcut': exchange<OneRepertoire & { fen: string; newName: string; oldName: string }>(),
  'ot-add-move': exchange<AddedMoveRecord, AddedMove>(),
  'ot-add-positions': exchange<SentImport, ImportReply>(),
  'ot-update-nags': exchange<{ moveId: MoveReference; nags: number[] }>(),
  'ot-update-eval': exchange<{ moveId: MoveReference; eval: MoveEval }>(),
  'ot-update-move-board-annotations': exchange<{
    moveId: MoveReference;
    annotations: BoardAnnotationsJson | null;
  }>(),
  'ot-disable-enable-moves': exchange<OneRepertoire & { moveIds: MoveReference[]; disable: boolean }>(),
  'ot-remove-moves': exchange<
    OneRepertoire & { moveIds: MoveReference[]; removedShortCuts: { shortLabel: string; shortFen: string }[] }
  >(),
  'ot-update-position-move-order': exchange<MoveOrder>(),
  'ot-update-learning-data': exchange<LearningReport>(),
};

type Changes = typeof repertoireChanges;
export type ChangeName = keyof Changes;
/** What the app sends for a change. */
export type SentChange<Name extends ChangeName = ChangeName> = SentOf<Changes[Name]>;

/** Sends changes to the service, and resolves with its replies. */
export interface ChangeCarrier {
  send<Name extends ChangeName>(name: Name, change: SentChange<Name>): Promise<BackOf<Changes[Name]>>;
}

/** The service looks for a repertoire in all containers when none is named. */
export const ANY_CONTAINER = { containerName: null };

/** Sends changes that needn't outlast the app. All others go through a `ChangeSender`. */
export function unstoredCarrier(socket: WebSocketClient): ChangeCarrier {
  return { send: (name, change) => ask(socket, repertoireChanges, name, { ...ANY_CONTAINER, ...change }) };
}
