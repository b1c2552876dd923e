import '../../ui/controls/collapsible.ts';
import type { MarkResult, ProblemRecord } from '../records.ts';

interface Panel extends HTMLElement {
  show(): void;
  hide(): void;
}

interface ListPanel extends Panel {
  reset(): void;
  setProblemId(id: number): void;
  setMoveNumOffset(plies: number): void;
}

/** The panels of one screen. Endgames have neither mistakes nor tags. */
export interface Panels {
  info?: HTMLElement & {
    setProblem(record: ProblemRecord): void;
    clearProblemInfo(): void;
    setSource(reply: object): void;
    setSourceText(text: string): void;
  };
  voting?: Panel & { setStars(quality: number): void; setTargetId(id: number): void };
  mistakes?: ListPanel & { setNumberMistakes(count: number): void };
  history?: ListPanel & {
    setNumberHistory(count: number): void;
    isListShown(): boolean;
    showHistory(show: boolean): void;
  };
  session?: Panel & {
    setProblems(screen: HTMLElement): void;
    setProblemSetId(id: number | undefined): void;
    addResult(result: MarkResult): void;
    resetSession(): void;
    resetClock(): void;
    stopClock(): void;
    drawMiniGraph(): void;
    toggleVisible(): void;
  };
  comments?: Panel;
  tagging?: Panel;
}

/** Finds the panels that a screen has laid out. */
export function findPanels(screen: Element): Panels {
  const find = <Found extends Element>(tag: string) => screen.querySelector<Found>(`${tag}:defined`) ?? undefined;
  return {
    info: find('problem-info'),
    voting: find('star-voting'),
    mistakes: find('problem-mistakes'),
    history: find('problem-history'),
    session: find('problem-session'),
    comments: find('comments-panel'),
    tagging: find('tagging-panel'),
  };
}
