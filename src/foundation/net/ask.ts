import { nextQueueId } from '../util/ids.ts';
import { onMessage } from './element-socket.ts';
import { askUntilAnswered, changeOnce, failWhenLost, watchCarrier } from './lost-requests.ts';
import { QUEUE_ID } from './requests.ts';
import type { WebSocketClient } from './socket.ts';

/** How the app and the service deal with one message. Unless told otherwise, it is asked again after a lost reply. */
interface Terms {
  /**
   * The field by which the service tells which question it answers, so that several can be on their way. A newer question
   * with the same value there, or without such a field with the same name, fails the older.
   */
  readonly id?: string;
  /** The reply's name, when it is not the message's own with "-result". */
  readonly reply?: string;
  /** It mustn't reach the service twice: a question whose reply is lost fails with `CONNECTION_LOST`. */
  readonly isSentOnce?: true;
  /** It changes something once. Sent again after a lost reply, it is refused with this code, and counts as done. */
  readonly doneCode?: string;
  /** The user waits for the reply: a connection that says nothing meanwhile is replaced. */
  readonly isWatched?: true;
  /** The fields travel encoded. */
  readonly isEncoded?: true;
  /** What is only told is told again after a reconnect, every so many ms until its reply has come. */
  readonly patience?: number;
}

/** A message with the fields that are sent, and those that come back. */
export interface Exchange<Sent extends object = object, Back extends object = object> extends Terms {
  /** Only the compiler reads it. */
  readonly fields?: { sent: Sent; back: Back };
}

/** What the service tells unasked. */
export interface News<Data extends object = object> {
  readonly isNews: true;
  /** Only the compiler reads it. */
  readonly fields?: { back: Data };
}

/** A family of messages by their names. The app asks by such a table, and the service's answers are checked against it. */
export type Messages = Record<string, Exchange | News>;
export type SentOf<Message> = Message extends Exchange<infer Sent, object> ? Sent : never;
export type BackOf<Message> = Message extends { fields?: { back: infer Back } } ? Back : never;

/** A line of a table. */
export const exchange = <Sent extends object, Back extends object>(terms: Terms = {}): Exchange<Sent, Back> => terms;

/** A line of a table: the service tells this unasked. */
export const news = <Data extends object>(): News<Data> => ({ isNews: true });

type Name<Table> = string & keyof Table;

/** What telling needs of the shared connection. */
export type Teller = Pick<WebSocketClient, 'send' | 'watchFor' | 'getCarrierId' | 'getConnectId'>;

/** Asks the service. Fails with its code as the error's message. */
export function ask<Table extends Messages, Asked extends Name<Table>>(
  socket: WebSocketClient,
  table: Table,
  name: Asked,
  data: SentOf<Table[Asked]>,
): Promise<BackOf<Table[Asked]>> {
  type Reply = BackOf<Table[Asked]>;
  const { id, isSentOnce, doneCode, isWatched } = table[name] as Terms;
  const replyName = replyTo(table, name);
  const fields = { ...data };
  const send = () => {
    const reply = id
      ? socket.sendQueuedPromise<Reply>(fields, name, 0, replyName, id)
      : socket.sendPromise<Reply>({ ...data, [QUEUE_ID]: nextQueueId() }, name, replyName);
    if (isWatched) socket.watchFor(replyName);
    return reply;
  };
  if (isSentOnce) return failWhenLost(socket, send);
  return doneCode ? (changeOnce(socket, send, doneCode) as Promise<Reply>) : askUntilAnswered(socket, send);
}

/**
 * Sends a message whose reply goes to those who `hear` it, or that has none. The result tells, at each new connection,
 * whether it went down with an earlier one: who sends it again then is sooner than the socket.
 */
export function tell<Table extends Messages, Told extends Name<Table>>(
  socket: Teller,
  table: Table,
  name: Told,
  data: SentOf<Table[Told]>,
): () => boolean {
  const { isWatched, isEncoded, patience } = table[name] as Terms;
  const isLost = watchCarrier(socket);
  const message = { eventName: name, data, ...(isEncoded && { enc: true }) };
  if (patience) socket.send(message, replyTo(table, name), patience);
  else socket.send(message);
  if (isWatched) socket.watchFor(replyTo(table, name));
  return isLost;
}

/** Takes all news or replies of a name, whoever has asked, until `life` ends. A refusal has only its code. */
export function hear<Table extends Messages, Heard extends Name<Table>>(
  socket: WebSocketClient,
  table: Table,
  name: Heard,
  take: (data: BackOf<Table[Heard]> & { errorResult?: string }) => void,
  life: AbortSignal,
): void {
  onMessage(socket, replyTo(table, name), take, life);
}

/** The names under which a table's rows are asked for and come. */
export function namesOf<Table extends Messages>(table: Table, name: Name<Table>): [request: string, result: string] {
  return [name, replyTo(table, name)];
}

/** The name of the reply; that of the news itself. */
export function replyTo(table: Messages, name: string): string {
  const message = table[name];
  if (message && 'isNews' in message) return name;
  return (message as Terms | undefined)?.reply ?? `${name}-result`;
}
