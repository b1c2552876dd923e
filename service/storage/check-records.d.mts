/*
 * Declares the types of check-records.mjs, which is plain JavaScript, for callers in TypeScript.
 */
import type { DatabaseSyncInstance } from '@photostructure/sqlite';

export class Damage extends Error {}
export function sumOf(row: readonly unknown[]): number;
export function checkPages(database: DatabaseSyncInstance): void;
export function checkRecords(database: DatabaseSyncInstance): void;
