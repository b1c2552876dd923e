import type { Store } from '../storage/store.ts';

interface KnownDevice {
  device: string;
  /** How many wrong passwords this device may still send. The right one resets the number. */
  guesses: number;
}

const MAX_GUESSES = 10;
/**
 * Each known device has ten guesses. Without a limit, somebody who knows a password could sign in on many devices, and
 * later guess the next password from all of them.
 */
const MAX_DEVICES = 10;

/**
 * The devices on which each user has signed in or set a password. A known device gives no access, but counts its own
 * wrong passwords, so that strangers can't lock the user out there.
 */
export class KnownDevices {
  /** By user id, the latest last. */
  private readonly _all: Record<number, KnownDevice[]>;

  constructor(store: Store) {
    this._all = store.records('known-devices');
  }

  /** Whether the user is known on this device. False after too many wrong passwords from it. */
  has(userId: number, device: string | undefined): boolean {
    return this._find(userId, device) !== undefined;
  }

  /** Counts a guess from a device, if the user is known on it. */
  countGuess(userId: number, device: string | undefined): void {
    const known = this._find(userId, device);
    if (known) known.guesses--;
  }

  add(userId: number, device: string): void {
    const others = (this._all[userId] ?? []).filter((known) => known.device !== device);
    this._all[userId] = [...others, { device, guesses: MAX_GUESSES }].slice(-MAX_DEVICES);
  }

  private _find(userId: number, device: string | undefined): KnownDevice | undefined {
    return this._all[userId]?.find((known) => known.device === device && known.guesses > 0);
  }
}
