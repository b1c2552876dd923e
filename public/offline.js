// A service worker that opens the app in a browser that can't reach the service. For this it stores the start page and
// the files that the page needs at first. The app then tells the user that it waits for a connection. See also
// src/shell/start/offline.ts.

const START = '/index.html';
/** A phone in a tunnel may never get an answer. */
const ANSWER_LIMIT_MS = 10_000;
/** A proxy answers with this status, or a higher one, if it can't reach the service. */
const UNREACHED = 502;
const { search, searchParams } = new URL(location.href);

/** The ids of the pages that were opened from the cache. Only they get their files from it, too. */
const stranded = new Set();

addEventListener('install', (event) => event.waitUntil(keepStart()));
addEventListener('activate', (event) => event.waitUntil(takeOver()));
addEventListener('fetch', (event) => {
  const { request, clientId } = event;
  if (request.method !== 'GET') return;
  if (request.mode === 'navigate') event.respondWith(openPage(event));
  else if (stranded.has(clientId)) event.respondWith(caches.match(request).then((kept) => kept ?? fetch(request)));
});

/** Stores the start page and its files. If one can't be fetched, those of an earlier version stay in use. */
async function keepStart() {
  const page = await fetch(START, { cache: 'no-cache' });
  const content = await page.clone().text();
  if (!content.includes('<mobile-ui')) throw new Error('this is an error page, or the login page of a network');
  const cache = await caches.open(search);
  const files = [...content.match(/\/assets\/[\w.-]+/g), ...searchParams.getAll('texts')];
  await Promise.all(files.map((file) => keepFile(cache, file)));
  await cache.put(START, page); // only now, because without it the files aren't used
  await skipWaiting();
}

async function keepFile(cache, path) {
  const file = await fetch(path);
  // A network's login page comes with the status 200.
  if (!file.ok || file.headers.get('content-type')?.includes('html')) throw new Error(`${path} is missing`);
  await cache.put(path, file);
}

async function takeOver() {
  for (const name of await caches.keys()) if (name !== search) await caches.delete(name);
  // Lets the browser request a page while this worker is still starting.
  await registration.navigationPreload?.enable();
}

async function openPage({ request, preloadResponse, resultingClientId }) {
  const answer = Promise.resolve(preloadResponse).then((page) => page ?? fetch(request));
  const late = new Promise((done) => setTimeout(done, ANSWER_LIMIT_MS));
  // These have no time limit: the app reloads only when the service answers, and a link with a code may work only once.
  const isAwaited = request.isReloadNavigation || new URL(request.url).search;
  const page = await (isAwaited ? answer : Promise.race([answer, late])).catch(() => undefined);
  // Without a connection, Firefox resolves the preloaded answer with an error, where others reject it.
  if (page && page.type !== 'error' && page.status < UNREACHED) return page;
  const kept = await caches.match(START);
  if (!kept) return answer;
  stranded.add(resultingClientId);
  return kept;
}
