/*
 * Answers messages that read preferences, change one, or change several. `ownerOf` first settles
 * whose preferences are meant and whether the sender may touch them. Changes then go through
 * `store`, which checks the name and value and keeps bonds with coaches in step, and only
 * afterwards are devices told. What a parent controls is the exception: it needs the parent's
 * password in "set-preference" and is refused in "set-preferences".
 */
import type { preferenceMessages, UserOptions } from '../../src/shell/preferences/preference-messages.ts';
import { parentControlNames } from '../../src/shell/preferences/preference-values.ts';
import type { Accounts, User } from '../accounts/accounts.ts';
import type { Data, SomeAnswersTo, Unchecked } from '../answers.ts';
import { PARENT_NAME, refuseParent } from './parents.ts';
import { changeOf, isPreference, type Preferences, preferencesOf, typedValue } from './preferences.ts';
import { COACH_NAMES, type Students } from './students.ts';

interface Context {
  accounts: Accounts;
  preferences: Preferences;
  students: Students;
}

/**
 * Unknown users and users whom the sender has no right to get the same answer.
 */
const NO_ACCESS = { errorResult: 'noAccess' };

/** Answers that read and change preferences: the user's own, or for a coach those of a confirmed student. */
export function preferenceAnswers({ accounts, preferences, students }: Context) {
  /** The user whose preferences a message is about. Undefined if the sender has no right to them. */
  const ownerOf = (senderId: number, { username, userId }: Unchecked<UserOptions>): User | undefined => {
    // A username takes precedence over an id, and without either the sender is meant.
    const user = username ? accounts.byName(username) : accounts.byId(Number(userId || senderId));
    return user && (user.id === senderId || students.isCoachOf(senderId, user.id)) ? user : undefined;
  };

  /** Stores one value. Returns an error code if it is refused. */
  const store = (senderId: number, user: User, name: unknown, value: unknown, at: unknown): string | undefined => {
    if (!isPreference(name)) return 'unknown-preference';
    // Null can be a valid value, so only undefined means that the conversion failed.
    const typed = typedValue(name, value);
    if (typed === undefined) return 'bad-value';
    // A confirmed coach may change a student's other settings, but not who the coaches are.
    if (name === COACH_NAMES && user.id !== senderId) return 'noAccess';
    preferences.store(user, name, typed, at);
    // This reads the names from the stored preference, so it has to come after storing.
    if (name === COACH_NAMES) students.followCoachNames(user);
    if (user.id !== senderId) students.tellOfSettings(senderId, user.id);
    return undefined;
  };

  return {
    'get-preferences': ({ data, session }) => {
      const user = ownerOf(session.userId, data);
      if (!user) return NO_ACCESS;
      const isOwn = user.id === session.userId;
      const about = isOwn ? { unknown_coaches: students.unknownCoaches(user) } : { user_email: '' };
      return { preferences: { ...preferencesOf(user), ...about } };
    },
    'set-preference': async ({ data, session, client, tellOthers }) => {
      const user = ownerOf(session.userId, data);
      const name = String(data.preferenceName);
      if (!user) return NO_ACCESS;
      // The app sends whatever is typed into the field. Only "set-parent-control" names a parent.
      if (name === PARENT_NAME) return changeOf(user, name);
      // The password is checked before the returned function runs, so that function stores and
      // announces without waiting in between.
      const refusal = parentControlNames.includes(name)
        ? await refuseParent(accounts, user, { data, session, client })
        : undefined;
      return () => {
        const errorResult = refusal ?? store(session.userId, user, name, data.preferenceValue, data.at);
        if (errorResult) return { errorResult };
        // The sender's own device learns of the change from the reply. A student's devices get no
        // reply to a coach's message, so they are told by `announce`.
        if (user.id === session.userId) tellOthers('preference-changed', changeOf(user, name));
        else preferences.announce(user, name);
        // Read again after storing, because a late change may have lost to a newer one. The reply
        // then carries the newer value.
        return {
          ...changeOf(user, name),
          ...(name === COACH_NAMES && { unknownNames: students.unknownCoaches(user) }),
        };
      };
    },
    'set-preferences': ({ data, session }) => {
      const user = ownerOf(session.userId, data);
      if (!user || !Array.isArray(data.nameValues)) return NO_ACCESS;
      let errorResult: string | undefined;
      // A refused pair doesn't stop the others, and the first error is the one reported. If the
      // first of two pairs has an unknown name, the second is still stored and announced, but the
      // reply is "unknown-preference".
      for (const pair of data.nameValues as (Data | null)[]) {
        const name = String(pair?.name);
        const isParents = name === PARENT_NAME || parentControlNames.includes(name);
        const refusal = isParents ? 'no-parent-user' : store(session.userId, user, name, pair?.value, data.at);
        if (refusal) errorResult ??= refusal;
        else preferences.announce(user, name);
      }
      return errorResult ? { errorResult } : { ok: true };
    },
  } satisfies SomeAnswersTo<typeof preferenceMessages>;
}
