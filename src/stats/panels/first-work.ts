import { onEnd } from '../../foundation/lifetime.ts';

type Work = () => Promise<void>;

interface BusyPanel extends Element {
  showBusy(): void;
}

/** The longest time that panels out of sight wait for those in sight. */
const MAX_WAIT_MS = 1000;
const waiting = new WeakMap<Element, Work>();

// All panels share one observer, which reports the new ones together.
const observer = new IntersectionObserver((news) => {
  const seen = news.filter(({ isIntersecting }) => isIntersecting);
  const drawn = Promise.all(seen.map(({ target }) => begin(target)));
  const late = new Promise((done) => setTimeout(done, MAX_WAIT_MS));
  const others = news.filter((panel) => !seen.includes(panel));
  void Promise.race([drawn, late]).then(() => others.map(({ target }) => begin(target)));
});

/**
 * Does a panel's first work: at once if the panel is in sight, otherwise after all those in sight. A view may be
 * several windows high. Until then the panel shows that it is busy.
 */
export function beginInTurn(panel: BusyPanel, work: Work, life: AbortSignal): void {
  panel.showBusy();
  if (document.hidden) {
    void work(); // the observer is silent in background tabs, and users expect them to be ready
    return;
  }
  waiting.set(panel, work);
  observer.observe(panel);
  onEnd(life, () => forget(panel));
}

async function begin(panel: Element): Promise<void> {
  const work = waiting.get(panel);
  forget(panel);
  await work?.();
}

function forget(panel: Element): void {
  waiting.delete(panel);
  observer.unobserve(panel);
}
