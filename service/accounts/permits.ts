import { DAY, WEEK } from '../../src/foundation/time/units.ts';
import type { Store } from '../store.ts';
import { fingerprint, randomCode } from './secrets.ts';

const LIFE = { verify: 2 * WEEK, 'change-email': DAY, reset: DAY, 'sign-in': DAY };
type Purpose = keyof typeof LIFE;

/** Something that a user may do once, with the code that was sent to him. */
interface Permit {
  userId: number;
  purpose: Purpose;
  /** The address that the user wants to change to. */
  email?: string;
  until: number;
}

/** The codes in the links that users get. */
export class Permits {
  /** By the fingerprint of the code. */
  private readonly _all: Record<string, Permit>;

  constructor(store: Store) {
    this._all = store.records('permits');
    this._remove(isOver);
  }

  /** Gives the code. */
  grant(userId: number, purpose: Purpose, email?: string): string {
    const code = randomCode();
    this._all[fingerprint(code)] = { userId, purpose, email, until: Date.now() + LIFE[purpose] };
    return code;
  }

  /** What a code permits. Nothing when it is none, too old or meant for something else. */
  find(code: unknown, purpose: Purpose): Permit | undefined {
    const permit = typeof code === 'string' ? this._all[fingerprint(code)] : undefined;
    return permit?.purpose === purpose && !isOver(permit) ? permit : undefined;
  }

  /** The same, and uses the code up. */
  redeem(code: unknown, purpose: Purpose): Permit | undefined {
    const permit = this.find(code, purpose);
    if (permit) this._remove((other) => other === permit);
    return permit;
  }

  /** Makes a user's codes worthless: all, or those of one purpose. */
  withdraw(userId: number, purpose?: Purpose): void {
    this._remove((permit) => permit.userId === userId && (!purpose || permit.purpose === purpose));
  }

  private _remove(isOver: (permit: Permit) => boolean): void {
    for (const [key, permit] of Object.entries(this._all)) if (isOver(permit)) delete this._all[key];
  }
}

/** Also one that was granted so long after now: the clock was wrong then, and it would hold from that day on. */
function isOver({ purpose, until }: Permit): boolean {
  return Math.abs(Date.now() - until + LIFE[purpose]) >= LIFE[purpose];
}
