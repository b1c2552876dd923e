// The service in a process of its own, for a benchmark. It tells its parent when it is ready and, whenever it is asked,
// what it has used so far: the processor time, or the memory.
import { startService } from '../service/server.ts';

const cpuMs = () => {
  const { user, system } = process.cpuUsage();
  return (user + system) / 1000;
};
const { url } = await startService({ folder: process.argv[2] as string });
process.on('message', (question) => {
  if (question === 'heap') globalThis.gc?.();
  process.send?.(question === 'heap' ? process.memoryUsage().heapUsed / 1e6 : cpuMs());
});
process.send?.({ url, startMs: cpuMs() });
