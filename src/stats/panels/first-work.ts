import { onEnd } from '../../foundation/lifetime.ts';

type Work = () => Promise<void>;

interface BusyPanel extends Element {
  showBusy(): void;
}

/** What is out of sight waits no longer for the rest. */
const LONGEST_MS = 1000;
const waiting = new WeakMap<Element, Work>();

// One for all panels: it tells of those that are new together.
const observer = new IntersectionObserver((news) => {
  const seen = news.filter(({ isIntersecting }) => isIntersecting);
  const drawn = Promise.all(seen.map(({ target }) => begin(target)));
  const late = new Promise((done) => setTimeout(done, LONGEST_MS));
  const others = news.filter((panel) => !seen.includes(panel));
  void Promise.race([drawn, late]).then(() => others.map(({ target }) => begin(target)));
});

/**
 * Does a panel's first work: at once if it can be seen, else when those in sight are drawn. A view is several windows
 * high. Until then the panel is busy.
 */
export function beginInTurn(panel: BusyPanel, work: Work, life: AbortSignal): void {
  panel.showBusy();
  if (document.hidden) {
    void work(); // of a tab in the background the observer tells nothing, and the user expects to find it ready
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
