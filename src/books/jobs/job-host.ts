import type { WebSocketClient } from '../../foundation/net/socket.ts';
import type { BookId, BookSettings } from '../contracts.ts';
import type { BookPlaces } from './records.ts';

/** The book that is worked on, and its editor. */
export interface JobHost {
  socket: WebSocketClient;
  life: AbortSignal;
  screen: BookPlaces & Element;
  getBookId(): BookId;
  getSettings(): BookSettings;
  setSettings(settings: BookSettings): void;
}
