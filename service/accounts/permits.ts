import { DAY, WEEK } from '../../src/foundation/time/units.ts';
import type { Store } from '../storage/store.ts';
import { fingerprint, randomCode } from './secrets.ts';

const LIFE = { verify: 2 * WEEK, 'change-email': DAY, reset: DAY, 'sign-in': DAY };
type Purpose = keyof typeof LIFE;

/** Something that a user may do once, with the code from a link. */
interface Permit {
  userId: number;
  purpose: Purpose;
  /** For "change-email", the new address. */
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

  /** Creates a permit, and returns its code. */
  grant(userId: number, purpose: Purpose, email?: string): string {
    const code = randomCode();
    this._all[fingerprint(code)] = { userId, purpose, email, until: Date.now() + LIFE[purpose] };
    return code;
  }

  /** The permit of a code. Undefined if the code is unknown, too old or for another purpose. */
  find(code: unknown, purpose: Purpose): Permit | undefined {
    const permit = typeof code === 'string' ? this._all[fingerprint(code)] : undefined;
    return permit?.purpose === purpose && !isOver(permit) ? permit : undefined;
  }

  /** Like `find`, but also uses up the code. */
  redeem(code: unknown, purpose: Purpose): Permit | undefined {
    const permit = this.find(code, purpose);
    if (permit) this._remove((other) => other === permit);
    return permit;
  }

  /** Invalidates a user's codes: all, or those for one purpose. */
  withdraw(userId: number, purpose?: Purpose): void {
    this._remove((permit) => permit.userId === userId && (!purpose || permit.purpose === purpose));
  }

  private _remove(isOver: (permit: Permit) => boolean): void {
    for (const [key, permit] of Object.entries(this._all)) if (isOver(permit)) delete this._all[key];
  }
}

/** Whether a permit has expired. That includes those from the future, which a wrong clock has granted. */
function isOver({ purpose, until }: Permit): boolean {
  return Math.abs(Date.now() - until + LIFE[purpose]) >= LIFE[purpose];
}
