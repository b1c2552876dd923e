import type { BackOf, Messages, News, SentOf } from '../src/foundation/net/ask.ts';
import type { Session } from './accounts/sessions.ts';
import type { Tell, Told } from './app-messages.ts';
import type { Task } from './store.ts';

/** What a message says. Nothing is known of it before it is checked: anybody may send anything. */
export type Data = Record<string, unknown>;

/** The fields of one of the app's records with anything in them, such as those of a request before it is checked. */
export type Unchecked<Fields> = { [Name in keyof Fields]?: unknown };

/** What comes in place of a reply: the reason as a code. */
export interface Refusal {
  errorResult: string;
}

/** A message that has come, and the ways to speak to its sender. */
export interface Call<Sent extends object = Data> {
  data: Unchecked<Sent>;
  session: Session;
  /** Tells all connections of the same user, this one too. */
  tell: Tell;
  /** Tells the same user's other connections: this one gets the reply. */
  tellOthers: Tell;
  /** From now on this connection hears what is told about a topic. */
  follow(topic: string): void;
  /** Tells all connections that follow a topic, whoever they belong to. */
  tellFollowers<Name extends keyof Told>(topic: string, name: Name, data: Told[Name]): void;
  /** Names who is told that the reply has not reached the other side, and told again if it does after all. */
  trackReply(tell: (isLost: boolean) => void): void;
}

/** Answers one message, whichever it is; nothing when it has no reply. */
export type Answer = (call: Call) => ReturnType<Task<object | undefined>>;

/** The answers to a family of messages, as its table has them: all of them, by their names, and with its fields. */
export type AnswersTo<Table extends Messages> = {
  [Name in keyof Table as Table[Name] extends News ? never : Name]: (
    call: Call<SentOf<Table[Name]>>,
  ) => ReturnType<Task<BackOf<Table[Name]> | Refusal | undefined>>;
};

/** Some of them, written as `{ … } satisfies SomeAnswersTo<…>`. `featureAnswers` misses those that nobody has. */
export type SomeAnswersTo<Table extends Messages> = Partial<AnswersTo<Table>>;

/** An answer that only users get. */
export const forUsers =
  <Sent extends object, Reply>(answer: (data: Unchecked<Sent>, userId: number) => Reply) =>
  ({ data, session }: Call<Sent>): Reply | Refusal =>
    session.userId ? answer(data, session.userId) : { errorResult: 'notLoggedIn' };
