// This file is JavaScript, because the thread that checks copies has no compiler.
import { crc32 } from 'node:zlib';

/** Thrown if the data is damaged. */
export class Damage extends Error {}

/** SQLite finds a damaged page, but not a changed letter in a text. */
export const sumOf = (row) => crc32(row.join('\n'));

const refuse = (reason) => {
  throw new Damage(reason);
};

// The checks use no prepared statements: until these are garbage-collected, the file stays open, and Windows can't move
// it.

/** Throws if a page is damaged, or if a record can't be found by its key. */
export function checkPages(database) {
  database.function('check_page', (verdict) => (verdict === 'ok' ? 1 : refuse(verdict)));
  database.exec('SELECT check_page(integrity_check) FROM pragma_integrity_check');
}

/** Throws if a page or a record is damaged. */
export function checkRecords(database) {
  checkPages(database);
  database.function('check_sum', (part, key, value, sum) =>
    sum === sumOf([part, key, value]) ? 1 : refuse(`${part} ${key}`),
  );
  database.exec('SELECT check_sum(part, key, value, sum) FROM records');
}
