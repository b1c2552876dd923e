import type { preferenceMessages } from '../../src/shell/preferences/preference-messages.ts';
import type { Call, SomeAnswersTo } from '../answers.ts';
import type { Route } from '../net/http.ts';
import { type AccountContext, BUSY, mailed, refusalCode, reply, TOO_MANY_MAILS } from './account-requests.ts';
import type { User } from './accounts.ts';
import { messagePage, newPasswordPage } from './link-pages.ts';
import { checkEmail, isPassword } from './registration.ts';
import { isBusy, protect } from './secrets.ts';

/** The settings screen's error codes, by those of `checkEmail`. */
const EMAIL_CODES: Record<string, string> = {
  noEmail: 'new-email-required',
  emailToLong: 'email-too-long',
  invalidEmail: 'bad-email-format',
  duplicateEmail: 'email-already-inuse',
};

type Sender = Pick<Call, 'session' | 'client'>;

/** Changes the password or email address from the settings screen. Both need the current password. */
export function changeAnswers(context: AccountContext) {
  const { accounts, mailer } = context;
  /** Resolves with the session's user if the password is right, otherwise with an error code. */
  const owner = async ({ session, client }: Sender, password: unknown): Promise<User | string> => {
    if (!password) return 'old-password-required';
    const user = accounts.byId(session.userId);
    if (!user) return 'old-password-bad';
    const verdict = await accounts.checkPassword(user, password, client, session.device);
    return verdict === 'right' ? user : refusalCode(verdict, 'old-password-bad');
  };

  return {
    'change-password': async ({ data, ...sender }) => {
      if (!isPassword(data.newPassword)) return { errorResult: 'new-password-required' };
      const user = await owner(sender, data.oldPassword);
      if (typeof user === 'string') return { errorResult: user };
      const old = user.password;
      const password = await protect(data.newPassword, String(user.id));
      return () => {
        // Another device may have been faster. It has ended this session.
        if (user.password !== old) return { errorResult: 'old-password-bad' };
        replacePassword(context, user, password);
        return { ok: true };
      };
    },
    'change-email': async ({ data, session, client }) => {
      if (accounts.byEmail(data.newEmail)?.id === session.userId) return { errorResult: 'email-unchanged' };
      const fault = checkEmail(data.newEmail, accounts);
      if (fault) return { errorResult: EMAIL_CODES[fault] };
      const user = await owner({ session, client }, data.oldPassword);
      if (typeof user === 'string') return { errorResult: user };
      return () =>
        mailer.sendEmailChange(user, String(data.newEmail).trim(), session)
          ? { ok: true }
          : { errorResult: TOO_MANY_MAILS };
    },
  } satisfies SomeAnswersTo<typeof preferenceMessages>;
}

/** Requests and linked pages that replace a forgotten password, or confirm a new email address. */
export function changeRoutes(context: AccountContext, emailChanged: (user: User) => void): Record<string, Route> {
  const { accounts, sessions, permits, mailer, trustsNewUsers } = context;
  return {
    'POST /api/send_password_reset': ({ data, session }) => {
      // Pupils who have invented an address forget it, too. Their name does as well.
      const user = accounts.byEmail(data.email) ?? (trustsNewUsers ? accounts.byName(data.email) : undefined);
      if (!user?.verified) return reply({ error: user ? 'notVerifiedOnReset' : 'nobodyWithThatEmail' });
      return mailed(mailer.sendReset(user, session));
    },
    'GET /account/reset': newPasswordPage,
    'POST /api/pw-reset-choice': async ({ data, sid: given, session: old, client: sender, languages }) => {
      if (!isPassword(data.password)) return reply({ error: 'noPassword' });
      const owner = accounts.byId(Number(data.user_id));
      if (!owner || permits.find(data.nonce, 'reset')?.userId !== owner.id) {
        // After a lost reply, the same password is sent again, and is the user's by now.
        const verdict = owner && (await accounts.checkPassword(owner, data.password, sender, old?.device));
        if (verdict === 'right') return reply({ ok: true, username: owner?.username });
        return reply({ error: verdict === 'busy' ? BUSY : 'resetExpired' });
      }
      const client = String(owner.id);
      if (isBusy(client)) return reply({ error: BUSY });
      const password = await protect(data.password, client);
      return () => {
        // Redeems the code in the same change that saves the password. If that fails, the link still works.
        const user = accounts.byId(permits.redeem(data.nonce, 'reset')?.userId);
        if (!user) return reply({ error: 'resetExpired' });
        replacePassword(context, user, password);
        // Makes this device known. Otherwise strangers could still lock the user out here with wrong passwords.
        const { sid, session } = sessions.open(given, languages);
        accounts.devices.add(user.id, session.device);
        return { ...reply({ ok: true, username: user.username }), sid };
      };
    },
    'GET /account/change-email': (call) => {
      const { userId, email } = permits.redeem(call.query.get('code'), 'change-email') ?? {};
      const user = accounts.byId(userId);
      if (!user || !email) return messagePage('usedUp', call);
      if (accounts.byEmail(email)) return messagePage('emailTaken', call);
      permits.withdraw(user.id, 'reset'); // the reset links are in the old mailbox
      accounts.change(user, { email });
      emailChanged(user);
      return messagePage('emailChanged', call);
    },
  };
}

/** Changes a password. Ends the user's sessions and links, too, as others may have known the old password. */
function replacePassword({ accounts, sessions, permits }: AccountContext, user: User, password: string): void {
  sessions.endAll(user.id);
  permits.withdraw(user.id);
  accounts.change(user, { password });
}
