import { exchange } from '../../foundation/net/ask.ts';
import { QUEUE_ID } from '../../foundation/net/requests.ts';
import type { RangeRequest } from '../../ui/table/websocket-data-source.ts';
import type { OpeningName } from '../names/opening-names.ts';
import type { ExplorerRow } from './explorer-rows.ts';

/** Requests about the moves and openings in the service's games. */
export const explorerMessages = {
  /** The moves that were played from a position, and how the games ended. Its `filterData` is an `ExplorerQuery`. */
  'get-opening-explorer-data': exchange<Partial<RangeRequest>, { data: ExplorerRow[]; totalLength: number }>({
    id: QUEUE_ID,
  }),
  /** The last opening that a line goes through, if any. */
  'get-opening-from-moves': exchange<{ moves: readonly string[] }, { result?: OpeningName | null }>(),
};
