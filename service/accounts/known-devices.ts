import type { Store } from '../store.ts';

interface KnownDevice {
  device: string;
  /** How many wrong passwords it may still bring. The right one renews them. */
  guesses: number;
}

const MOST_GUESSES = 10;
/** Whoever once knew a password could else collect devices, to guess the next one with. */
const MOST_DEVICES = 10;

/**
 * The devices on which each user has proved who he is. That gives them no access, but strangers can't shut him out there:
 * what these try is counted apart.
 */
export class KnownDevices {
  /** By the users' ids, the latest last. */
  private readonly _all: Record<number, KnownDevice[]>;

  constructor(store: Store) {
    this._all = store.records('known-devices');
  }

  /** Not any more for one that has brought too many wrong passwords. */
  has(userId: number, device: string | undefined): boolean {
    return this._find(userId, device) !== undefined;
  }

  /** Takes one of the wrong passwords from a device that is known. */
  countGuess(userId: number, device: string | undefined): void {
    const known = this._find(userId, device);
    if (known) known.guesses--;
  }

  add(userId: number, device: string): void {
    const others = (this._all[userId] ?? []).filter((known) => known.device !== device);
    this._all[userId] = [...others, { device, guesses: MOST_GUESSES }].slice(-MOST_DEVICES);
  }

  private _find(userId: number, device: string | undefined): KnownDevice | undefined {
    return this._all[userId]?.find((known) => known.device === device && known.guesses > 0);
  }
}
