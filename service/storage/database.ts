import { once } from 'node:events';
import { closeSync, existsSync, fdatasync, mkdirSync, openSync, renameSync, rmSync, statSync } from 'node:fs';
import { join } from 'node:path';
import { promisify } from 'node:util';
import { Worker } from 'node:worker_threads';
// This package has the interface of "node:sqlite", which Node 20 lacks. It can go once nobody uses Node 20 any more.
import { backup, DatabaseSync, type DatabaseSyncInstance, type StatementSyncInstance } from '@photostructure/sqlite';
import { DAY, HOUR } from '../../src/foundation/time/units.ts';
import { noteAttempt } from '../awake-time.ts';
import { checkPages, checkRecords, Damage, sumOf } from './check-records.mjs';
import { filesIn } from './disk-files.ts';
import type { Files } from './files.ts';
import { countLogged, isLost, rescue } from './rescue.ts';
import type { Medium, Row } from './store.ts';
import { UnusableData } from './unusable-data.ts';

const FILE = 'service.sqlite';
const OLDER = 'service.older.sqlite';
/** How many pages of the database are copied before the service goes on with its own work. */
const COPIED_AT_ONCE = 500;
const CHECK = new URL('check-copy.mjs', import.meta.url);

/** Reads the records of a part. Sorts only their places: with their texts, it took longer than reading them. */
const READ = `
  SELECT key, value, sum FROM records
  WHERE rowid IN (SELECT rowid FROM records WHERE part = ?)
  ORDER BY rowid`;
const READ_LAST = 'SELECT key, value, sum FROM records WHERE rowid = (SELECT max(rowid) FROM records WHERE part = ?)';

interface RecordRow {
  key: string;
  value: string;
  sum: number;
}

/** SQLite's messages for a file that another process uses, and for one that is damaged or no database. */
const BUSY = /is locked/;
const DAMAGED = /malformed|is not a database/;

/** The database in a data folder. Only one process at a time can use it. */
export class Database implements Medium {
  private readonly _folder: string;
  private readonly _file: string;
  private readonly _older: string;
  private readonly _database: DatabaseSyncInstance;
  private readonly _put: StatementSyncInstance;
  private readonly _delete: StatementSyncInstance;
  private readonly _deletePart: StatementSyncInstance;
  private readonly _readLast: StatementSyncInstance;
  /** For reading parts. A part may be read while another one is. */
  private readonly _readers: StatementSyncInstance[] = [];
  /** The file to which SQLite first adds changes, before it moves them into the database. */
  private readonly _log: number;
  private _copying: Promise<void> | undefined;
  /** Whether the database has just been created. Nobody has registered yet, so a copy would be worth nothing. */
  private _isNew = false;
  /** Set when the service has started. */
  private _looking: ReturnType<typeof setInterval> | undefined;

  constructor(folder: string) {
    this._folder = folder;
    this._file = join(folder, FILE);
    this._older = join(folder, OLDER);
    try {
      mkdirSync(folder, { recursive: true });
      if (isLost(this._file, this._older)) throw new Damage();
      this._isNew = !existsSync(this._file);
      if (this._isNew) create(this._file);
      const log = `${this._file}-wal`;
      const hasEnded = !existsSync(log); // otherwise it was killed, or has found damage
      const logged = countLogged(log);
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
      // Of a service that has ended as it should, the records are checked when they are read. A damaged page could hide
      // records, so pages can't wait.
      if (hasEnded) checkPages(this._database);
      else checkRecords(this._database);
      const { log: read } = this._database.prepare('PRAGMA wal_checkpoint').get() as { log: number };
      if (read < logged) console.error(`${log} was damaged. The last hour before the service ended may be lost.`);
      this._put = this._database.prepare(
        'INSERT INTO records VALUES (?, ?, ?, ?) ON CONFLICT DO UPDATE SET value = excluded.value, sum = excluded.sum',
      );
      this._readLast = this._database.prepare(READ_LAST);
      this._delete = this._database.prepare('DELETE FROM records WHERE part = ? AND key = ?');
      this._deletePart = this._database.prepare('DELETE FROM records WHERE part = ?');
      this._log = openSync(log, 'r+');
    } catch (error) {
      throw new UnusableData(this._explain(error as Error));
    }
  }

  *read(part: string, isOnlyLast = false): Generator<[key: string, value: unknown, size: number]> {
    const reader = this._readers.pop() ?? this._database.prepare(READ);
    const rows = (isOnlyLast ? this._readLast.all(part) : reader.iterate(part)) as Iterable<RecordRow>;
    try {
      // Reads the records one by one. All texts together would take as much memory again as the values made from them.
      for (const { key, value, sum } of rows) {
        if (sum !== sumOf([part, key, value])) throw new Damage(`${part} ${key}`);
        yield [key, JSON.parse(value), value.length];
      }
    } catch (error) {
      throw this._judge(error as Error);
    } finally {
      this._readers.push(reader);
    }
  }

