// Checks a copy of the data in a thread of its own. A large copy takes seconds, in which the service has to answer.
import { workerData } from 'node:worker_threads';
import { DatabaseSync } from '@photostructure/sqlite';
import { checkRecords } from './check-records.mjs';

const copy = new DatabaseSync(workerData);
copy.exec('PRAGMA journal_mode = DELETE'); // otherwise it would need further files beside it
checkRecords(copy);
copy.close();
