import { DAY } from '../../src/foundation/time/units.ts';
import type { Store } from '../store.ts';
import type { User } from './accounts.ts';
import { AttemptLimit } from './attempt-limit.ts';
import type { KnownDevices } from './known-devices.ts';
import type { Permits } from './permits.ts';

/** Stands in for the mail: takes a link of this service, with what it is for. */
type SendLink = (about: string, path: string) => void;

const MAILS_PER_DAY = 6;

/** Sends users their links. Each method answers false, and sends nothing, when the user has had too many. */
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
    // A link that could not be kept leads nowhere.
    this._send = (about, path) => store.tell(() => send(about, path));
  }

  sendVerification({ id, email }: User, device: string | undefined): boolean {
    if (!this._count(id, device)) return false;
    this._send(`Verify ${email}`, `/account/verify?code=${this._permits.grant(id, 'verify')}`);
    return true;
  }

  sendReset({ id, email }: User, device: string | undefined): boolean {
    if (!this._count(id, device)) return false;
    this._send(`New password for ${email}`, `/account/reset?user=${id}&code=${this._permits.grant(id, 'reset')}`);
    return true;
  }

  /** Only the last such link works: an earlier one may have gone to a mistyped address. */
  sendEmailChange({ id }: User, email: string): boolean {
    if (!this._own.take(id)) return false;
    this._permits.withdraw(id, 'change-email');
    this._send(`Change to ${email}`, `/account/change-email?code=${this._permits.grant(id, 'change-email', email)}`);
    return true;
  }

  /** Anybody can ask for these, so what strangers ask for is counted apart. */
  private _count(userId: number, device: string | undefined): boolean {
    return (this._devices.has(userId, device) ? this._own : this._strangers).take(userId);
  }
}
