// Checks a copy of the data in a thread of its own. A large copy takes seconds, in which the service has to answer.
import { workerData } from 'node:worker_threads';
import { DatabaseSync } from '@photostructure/sqlite';
import { checkRecords } from './check-records.mjs';

const copy = new DatabaseSync(workerData);
copy.exec('PRAGMA journal_mode = DELETE'); // otherwise it would need further files beside it
checkRecords(copy);
// The minute of this copy. The time of its file changes when somebody copies it.
copy.exec(`PRAGMA user_version = ${Math.floor(Date.now() / 60_000)}`);
copy.close();
