// Shows the app also to a browser that can't reach the service: the app then says so, and goes on by itself. Only for
// that it keeps the start page, with the files that the page begins with; see src/shell/start/offline.ts.

const START = '/index.html';
/** Milliseconds that a page may take to answer. A phone in a tunnel may wait for ever. */
const PATIENCE = 10_000;
/** From this status on, a server in between says that it can't reach the service. */
const UNREACHED = 502;
const { search, searchParams } = new URL(location.href);

/** The pages that were shown without the service. Whatever all others ask for passes this file by. */
const stranded = new Set();

addEventListener('install', (event) => event.waitUntil(keepStart()));
addEventListener('activate', (event) => event.waitUntil(takeOver()));
addEventListener('fetch', (event) => {
  const { request, clientId } = event;
  if (request.method !== 'GET') return;
  if (request.mode === 'navigate') event.respondWith(openPage(event));
  else if (stranded.has(clientId)) event.respondWith(caches.match(request).then((kept) => kept ?? fetch(request)));
});

/** Keeps the page and its files, all or nothing: those of two versions never mix. */
async function keepStart() {
  const page = await fetch(START, { cache: 'no-cache' });
  const files = (await page.clone().text()).match(/\/assets\/[\w.-]+/g); // an error's page names none, and is not kept
  const cache = await caches.open(search);
  await cache.addAll([...files, ...searchParams.getAll('texts')]);
  await cache.put(START, page);
  await skipWaiting();
}

async function takeOver() {
  for (const name of await caches.keys()) if (name !== search) await caches.delete(name);
  // A page is asked for while this file is still starting.
  await registration.navigationPreload?.enable();
}

async function openPage({ request, preloadResponse, resultingClientId }) {
  const answer = Promise.resolve(preloadResponse).then((page) => page ?? fetch(request));
  const late = new Promise((done) => setTimeout(done, PATIENCE));
  // The app reloads only when the service answers, and a link with a code may work only once.
  const isAwaited = request.isReloadNavigation || new URL(request.url).search;
  const page = await (isAwaited ? answer : Promise.race([answer, late])).catch(() => undefined);
  if (page && page.status < UNREACHED) return page;
  const kept = await caches.match(START);
  if (!kept) return answer;
  stranded.add(resultingClientId);
  return kept;
}
