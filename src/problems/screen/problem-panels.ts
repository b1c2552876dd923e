import type { CommentsPanel } from '../../board/comments/comments-panel.ts';
import { hasFeature, withFeature } from '../../ui/chunks.ts';
import type { ProblemHistory } from '../panels/problem-history.ts';
import type { ProblemInfoPanel } from '../panels/problem-info.ts';
import type { ProblemMistakes } from '../panels/problem-mistakes.ts';
import type { ProblemSession } from '../panels/problem-session.ts';
import type { StarVoting } from '../panels/star-voting.ts';
import type { TaggingPanel } from '../tags/tagging-panel.ts';

/** The tag by which `withFeature` loads the panels' code. */
export const PANELS_CHUNK = 'problem-session';

/** The panels of one screen. Endgames have neither mistakes nor tags. */
export interface Panels {
  info?: ProblemInfoPanel;
  voting?: StarVoting;
  mistakes?: ProblemMistakes;
  history?: ProblemHistory;
  session?: ProblemSession;
  comments?: CommentsPanel;
  hasTags: boolean;
  /** Undefined until the first solution has loaded its code. */
  readonly tagging: TaggingPanel | undefined;
}

/** The panels about a finished problem. Their code loads while the first problem is being solved. */
export class ProblemPanels {
  private readonly _screen: Element;
  private _panels: Panels | undefined;
  private readonly _waiting: ((panels: Panels) => void)[] = [];

  constructor(screen: Element) {
    this._screen = screen;
  }

  /** Calls `act` with the panels: at once, or when their code has loaded. Keeps the order of the calls. */
  use(act: (panels: Panels) => void): void {
    if (this._panels) act(this._panels);
    else this._waiting.push(act);
  }

  /** Loads the code of the panels. After a failure, the next call tries again. */
  load(): void {
    if (this._panels) return;
    const parts = [PANELS_CHUNK, 'comments-panel'].filter(hasFeature);
    // One after the other: after a failure of both, the user could try again for only one.
    const loadNext = () => {
      const part = parts.shift();
      if (part) withFeature(part, loadNext);
      else this._arrived();
    };
    if (parts.length > 0) loadNext();
  }

  private _arrived(): void {
    this._panels = findPanels(this._screen);
    for (const act of this._waiting.splice(0)) act(this._panels);
  }
}

function findPanels(screen: Element): Panels {
  const find = <Found extends Element>(tag: string) => screen.querySelector<Found>(`${tag}:defined`) ?? undefined;
  return {
    info: find('problem-info'),
    voting: find('star-voting'),
    mistakes: find('problem-mistakes'),
    history: find('problem-history'),
    session: find('problem-session'),
    comments: find('comments-panel'),
    hasTags: screen.querySelector('tagging-panel') !== null,
    get tagging() {
      return find<TaggingPanel>('tagging-panel');
    },
  };
}
