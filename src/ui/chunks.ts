import { translate, translateContext } from '../foundation/i18n/translate.ts';
import { Logger } from '../foundation/logger.ts';
import { canReload, isReplaced } from '../foundation/page/release.ts';
import { connectionOr } from '../foundation/util/keep-loading.ts';
import { afterDrawing, inNextTurn, whenIdle } from '../foundation/util/next-turn.ts';
import { explainWait, findSnackbar, withWaitNotice } from './notices/long-wait.ts';

const log = new Logger('chunks');
const NOTICE_MS = 10_000;
/** A dead connection may never fail by itself. */
const REMINDER_MS = 30_000;
/** How long a slow phone takes to show what the page has drawn. */
const SHOWING_MS = 50;

/** The code that loads on demand, by the tag of the element that it brings. `features.ts` fills it. */
export const chunks = new Map<string, () => Promise<unknown>>();

/** Whether the app has the code of an element, or can load it. */
export function hasFeature(tag: string): boolean {
  return Boolean(customElements.get(tag)) || chunks.has(tag);
}

/**
 * Calls `use` when an element's code has loaded; never if the app has no such code. If loading fails, a notice offers
 * to try again, so `use` may run much later: it must check whether it is still wanted.
 * Set `isInAddress` if the page's address leads to the same view. The page may then reload by itself when a new release
 * has replaced it.
 * Set `drawsFirst` if the user already has something to read. The page then draws it before it requests the code, and
 * calls `use` in a later turn than the one in which the code runs.
 */
export function withFeature(tag: string, use: () => void, isInAddress = false, drawsFirst = false): void {
  if (customElements.get(tag)) use();
  else if (chunks.has(tag)) void attempt(tag, use, isInAddress, drawsFirst);
}

/** Loads an element's code once the caller has finished its work. The elements in the page then come to life. */
export function loadLater(tag: string, loaded = () => {}): void {
  if (chunks.has(tag)) inNextTurn(() => withFeature(tag, loaded));
}

/**
 * Loads the code of elements while the page is idle, before anybody needs it. Each waits for the one before it: all at
 * once would keep a slow phone busy for too long. Fails without a notice.
 */
export function preload(...tags: string[]): void {
  const [tag, ...others] = tags;
  if (!tag) return;
  const goOn = () => preload(...others);
  whenIdle(() => load(tag).then(goOn, (error) => log.warn(error, `could not preload ${tag}`)));
}

const lossText = () => translate('This part of the app could not be loaded.');
const updateText = () => translate('The app has been updated.');

function offer(text: string, actionText: string, actionHandler: () => void): void {
  findSnackbar()?.showSnackBar(text, { actionText, actionHandler, timeout: NOTICE_MS });
}

const offerReload = (text: string) => offer(text, translateContext('page', 'Reload'), () => window.location.reload());

// The bundler fires this for any code that fails to load, even if this file didn't ask for it.
globalThis.window?.addEventListener('vite:preloadError', async () => {
  if (await isReplaced()) offerReload(updateText());
});

/** The latest attempt to load each element's code. Only this one is repeated by itself. */
const attempts = new Map<string, object>();

/** Loads code and calls `use`. After a failure, does so again when the user asks for it, or by itself. */
async function attempt(tag: string, use: () => void, isInAddress: boolean, drawsFirst: boolean, wasAsked = false) {
  const own = {};
  attempts.set(tag, own);
  findSnackbar()?.hide(lossText());
  mark(tag, 'ov-awaiting-code');
  // A page requests a script only once at a time. If there is no answer, only a fresh page can ask again.
  const reminder = setInterval(() => isInSight(tag) && offerReload(explainWait()), REMINDER_MS);
  const error = await withWaitNotice(drawsFirst ? loadInSteps(tag) : load(tag)).catch((reason: Error) => reason);
  clearInterval(reminder);
  mark(tag, error ? 'ov-lost-code' : undefined);
  if (!error) return use();
  log.error(error, `could not load ${tag}`);

  const isOld = await isReplaced();
  if (isOld && isInAddress && isInSight(tag) && canReload()) return window.location.reload();
  const repeat = (isAsked: boolean) => void attempt(tag, use, isInAddress, drawsFirst, isAsked);
  const isLatest = () => attempts.get(tag) === own;
  if (isOld) offerReload(updateText());
  // Firefox and older browsers remember a failed script: then only a fresh page helps.
  else if (wasAsked && navigator.onLine) offerReload(lossText());
  else offer(lossText(), translate('Try again'), () => repeat(true));
  do await connectionOr(NOTICE_MS);
  while (isLatest() && !isInSight(tag)); // the user has left the empty view
  if (isLatest()) repeat(wasAsked);
}

/** Resolves when the page's latest changes can be seen. That takes some frames longer than drawing them. */
export function isOnScreen(): Promise<void> {
  return new Promise((done) => (document.hidden ? done() : afterDrawing(() => setTimeout(done, SHOWING_MS))));
}

/** Looks at what is around the elements, because they may be hidden until their code has loaded. */
function isInSight(tag: string): boolean {
  return [...document.querySelectorAll(tag)].some(({ parentElement: place }) => {
    // On phones, many parents have no box of their own. Browsers then call them invisible.
    while (place && getComputedStyle(place).display === 'contents') place = place.parentElement;
    return place?.checkVisibility();
  });
}

/** Marks the elements with this tag, for the style sheets: their code is being loaded, or it couldn't be loaded. */
function mark(tag: string, state: 'ov-awaiting-code' | 'ov-lost-code' | undefined): void {
  for (const { classList } of document.querySelectorAll(tag)) {
    classList.remove('ov-awaiting-code', 'ov-lost-code');
    if (state) classList.add(state);
  }
}

const load = async (tag: string) => void (await chunks.get(tag)?.());

/** The page can draw and react before the code is requested, and again after it has run. */
async function loadInSteps(tag: string): Promise<void> {
  await isOnScreen();
  await load(tag);
  await new Promise<void>(inNextTurn);
}
