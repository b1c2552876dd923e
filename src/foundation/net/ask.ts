import { nextQueueId } from '../util/ids.ts';
import { onMessage } from './element-socket.ts';
import { QUEUE_ID, type RequestError } from './requests.ts';
import type { WebSocketClient } from './socket.ts';

/** How one message is exchanged. By default, it is sent again if its reply is lost with the connection. */
interface Terms {
  /**
   * The field by which a reply names its request. A newer request with the same value in this field fails the older one.
   *
   * By default, each request gets an id of its own. Replies without any id answer the requests in their order. Set
   * `QUEUE_ID` if tables send the same message, because their replies lack that id.
   */
  readonly id?: string;
  /** The reply's name; the message's name with "-result" when left out. */
  readonly reply?: string;
  /**
   * The message fails with `CONNECTION_LOST` if its reply is lost. For a change that must not reach the service twice, and
   * for a question that the app asks at each new connection anyway.
   */
  readonly isSentOnce?: true;
  /**
   * The error code by which the service refuses a change that it has already made. If a message that was sent again
   * gets it, `ask` reports success. Several codes if they depend on the change.
   */
  readonly doneCode?: string | readonly string[];
  /** The data are sent encoded; see `encodePayload`. */
  readonly isEncoded?: true;
}

/** A message that the app sends, with the types of its fields and of the reply's. */
export interface Exchange<Sent extends object = object, Back extends object = object> extends Terms {
  /** Only carries the types: it is never set. */
  readonly fields?: { sent: Sent; back: Back };
}

/** A message that the service sends by itself. */
export interface News<Data extends object = object> {
  readonly isNews: true;
  /** Only carries the type: it is never set. */
  readonly fields?: { back: Data };
}

/** Messages by name. The app sends them by such a table, and the compiler checks the service's answers against it. */
export type Messages = Record<string, Exchange | News>;
export type SentOf<Message> = Message extends Exchange<infer Sent, object> ? Sent : never;
export type BackOf<Message> = Message extends { fields?: { back: infer Back } } ? Back : never;

/** Declares a message that the app sends, for a `Messages` table. */
export const exchange = <Sent extends object, Back extends object = object>(terms: Terms = {}): Exchange<Sent, Back> =>
  terms;

/** Declares a message that the service sends by itself, for a `Messages` table. */
export const news = <Data extends object>(): News<Data> => ({ isNews: true });

type Name<Table> = string & keyof Table;

/** The part of the connection that `ask` needs. */
export type Asker = Pick<WebSocketClient, 'sendQueuedPromise' | 'watchFor'>;

/**
 * Sends a request and resolves with the reply. A refusal rejects with the service's error code as the message. If the
 * connection falls silent meanwhile, it is replaced. A request whose reply is lost is only sent again if `isWanted`
 * returns true.
 */
export function ask<Table extends Messages, Asked extends Name<Table>>(
  socket: Asker,
  table: Table,
  name: Asked,
  data: SentOf<Table[Asked]>,
  isWanted = () => true,
): Promise<BackOf<Table[Asked]>> {
  type Reply = BackOf<Table[Asked]>;
  const { id, isSentOnce, doneCode, isEncoded } = table[name] as Terms;
  const replyName = replyTo(table, name);
  let isRepeated = false;
  const whenLost = () => {
    if (isSentOnce || !isWanted()) return false;
    isRepeated = true;
    socket.watchFor(replyName);
    return true;
  };
  const fields = { ...data, [QUEUE_ID]: nextQueueId() };
  const options = { whenLost, isEncoded, isIdOptional: !id };
  const reply = socket.sendQueuedPromise<Reply>(fields, name, 0, replyName, id, options);
  socket.watchFor(replyName);
  return reply.catch((error: RequestError) => {
    if (isRepeated && [doneCode].flat().includes(error.message)) return {} as Reply;
    throw error;
  });
}

/** Sends a request like `ask`. The reply, or the refusal, goes to those who `hear` it. */
export function tell<Table extends Messages, Told extends Name<Table>>(
  socket: Asker,
  table: Table,
  name: Told,
  data: SentOf<Table[Told]>,
): void {
  ask(socket, table, name, data).catch(() => {});
}

/** Sends a message that has no reply. It may get lost. */
export function report<Table extends Messages, Reported extends Name<Table>>(
  socket: Pick<WebSocketClient, 'send'>,
  _table: Table,
  name: Reported,
  data: SentOf<Table[Reported]>,
): void {
  socket.send({ eventName: name, data });
}

/**
 * Calls `take` with each message or reply of that name until `life` ends. A refusal has an `errorResult`, and may lack
 * all other fields.
 */
export function hear<Table extends Messages, Heard extends Name<Table>>(
  socket: WebSocketClient,
  table: Table,
  name: Heard,
  take: (data: BackOf<Table[Heard]> & { errorResult?: string }) => void,
  life: AbortSignal,
): void {
  onMessage(socket, replyTo(table, name), take, life);
}

/** The names of a message and of its reply. */
export function namesOf<Table extends Messages>(table: Table, name: Name<Table>): [request: string, result: string] {
  return [name, replyTo(table, name)];
}

/** The name of a message's reply. A message that the service sends by itself has only its own. */
export function replyTo(table: Messages, name: string): string {
  const message = table[name];
  if (message && 'isNews' in message) return name;
  return (message as Terms | undefined)?.reply ?? `${name}-result`;
}
