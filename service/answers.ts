import type { BackOf, Messages, News, SentOf } from '../src/foundation/net/ask.ts';
import type { Session } from './accounts/sessions.ts';
import type { Tell, Told } from './app-messages.ts';
import type { Client } from './limits/turns.ts';
import type { Task } from './storage/store.ts';

/** The fields of a message. They are unchecked: anybody may send anything. */
export type Data = Record<string, unknown>;

/** The fields of one of the app's records before they are checked. Each may hold anything. */
export type Unchecked<Fields> = { [Name in keyof Fields]?: unknown };

/** Sent in place of a reply. `errorResult` is a code for the reason. */
export interface Refusal {
  errorResult: string;
}

/** A message from the app, with functions to reach its sender and others. */
export interface Call<Sent extends object = Data> {
  data: Unchecked<Sent>;
  session: Session;
  client: Client;
  /** Sends to all connections of the user, including this one. */
  tell: Tell;
  /** Sends to the user's other connections. This one gets the reply. */
  tellOthers: Tell;
  /** Subscribes this connection to a topic. */
  follow(topic: string): void;
  /** Ends the subscriptions to a topic of all the user's connections. */
  unfollow(topic: string): void;
  /** Sends to all connections that follow a topic, whoever they belong to. */
  tellFollowers<Name extends keyof Told>(topic: string, name: Name, data: Told[Name]): void;
}

/** Answers any message. The result is undefined if the message has no reply. */
export type Answer = (call: Call) => ReturnType<Task<object | undefined>>;

/** The answers to all messages of a table, typed by their fields. News need no answer. */
export type AnswersTo<Table extends Messages> = {
  [Name in keyof Table as Table[Name] extends News ? never : Name]: (
    call: Call<SentOf<Table[Name]>>,
  ) => ReturnType<Task<BackOf<Table[Name]> | Refusal | undefined>>;
};

/** Some of these answers, written as `{ … } satisfies SomeAnswersTo<…>`. `featureAnswers` needs all of them. */
export type SomeAnswersTo<Table extends Messages> = Partial<AnswersTo<Table>>;

/** Makes an answer that only signed-in users get. */
export const forUsers =
  <Sent extends object, Reply>(answer: (data: Unchecked<Sent>, userId: number) => Reply) =>
  ({ data, session }: Call<Sent>): Reply | Refusal =>
    session.userId ? answer(data, session.userId) : { errorResult: 'notLoggedIn' };
