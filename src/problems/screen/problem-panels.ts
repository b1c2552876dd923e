import { chunks } from '../../board/chunks.ts';
import { Logger } from '../../foundation/logger.ts';
import type { Panels } from './panel-elements.ts';

const log = new Logger('problem-panels');

/** The panels that tell about a finished problem. Their code is fetched while the first problem is being solved. */
export class ProblemPanels {
  private readonly _screen: Element;
  private _panels: Panels | undefined;
  private _waiting: ((panels: Panels) => void)[] = [];

  constructor(screen: Element) {
    this._screen = screen;
  }

  /** Acts on the panels: at once, or in the same order when their code has come. */
  use(act: (panels: Panels) => void): void {
    if (this._panels) act(this._panels);
    else this._waiting.push(act);
  }

  /** Fetches their code. After a failure the next call tries again. */
  async load(): Promise<void> {
    if (this._panels) return;
    try {
      const guests = ['comments-panel', 'tagging-panel'].map((tag) => chunks.get(tag)?.());
      const [{ findPanels }] = await Promise.all([import('./panel-elements.ts'), ...guests]);
      this._panels = findPanels(this._screen);
      for (const act of this._waiting.splice(0)) act(this._panels);
    } catch (error) {
      log.error(error, 'could not load the panels');
    }
  }
}
