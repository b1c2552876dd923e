import type { MoveEval } from '../chess/evaluation.ts';
import type { BoardAnnotationsJson } from '../chess/marks.ts';
import { ask, type BackOf, exchange, type SentOf } from '../foundation/net/ask.ts';
import { QUEUE_ID } from '../foundation/net/requests.ts';
import type { WebSocketClient } from '../foundation/net/socket.ts';
import type { MoveReference } from './control/move-references.ts';
import type { CommentRecord } from './model/game-import.ts';
import type { RepertoirePositionNode } from './model/position-node.ts';
import type { AddedMove, ImportReply, SentMove, SentPosition } from './model/records.ts';

/** Which repertoire is meant. */
export interface OneRepertoire {
  repertoireId: number | undefined;
}

/** A move as it is added to a repertoire. */
interface AddedMoveRecord extends OneRepertoire {
  /** The position key before it. */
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
  /** The ids of stored moves that its games have, too: others may be deleted by now. Older imports don't tell. */
  brought?: readonly number[];
  comments: readonly CommentRecord[];
  isPrivate: boolean;
}

/** A new repertoire. Without a FEN it starts at the initial position. */
interface NewRepertoire {
  name: string;
  colour: 'w' | 'b';
  createFen: string | null;
}

/** What was learnt of some moves. */
interface LearningReport extends LearningUpdate {
  moves: SentMove[];
}

/** What a message about learning data says besides the moves. */
export interface LearningUpdate {
  /** The repertoire's id; nothing for a view of all repertoires of a colour. */
  rid?: number | undefined;
  /** The answer that changed the data. */
  correct?: boolean;
  /** The position key up to which the repertoire was reviewed. */
  uptoFen?: string | undefined;
}

const change = <Sent extends object, Back extends object = object>() => exchange<Sent, Back>({ id: QUEUE_ID });

/** What the app changes in a user's repertoires. All may reach the service twice. */
export const repertoireChanges = {
  'ot-create-repertoire': change<NewRepertoire, { repertoireId?: number; result?: unknown }>(),
  'ot-delete-repertoire': change<OneRepertoire>(),
  'ot-rename-repertoire': change<OneRepertoire & { newName: string }>(),
  'ot-add-shortcut': change<OneRepertoire & { name: string; folderName: string | null; fen: string }>(),
  'ot-delete-shortcut': change<OneRepertoire & { fen: string; name: string }>(),
  'ot-rename-shortcut': change<OneRepertoire & { fen: string; newName: string; oldName: string }>(),
  'ot-add-move': change<AddedMoveRecord, AddedMove>(),
  'ot-add-positions': change<SentImport, ImportReply>(),
  'ot-update-nags': change<{ moveId: MoveReference; nags: number[] }>(),
  'ot-update-eval': change<{ moveId: MoveReference; eval: MoveEval }>(),
  'ot-update-move-board-annotations': change<{
    moveId: MoveReference;
    annotations: BoardAnnotationsJson | null;
  }>(),
  'ot-disable-enable-moves': change<OneRepertoire & { moveIds: MoveReference[]; disable: boolean }>(),
  'ot-remove-moves': change<
    OneRepertoire & { moveIds: MoveReference[]; removedShortCuts: { shortLabel: string; shortFen: string }[] }
  >(),
  'ot-update-position-move-order': change<OneRepertoire & { repNode: RepertoirePositionNode }>(),
  'ot-update-learning-data': change<LearningReport>(),
};

type Changes = typeof repertoireChanges;
export type ChangeName = keyof Changes;

/** Brings changes to the service, and gives its replies. */
export interface ChangeCarrier {
  send<Name extends ChangeName>(name: Name, change: SentOf<Changes[Name]>): Promise<BackOf<Changes[Name]>>;
}

/** The service looks for a repertoire in all containers when none is named. */
export const ANY_CONTAINER = { containerName: null };

/** Carries what nobody wants any more once the app has ended. All else goes through a `ChangeSender`. */
export function forNow(socket: WebSocketClient): ChangeCarrier {
  return { send: (name, change) => ask(socket, repertoireChanges, name, { ...ANY_CONTAINER, ...change }) };
}
