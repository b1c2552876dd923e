import { createHash } from 'node:crypto';

const HOST = /^\.?[\w-]+(\.[\w-]+)*$/;

/** The settings of a build, each with the form that its value must have. */
const FORMS: Record<string, RegExp> = {
  DERIRI_API_ORIGIN: /^https?:\/\/[\w.-]+(:\d+)?$/,
  DERIRI_SOCKET_HOST: HOST,
  DERIRI_COOKIE_DOMAIN: HOST,
};

/** The first script of both start pages. */
const BEGINNING = `
  var _ovLogLevel = 2;
  var _ovSoundPath = '';
  var _ovImgPath = '';
  var wsDefaultPort = 443;
  // Extensions and translators add sheets of other origins, which may be refused each time.
  const isOwn = ({ href, src }) => String(href ?? src).startsWith(location.origin);
  // The browser may have cached a network's login page, or a lasting redirect to it, in place of a file. Good files aren't
  // requested again: while the network still answers with that page, it would replace them.
  const renew = (file) => {
    const load = async (cache) => {
      const reply = await fetch(file, { cache, signal: AbortSignal.timeout(30000) });
      if (!reply.ok || /html/.test(reply.headers.get('content-type'))) throw reply;
      await reply.blob(); // a reload would end the request, and the old content could stay
    };
    return load('default').catch(() => load('no-cache')).catch(() => {});
  };
  const renewAll = (...others) => {
    const files = performance.getEntriesByType('resource').map(({ name }) => name);
    return Promise.all([...others, ...files.filter((name) => /assets.*[.](js|css)$/.test(name))].map(renew));
  };
  // Code is missing. When the app tries again, the cache has the right files.
  addEventListener('vite:preloadError', () => renewAll());
  // In place of a style sheet, a network's login page may have come. The browser then loads a sheet without rules. The page
  // and the bundler request a sheet again only after an error.
  document.addEventListener('load', (event) => {
    const { target } = event;
    if (!target.matches?.('link[rel=stylesheet]') || !isOwn(target) || target.sheet?.cssRules.length) return;
    event.stopPropagation();
    target.dispatchEvent(new Event('error'));
  }, true);
  document.addEventListener('error', ({ target }) => {
    // Without its script or its style sheet the page can only try again.
    const isVital = target.matches?.('script[type=module], link[rel=stylesheet]') && isOwn(target);
    if (isVital && document.body.matches('.ov-loading')) {
      setTimeout(() => renewAll(target.src ?? target.href).then(() => location.reload()), 5000);
    }
    // Safari remembers that a script was lost while it was preloaded, until something else requests the same address.
    if (target.matches?.('link[rel=modulepreload]')) fetch(target.href).catch(() => {});
  }, true);
`;

/**
 * Sets the theme until the service has said who the user is. Otherwise a light page would begin dark. A script in the
 * body would have to wait for the style sheet, and the page might be drawn before it.
 */
const THEME = `
  try {
    if (localStorage['theme-prefs:latest'] === '"light"') {
      new MutationObserver((_, observer) => {
        if (!document.body) return;
        document.body.classList.add('ov-theme-light');
        observer.disconnect();
      }).observe(document.documentElement, { childList: true });
    }
  } catch {}
`;

/**
 * Sends a page's first requests while its main script is still loading. When the app makes the same requests,
 * `AjaxRequest` takes these replies. In the app's page, this script is below `mobile-ui`. In that of the web site, it is
 * in the head, because the style sheet delays all scripts below it.
 */
const FIRST_REQUESTS = `
  var _ovFirstReplies = {};
  {
    const app = document.querySelector('mobile-ui');
    const server = app?.getAttribute('ajax-server') ?? '';
    const ask = (path, data) => {
      const [address, body] = [server + path, JSON.stringify(data)];
      const headers = { 'content-type': 'application/json;charset=UTF-8' };
      const reply = fetch(address, { method: 'POST', credentials: 'include', headers, body });
      reply.catch(() => {}); // whoever takes the reply handles that
      _ovFirstReplies[address + body] = reply;
    };
    // The phone's app first asks the phone about itself, and sends that, too.
    if (!('Capacitor' in window)) {
      ask('/api/get_mobile_load_data', { platform: /android/i.test(navigator.userAgent) ? 5 : 6, installedVersion: 1 });
    }
    if (!app) ask('/api/site-screen', { pathname: location.pathname });
  }
`;

type Settings = Record<string, string | undefined>;

/**
 * Writes the service's addresses into a start page, in place of `{{NAME}}`, and the page's own scripts and its policy in
 * place of `{{BEGINNING}}`, `{{THEME}}`, `{{FIRST_REQUESTS}}` and `{{POLICY}}`. An address that isn't set stays empty,
 * which means the server that the page came from. A value of the wrong form stops the build. `codeRequests` is a script
 * that is added to the first requests.
 */
export function fillSettings(template: string, settings: Settings, codeRequests = ''): string {
  const page = template
    .replace('{{BEGINNING}}', BEGINNING)
    .replace('{{THEME}}', THEME)
    .replace('{{FIRST_REQUESTS}}', FIRST_REQUESTS + codeRequests);
  return page.replace(/\{\{(\w+)\}\}/g, (_, name: string) => {
    if (name === 'POLICY') return contentPolicy(page, settings);
    const value = settings[name] ?? '';
    if (value && !FORMS[name]?.test(value)) throw new Error(`${name} can't be "${value}"`);
    return value;
  });
}

/**
 * Says what a page may load: no scripts but the app's own files and those written in the page, and no data but the
 * service's. Pictures can be anywhere, as users may link them.
 */
function contentPolicy(page: string, settings: Settings): string {
  const { DERIRI_API_ORIGIN: api = '', DERIRI_SOCKET_HOST: host, DERIRI_COOKIE_DOMAIN: domain } = settings;
  // The load data name the sockets' ports, and the host of the playing service, which is in the cookies' domain.
  const sockets = host ? [`wss://${host}:*`, domain && `wss://*.${domain.replace(/^\./, '')}:*`] : ['ws:', 'wss:'];
  const scripts = Array.from(page.matchAll(/<script>(.*?)<\/script>/gs), ([, script = '']) => {
    return `'sha256-${createHash('sha256').update(script).digest('base64')}'`;
  });
  const sources = {
    'default-src': ["'self'"],
    'script-src': ["'self'", ...scripts],
    'style-src': ["'self'", "'unsafe-inline'"],
    'img-src': ['http:', 'https:', 'data:', 'blob:'],
    'font-src': ["'self'", 'data:'],
    'connect-src': ["'self'", api, ...sockets],
    // The library of the statistics' grid makes its workers from blobs.
    'worker-src': ["'self'", 'blob:'],
    'object-src': ["'none'"],
    'base-uri': ["'none'"],
  };
  return Object.entries(sources)
    .map(([kind, places]) => [kind, ...places.filter(Boolean)].join(' '))
    .join('; ');
}
