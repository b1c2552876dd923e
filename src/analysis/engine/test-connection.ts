/** What a client says to the engine service. */
export interface SentCommand {
  cmd: string;
  id: number;
  fen: string;
  engine: string;
  multipv: number;
  movetime?: number;
  depth?: number;
  searchmoves?: string[];
  moves?: string[];
}

/** A connection to the engine service, which the test plays. It stands in for `WebSocket`. */
export class EngineConnection {
  /** The newest connection. */
  static latest: EngineConnection;
  /** What was said on all connections. */
  static sent: SentCommand[] = [];
  readonly url: string;
  readyState = 0;
  onopen?: (event: object) => void;
  onmessage?: (event: object) => void;
  onclose?: (event: object) => void;

  constructor(url: string) {
    this.url = url;
    EngineConnection.latest = this;
  }

  /** The service speaks to whoever has connected last. */
  static tell(eventName: string, data: object): void {
    EngineConnection.latest.onmessage?.({ data: JSON.stringify({ eventName, data }) });
  }

  send(text: string): void {
    EngineConnection.sent.push(JSON.parse(text));
  }

  open(): void {
    this.readyState = 1;
    this.onopen?.({});
  }

  close(code = 1000): void {
    this.readyState = 3;
    this.onclose?.({ code });
  }
}
