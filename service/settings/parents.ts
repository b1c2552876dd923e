import type { ParentCredentials, preferenceMessages } from '../../src/shell/preferences/preference-messages.ts';
import { parentControlNames } from '../../src/shell/preferences/preference-values.ts';
import { refusalCode } from '../accounts/account-requests.ts';
import type { Accounts, User } from '../accounts/accounts.ts';
import type { Call, SomeAnswersTo } from '../answers.ts';
import type { Preferences } from './preferences.ts';

/** The preference that names a child's parent. */
export const PARENT_NAME = 'parent_username';

type Asked = Pick<Call<ParentCredentials>, 'data' | 'session' | 'client'>;

/** Resolves with an error code, unless the message holds the name and password of the child's parent. */
export async function refuseParent(accounts: Accounts, child: User, call: Asked): Promise<string | undefined> {
  const refusal = await refuseAdult(accounts, child, call);
  return refusal ?? (child.preferences[PARENT_NAME] ? undefined : 'no-parent-user');
}

/** Answers the message that names a user's parent, proves that the parent is there, or ends the parent's control. */
export function parentAnswers(accounts: Accounts, preferences: Preferences) {
  return {
    'set-parent-control': async ({ data, session, client }) => {
      const child = accounts.byId(session.userId);
      if (!child) return { errorResult: 'noAccess' };
      const errorResult = await refuseAdult(accounts, child, { data, session, client });
      if (errorResult) return { errorResult };
      const parent = data.deleteControl ? '' : (accounts.byName(data.parentUsername)?.username ?? '');
      return () => {
        // Without a parent, nobody could lift these restrictions.
        if (!parent) for (const name of parentControlNames) preferences.set(child, name, false);
        preferences.set(child, PARENT_NAME, parent);
        return { ok: true };
      };
    },
  } satisfies SomeAnswersTo<typeof preferenceMessages>;
}

/** Like `refuseParent`, but if the child has no parent, any other user's name and password will do. */
async function refuseAdult(
  accounts: Accounts,
  child: User,
  { data, session, client }: Asked,
): Promise<string | undefined> {
  const adult = accounts.byName(data.parentUsername);
  if (!adult) return 'no-parent-user';
  const mayBeParent = () => adult !== child && (child.preferences[PARENT_NAME] || adult.username) === adult.username;
  if (!mayBeParent()) return 'wrong-parent-user';
  const verdict = await accounts.checkPassword(adult, data.parentPassword, client, session.device);
  if (verdict !== 'right') return refusalCode(verdict, 'password-bad');
  return mayBeParent() ? undefined : 'wrong-parent-user'; // another may have been named in the meantime
}
