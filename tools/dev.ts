// Serves the sources as they change, with the local service behind them: `npm run dev`, or `npm run dev -- --port 5180`.
import { parseArgs } from 'node:util';
import { createServer, type ProxyOptions } from 'vite';
import { localPage } from '../service/http.ts';
import { startService } from '../service/server.ts';
import { galleryAnswers } from './gallery/answers.ts';

const { values } = parseArgs({ options: { port: { type: 'string', default: '5173' } } });
const service = await startService({ test: true, answers: galleryAnswers });
// The service answers only its own pages.
const toService: ProxyOptions = { target: service.url, ws: true, headers: { origin: service.url } };
const server = await createServer({
  plugins: [{ name: 'local-page', transformIndexHtml: localPage }],
  server: {
    host: '127.0.0.1',
    port: Number(values.port),
    proxy: { '^/(api|account|gamedb|test|ws|xmpp)/': toService },
  },
});
await server.listen();
console.log(`The app: ${server.resolvedUrls?.local[0]}\nThe gallery: ${server.resolvedUrls?.local[0]}gallery.html`);
