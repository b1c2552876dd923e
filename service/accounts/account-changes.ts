import type { preferenceMessages } from '../../src/shell/preferences/preference-messages.ts';
import type { SomeAnswersTo } from '../answers.ts';
import type { Route } from '../http.ts';
import { type AccountContext, BUSY, mailed, refusalCode, reply, TOO_MANY_MAILS } from './account-requests.ts';
import type { User } from './accounts.ts';
import { messagePage, newPasswordPage } from './link-pages.ts';
import { checkEmail, isPassword } from './registration.ts';
import { isBusy, protect } from './secrets.ts';
import type { Session } from './sessions.ts';

/** The settings screen knows other codes than the registration form. */
const EMAIL_CODES: Record<string, string> = {
  noEmail: 'new-email-required',
  emailToLong: 'email-too-long',
  invalidEmail: 'bad-email-format',
  duplicateEmail: 'email-already-inuse',
};

/** A new password or address from the settings screen. Both need the present password. */
export function changeAnswers(context: AccountContext) {
  const { accounts, mailer } = context;
  /** The session's user, or the code of a refusal. */
  const owner = async (session: Session, password: unknown): Promise<User | string> => {
    if (!password) return 'old-password-required';
    const user = accounts.byId(session.userId);
    if (!user) return 'old-password-bad';
    const verdict = await accounts.checkPassword(user, password, session.device);
    return verdict === 'right' ? user : refusalCode(verdict, 'old-password-bad');
  };

  return {
    'change-password': async ({ data, session }) => {
      if (!isPassword(data.newPassword)) return { errorResult: 'new-password-required' };
      const user = await owner(session, data.oldPassword);
      if (typeof user === 'string') return { errorResult: user };
      const password = await protect(data.newPassword);
      return () => {
        replacePassword(context, user, password);
        return { ok: true };
      };
    },
    'change-email': async ({ data, session }) => {
      if (accounts.byEmail(data.newEmail)?.id === session.userId) return { errorResult: 'email-unchanged' };
      const fault = checkEmail(data.newEmail, accounts);
      if (fault) return { errorResult: EMAIL_CODES[fault] };
      const user = await owner(session, data.oldPassword);
      if (typeof user === 'string') return { errorResult: user };
      return () =>
        mailer.sendEmailChange(user, String(data.newEmail).trim(), session)
          ? { ok: true }
          : { errorResult: TOO_MANY_MAILS };
    },
  } satisfies SomeAnswersTo<typeof preferenceMessages>;
}

/** The changes that a link makes: it replaces a forgotten password, or proves a new address. */
export function changeRoutes(context: AccountContext, emailChanged: (user: User) => void): Record<string, Route> {
  const { accounts, sessions, permits, mailer } = context;
  return {
    'POST /api/send_password_reset': ({ data, session }) => {
      const user = accounts.byEmail(data.email);
      if (!user?.verified) return reply({ error: user ? 'notVerifiedOnReset' : 'nobodyWithThatEmail' });
      return mailed(mailer.sendReset(user, session));
    },
    'GET /account/reset': newPasswordPage,
    'POST /api/pw-reset-choice': async ({ data, sid: given, languages }) => {
      if (!isPassword(data.password)) return reply({ error: 'noPassword' });
      if (permits.find(data.nonce, 'reset')?.userId !== Number(data.user_id)) return reply({ error: 'resetExpired' });
      if (isBusy('known')) return reply({ error: BUSY });
      const password = await protect(data.password);
      return () => {
        // Only now: a code must not be used up before its password is kept.
        const user = accounts.byId(permits.redeem(data.nonce, 'reset')?.userId);
        if (!user) return reply({ error: 'resetExpired' });
        replacePassword(context, user, password);
        // Or strangers could go on keeping him out of a device on which he has never signed in.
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
      permits.withdraw(user.id, 'reset'); // those lie in the old mailbox
      accounts.change(user, { email });
      emailChanged(user);
      return messagePage('emailChanged', call);
    },
  };
}

/** Whoever knew the old password loses all that it gave him: sessions, and links that he has asked for. */
function replacePassword({ accounts, sessions, permits }: AccountContext, user: User, password: string): void {
  sessions.endAll(user.id);
  permits.withdraw(user.id);
  accounts.change(user, { password });
}
