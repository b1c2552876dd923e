// This file is JavaScript, because the thread that checks copies has no compiler.
import { crc32 } from 'node:zlib';

/** Thrown if the data is damaged. */
export class Damage extends Error {}

/** SQLite finds a damaged page, but not a changed letter in a text. */
export const sumOf = (row) => crc32(row.join('\n'));

/**
 * Throws if a page or a record is damaged. Uses no prepared statements: until these are garbage-collected, the file stays
 * open, and Windows can't move it.
 */
export function checkRecords(database) {
  const refuse = (reason) => {
    throw new Damage(reason);
  };
  database.function('check_page', (verdict) => (verdict === 'ok' ? 1 : refuse(verdict)));
  database.function('check_sum', (part, key, value, sum) =>
    sum === sumOf([part, key, value]) ? 1 : refuse(`${part} ${key}`),
  );
  // The first check compares all records with their index.
  database.exec(`
    SELECT check_page(integrity_check) FROM pragma_integrity_check;
    SELECT check_sum(part, key, value, sum) FROM records;
  `);
}
