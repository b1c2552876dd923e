import { english } from '../../src/foundation/i18n/english.ts';
import { substitute } from '../../src/foundation/i18n/translate.ts';
import { DAY } from '../../src/foundation/time/units.ts';
import { translator } from '../pages/language.ts';
import type { Store } from '../storage/store.ts';
import type { User } from './accounts.ts';
import { AttemptLimit } from './attempt-limit.ts';
import type { KnownDevices } from './known-devices.ts';
import type { Permits } from './permits.ts';
import type { Session } from './sessions.ts';

/** Takes the place of real mail. Gets the purpose of each link, and its path on this service. */
type SendLink = (about: string, path: string) => void;

const MAILS_PER_DAY = 6;

/**
 * Sends users their links, in the language of the session that asks for them. Each method returns false, and sends
 * nothing, if the user has got too many mails today.
 */
export class Mailer {
  private readonly _permits: Permits;
  private readonly _devices: KnownDevices;
  private readonly _own: AttemptLimit;
  private readonly _strangers: AttemptLimit;
  private readonly _send: SendLink;

  constructor(store: Store, devices: KnownDevices, permits: Permits, send: SendLink) {
    this._permits = permits;
    this._devices = devices;
    this._own = new AttemptLimit(store, 'mails', MAILS_PER_DAY, DAY);
    this._strangers = new AttemptLimit(store, 'mails-for-strangers', MAILS_PER_DAY, DAY);
    // Sends a link only after it has been saved. Otherwise it could lead nowhere.
    this._send = (about, path) => store.whenSafe(() => send(about, path));
  }

  sendVerification(user: User, session: Session | undefined): boolean {
    const { id } = user;
    if (!this._count(id, session?.device)) return false;
    const path = `/account/verify?code=${this._permits.grant(id, 'verify')}`;
    this._write(english('Verify {EMAIL}'), mailboxOf(user), path, session?.lang);
    return true;
  }

  sendReset(user: User, session: Session | undefined): boolean {
    const { id } = user;
    if (!this._count(id, session?.device)) return false;
    const path = `/account/reset?user=${id}&code=${this._permits.grant(id, 'reset')}`;
    this._write(english('New password for {EMAIL}'), mailboxOf(user), path, session?.lang);
    return true;
  }

  /** Withdraws earlier links of this kind: one may have gone to a mistyped address. */
  sendEmailChange({ id }: User, email: string, { lang }: Session): boolean {
    if (!this._own.take(id)) return false;
    this._permits.withdraw(id, 'change-email');
    const path = `/account/change-email?code=${this._permits.grant(id, 'change-email', email)}`;
    this._write(english('Change to {EMAIL}'), email, path, lang);
    return true;
  }

  /** Adds the language to the link, which may open in a browser that doesn't know the user. */
  private _write(about: string, EMAIL: string, path: string, locale = ''): void {
    this._send(substitute(translator(locale)(about), { EMAIL }), locale ? `${path}&lang=${locale}` : path);
  }

  /** Counts a mail. Anybody can ask for these, so requests from unknown devices have their own limit. */
  private _count(userId: number, device: string | undefined): boolean {
    return (this._devices.has(userId, device) ? this._own : this._strangers).take(userId);
  }
}

/** Has the name, too: whoever passes on a printed link may not know the address. */
const mailboxOf = ({ username, email }: User) => `${username} <${email}>`;