  write(rows: readonly Row[]): void {
    this.together(() => {
      for (const [part, key, text] of rows) {
        if (key === undefined) this._deletePart.run(part);
        else if (text === undefined) this._delete.run(part, key);
        else this._put.run(part, key, text, sumOf([part, key, text]));
      }
    });
  }

  together(work: () => void): void {
    const isInside = this._database.isTransaction;
    try {
      if (!isInside) this._database.exec('BEGIN IMMEDIATE');
      work();
      if (!isInside) this._database.exec('COMMIT');
      noteAttempt(true);
    } catch (error) {
      noteAttempt(false);
      if (!isInside && this._database.isTransaction) this._database.exec('ROLLBACK');
      throw this._judge(error as Error);
    }
  }

  /** Resolves when a power failure can't lose what was written. A killed process loses nothing anyway. */
  async sync(): Promise<void> {
    await promisify(fdatasync)(this._log);
  }

  /**
   * Empties the log now and each hour. Keeps a copy of the data beside the file, and replaces it each day. New data are
   * first copied after an hour, or at the next start.
   */
  keepOlder(): void {
    this._looking ??= setInterval(() => this.keepOlder(), HOUR).unref();
    this._emptyLog();
    const isNew = this._isNew;
    this._isNew = false;
    // A clock that was ahead may have left a copy from the future.
    const isCopied = existsSync(this._older) && Math.abs(Date.now() - statSync(this._older).mtimeMs) < DAY;
    if (isNew || isCopied || this._copying) return;
    this._copying = this._copy()
      .catch((error) => console.error('No copy of the data was made:', error))
      .finally(() => {
        this._copying = undefined;
      });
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
      // Releases the lock now. Otherwise it would last until the statements are garbage-collected.
      this._database.exec('PRAGMA journal_mode = DELETE; PRAGMA locking_mode = NORMAL; SELECT 1 FROM records LIMIT 1');
    } catch (error) {
      // Nothing is lost: the next start reads the rest from the file beside it.
      console.error(`${this._file} stays in two pieces:`, (error as Error).message);
    } finally {
      closeSync(this._log);
      this._database.close();
    }
  }

  /**
   * Moves all changes from the log into the database. If the log is damaged, SQLite drops the rest of it at the next
   * start, without an error.
   */
  private _emptyLog(): void {
    try {
      this._database.exec('PRAGMA wal_checkpoint(TRUNCATE)');
    } catch (error) {
      console.error(`The changes stay in ${this._file}-wal:`, (error as Error).message);
    }
  }

  private async _copy(): Promise<void> {
    const copy = `${this._older}.new`;
    rmSync(copy, { force: true });
    create(copy);
    await backup(this._database, copy, { rate: COPIED_AT_ONCE });
    // Checks the new copy before it replaces the last one. If the disk has failed since the start, the last copy is all
    // that there is.
    try {
      await once(new Worker(CHECK, { workerData: copy, execArgv: [] }), 'exit');
    } catch (error) {
      this._checkNow();
      throw error;
    }
    renameSync(copy, this._older);
  }

  /** Ends the service if its data is damaged. Everybody waits meanwhile. */
  private _checkNow(): void {
    try {
      checkRecords(this._database);
    } catch (error) {
      this._judge(error as Error);
    }
  }

  /**
   * Returns what to throw after an error. If data is damaged, a running service ends at once, because it would answer
   * wrongly, or save more of that. Its log stays behind, so the next start checks everything.
   */
  private _judge(error: Error): Error {
    const isStarting = !this._looking;
    const isOfDatabase = 'sqliteCode' in error;
    if (error instanceof Damage || (isOfDatabase && DAMAGED.test(error.message))) {
      const message = `${this._file} is damaged. Start the service again.`;
      if (isStarting) return new UnusableData(message);
      console.error(message);
      process.exit(1);
    }
    return isStarting && isOfDatabase ? new UnusableData(this._explain(error)) : error;
  }

  /** Says why the data can't be used, and what to do. Damaged files are moved away. */
  private _explain(error: Error): string {
    const { message } = error;
    if (BUSY.test(message))
      return `Deriri seems to be running already: another process uses ${this._file}. End it first.`;
    if (!DAMAGED.test(message) && !(error instanceof Damage)) {
      // Whoever has data here would miss it in another folder.
      const way = existsSync(this._file)
        ? 'Mend that, and start again.'
        : 'Name another folder by --data, or mend this one.';
      return `${this._file} can't be written (${message}). ${way}`;
    }
    (this._database as DatabaseSyncInstance | undefined)?.close();
    return rescue(this._file, this._older);
  }
}

/** Creates a file that only its owner can read. */
function create(file: string): void {
  closeSync(openSync(file, 'a', 0o600));
}
