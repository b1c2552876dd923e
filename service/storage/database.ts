import { once } from 'node:events';
import { closeSync, existsSync, fdatasync, mkdirSync, openSync, renameSync, rmSync, statSync } from 'node:fs';
import { join } from 'node:path';
import { promisify } from 'node:util';
import { Worker } from 'node:worker_threads';
import { crc32 } from 'node:zlib';
// The interface of "node:sqlite", which Node 20 lacks. Once nobody uses that any more, the package can go.
import { backup, DatabaseSync, type DatabaseSyncInstance, type StatementSyncInstance } from '@photostructure/sqlite';
import { DAY, HOUR } from '../../src/foundation/time/units.ts';
import type { Medium, Row } from '../store.ts';
import { filesIn } from './disk-files.ts';
import type { Files } from './files.ts';
import { UnusableData } from './unusable-data.ts';

const FILE = 'service.sqlite';
const OLDER = 'service.older.sqlite';
/** Pages: after so many the service goes on with its own work. */
const COPIED_AT_ONCE = 500;
const CHECK = new URL('check-copy.mjs', import.meta.url);

/** What SQLite says of a file that another process has, and of one that is damaged or none of its own. */
const BUSY = /is locked/;
const DAMAGED = /is malformed|is not a database/;

interface Verdict {
  integrity_check: string;
}

/** The database in a data folder. One process at a time can have it. */
export class Database implements Medium {
  private readonly _folder: string;
  private readonly _file: string;
  private readonly _older: string;
  private readonly _database: DatabaseSyncInstance;
  private readonly _put: StatementSyncInstance;
  private readonly _delete: StatementSyncInstance;
  private readonly _read: StatementSyncInstance;
  /** The file to which SQLite adds what is written, until it finds the time to sort it in. */
  private readonly _log: number;
  private _copying: Promise<void> | undefined;
  private _looking: ReturnType<typeof setInterval> | undefined;

  constructor(folder: string) {
    this._folder = folder;
    this._file = join(folder, FILE);
    this._older = join(folder, OLDER);
    try {
      mkdirSync(folder, { recursive: true });
      if (!existsSync(this._file)) create(this._file);
      this._database = new DatabaseSync(this._file, { timeout: 500 });
      // The lock ends with the process, however that ends.
      this._database.exec(`
        PRAGMA locking_mode = EXCLUSIVE;
        PRAGMA journal_mode = WAL;
        PRAGMA synchronous = NORMAL;
        BEGIN IMMEDIATE;
        CREATE TABLE IF NOT EXISTS records (part TEXT, key TEXT, value TEXT NOT NULL, sum INTEGER, PRIMARY KEY (part, key));
        COMMIT;
      `);
      // It compares all records with the order in which they are looked up.
      const { integrity_check: verdict } = this._database.prepare('PRAGMA integrity_check(1)').get() as Verdict;
      if (verdict !== 'ok') throw new SyntaxError(verdict);
      this._put = this._database.prepare(
        'INSERT INTO records VALUES (?, ?, ?, ?) ON CONFLICT DO UPDATE SET value = excluded.value, sum = excluded.sum',
      );
      this._delete = this._database.prepare('DELETE FROM records WHERE part = ? AND key = ?');
      this._read = this._database.prepare('SELECT key, value, sum FROM records WHERE part = ? ORDER BY rowid');
      this._log = openSync(`${this._file}-wal`, 'r+');
    } catch (error) {
      throw this._explained(error);
    }
  }

  read(part: string): [key: string, value: unknown][] {
    try {
      // One by one: all texts together would take as much room again as what is made of them.
      const rows = this._read.iterate(part) as Iterable<{ key: string; value: string; sum: number }>;
      return Array.from(rows, ({ key, value, sum }) => {
        if (sum !== sumOf([part, key, value])) throw new SyntaxError(`${part} ${key}`);
        return [key, JSON.parse(value)];
      });
    } catch (error) {
      throw this._explained(error);
    }
  }

  write(rows: readonly Row[]): void {
    this._database.exec('BEGIN IMMEDIATE');
    try {
      for (const [part, key, text] of rows) {
        if (text === undefined) this._delete.run(part, key);
        else this._put.run(part, key, text, sumOf([part, key, text]));
      }
      this._database.exec('COMMIT');
    } catch (error) {
      if (this._database.isTransaction) this._database.exec('ROLLBACK');
      throw error;
    }
  }

  /** A killed process has lost nothing that was written, but without this a machine that loses its power could. */
  async sync(): Promise<void> {
    await promisify(fdatasync)(this._log);
  }

  /** Keeps a copy of the present state beside the file, and from now on a newer one each day. */
  keepOlder(): void {
    this._looking ??= setInterval(() => this.keepOlder(), HOUR).unref();
    if (existsSync(this._older) && Date.now() - statSync(this._older).mtimeMs < DAY) return;
    this._copying = this._copy().catch((error) => console.error('No copy of the data was made:', error));
  }

  files(name: string): Files {
    return filesIn(join(this._folder, name));
  }

  /** Leaves the records in a single file, which can be copied or moved. */
  async close(): Promise<void> {
    clearInterval(this._looking);
    await this._copying;
    if (!this._database.isOpen) return;
    try {
      // Otherwise the lock would last until the statements are forgotten.
      this._database.exec('PRAGMA journal_mode = DELETE; PRAGMA locking_mode = NORMAL; SELECT 1 FROM records LIMIT 1');
    } catch (error) {
      // Nothing is lost: the next start finds the rest in the file beside it.
      console.error(`${this._file} stays in two pieces:`, (error as Error).message);
    } finally {
      closeSync(this._log);
      this._database.close();
    }
  }

  private async _copy(): Promise<void> {
    const copy = `${this._older}.new`;
    rmSync(copy, { force: true });
    create(copy);
    await backup(this._database, copy, { rate: COPIED_AT_ONCE });
    // The disk may have failed since the start: then the last copy is all that there is.
    await once(new Worker(CHECK, { workerData: copy, execArgv: [] }), 'exit');
    renameSync(copy, this._older);
  }

  private _explained(error: unknown): UnusableData {
    const { message } = error as Error;
    if (error instanceof UnusableData) return error;
    if (BUSY.test(message)) return new UnusableData(`Another process uses ${this._file}. End it first.`);
    if (!DAMAGED.test(message) && !(error instanceof SyntaxError)) {
      return new UnusableData(`${this._file} can't be written (${message}). Name another folder, or mend this one.`);
    }
    const copy = existsSync(this._older) ? `put its older copy ${this._older} in its place, or ` : '';
    return new UnusableData(`${this._file} is damaged: ${copy}move it away to begin anew.`);
  }
}

/** SQLite finds a damaged page, but not another letter in a text. */
const sumOf = (row: Row) => crc32(row.join('\n'));

/** For the owner's eyes only. */
function create(file: string): void {
  closeSync(openSync(file, 'a', 0o600));
}
