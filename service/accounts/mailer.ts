import { HOUR } from '../../src/foundation/time/units.ts';
import type { Store } from '../store.ts';
import type { User } from './accounts.ts';
import { AttemptLimit } from './attempt-limit.ts';
import type { Permits } from './permits.ts';

/** Stands in for the mail: takes a link of this service, with what it is for. */
type SendLink = (about: string, path: string) => void;

const MAILS_PER_HOUR = 6;

/** Sends users their links. Each method answers false, and sends nothing, when the user has had too many. */
export class Mailer {
  private readonly _permits: Permits;
  private readonly _limit: AttemptLimit;
  private readonly _send: SendLink;

  constructor(store: Store, permits: Permits, send: SendLink) {
    this._permits = permits;
    this._limit = new AttemptLimit(store, 'mails', MAILS_PER_HOUR, HOUR);
    // A link that could not be kept leads nowhere.
    this._send = (about, path) => store.tell(() => send(about, path));
  }

  sendVerification({ id, email }: User): boolean {
    if (!this._limit.take(id)) return false;
    this._send(`Verify ${email}`, `/account/verify?code=${this._permits.grant(id, 'verify')}`);
    return true;
  }

  sendReset({ id, email }: User): boolean {
    if (!this._limit.take(id)) return false;
    this._send(`New password for ${email}`, `/account/reset?user=${id}&code=${this._permits.grant(id, 'reset')}`);
    return true;
  }

  /** Only the last such link works: an earlier one may have gone to a mistyped address. */
  sendEmailChange({ id }: User, email: string): boolean {
    if (!this._limit.take(id)) return false;
    this._permits.withdraw(id, 'change-email');
    this._send(`Change to ${email}`, `/account/change-email?code=${this._permits.grant(id, 'change-email', email)}`);
    return true;
  }
}
