import type { MoveDifficulty } from '../../chess/quality/difficulty.ts';
import type { RawPly } from '../../chess/quality/normalise.ts';

/** A line of an engine's output, for the request of that id. */
export interface OutputReply {
  id: number;
  line: string;
}

/** A notice of the engine service. `readNotice` reads its text. */
export interface NoticeReply {
  msg?: string;
}

/** The refusal of a command, for example because the session has ended. */
export interface RefusalReply {
  id?: number | 'ping';
  errorResult?: string;
}

/** The analysis of a whole game. */
export interface GameReply {
  id: number;
  msg: string;
  analysis: RawPly[];
  difficulty?: MoveDifficulty[] | null;
  initPos?: unknown;
  duration?: unknown;
  peakEngines?: unknown;
}
