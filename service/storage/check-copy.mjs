// Checks a copy of the data in a thread of its own. A large copy takes seconds, in which the service has to answer.
import { workerData } from 'node:worker_threads';
import { DatabaseSync } from '@photostructure/sqlite';

const copy = new DatabaseSync(workerData);
copy.exec('PRAGMA journal_mode = DELETE'); // otherwise it would need further files beside it
const { integrity_check: verdict } = copy.prepare('PRAGMA integrity_check(1)').get();
copy.close();
if (verdict !== 'ok') throw new SyntaxError(verdict);
