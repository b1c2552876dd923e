// Measures the time from a search command until the engine's first line, with the app's own client and the local
// service.
import { WebSocket } from 'ws';
import { CloudEngine } from '../../src/analysis/engine/cloud-engine.ts';
import { PgnParser } from '../../src/chess/pgn/pgn-parser.ts';
import { spread, withService } from '../bench-app.ts';

const GOAL_MS = 300;
const STARTS = 5;
const PANELS = 20;
/** How long the player looks at each move. The engine is then deep in the position that the player leaves. */
const LOOK_MS = 400;
const GAME = `1.e4 e5 2.Nf3 d6 3.d4 Bg4 4.dxe5 Bxf3 5.Qxf3 dxe5 6.Bc4 Nf6 7.Qb3 Qe7 8.Nc3 c6 9.Bg5 b5 10.Nxb5 cxb5
  11.Bxb5+ Nbd7 12.O-O-O Rd8 13.Rxd7 Rxd7 14.Rd1 Qe6 15.Bxd7+ Nxd7 16.Qb8+ Nxb8 17.Rd8# 1-0`;

/** Opens an engine panel as a new guest. */
async function openPanel(url: string): Promise<CloudEngine> {
  const headers = { 'content-type': 'application/json' };
  const reply = await fetch(`${url}api/get_mobile_load_data`, { method: 'POST', headers, body: '{}' });
  const { sid } = (await reply.json()) as { sid: string };
  return new CloudEngine({ host: '', port: 0, username: '', sessionType: 'new', testId: sid });
}

async function firstLine(engine: CloudEngine, fen?: string): Promise<number> {
  const start = performance.now();
  const line = new Promise<void>((done) => {
    const hear = () => {
      engine.unsubscribe('lineArrived', hear);
      done();
    };
    engine.on('lineArrived', hear);
  });
  engine.requestInfiniteAnalysis({ fen, searchParams: { multipv: 5 } });
  await line;
  return performance.now() - start;
}

/** Connects the app's client with a service. */
function useService(url: string): void {
  const address = `${url.replace('http', 'ws')}ws/`;
  const Connection = class extends WebSocket {
    constructor() {
      super(address);
    }
  };
  Object.assign(globalThis, { WebSocket: Connection });
}

const pause = (ms: number) => new Promise((done) => setTimeout(done, ms));

const cold: number[] = [];
const opening: number[] = [];
const steps: number[] = [];

for (let start = 0; start < STARTS; start++) {
  await withService(async (url) => {
    useService(url);
    const engine = await openPanel(url);
    cold.push(await firstLine(engine));
    engine.destroy();
  });
}

await withService(async (url) => {
  useService(url);
  await pause(2000); // nobody opens a panel before seeing the app
  for (let panel = 0; panel < PANELS; panel++) {
    const engine = await openPanel(url);
    opening.push(await firstLine(engine));
    engine.destroy();
  }
  const engine = await openPanel(url);
  const [game] = new PgnParser().parsePGN(GAME).pgnGames;
  for (const fen of game?.moveList.getFenArray() ?? []) {
    steps.push(await firstLine(engine, fen));
    await pause(LOOK_MS);
  }
  engine.destroy();
});

console.log(`From the command to the engine's first line; the goal is ${GOAL_MS} ms
panel opened:                  ${spread(opening)}
step through a game:           ${spread(steps)}
while the engine still starts: ${spread(cold)}\n`);
