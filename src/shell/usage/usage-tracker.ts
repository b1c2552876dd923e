import { Logger } from '../../foundation/logger.ts';
import { report } from '../../foundation/net/ask.ts';
import { WebSocketClient } from '../../foundation/net/socket.ts';
import { type Action, usageMessages, usageReport } from './usage-report.ts';
import { renewVisitorId, Visit } from './visit.ts';

declare global {
  /**
   * The tracker to which the screens report what the user did. `_c09` is another name for it. Both are undefined on a
   * page without the shell.
   */
  var _ova: UsageTracker | undefined;
  var _c09: UsageTracker | undefined;
}

const log = new Logger('usage');
const ROBOTS = /bot|curl|java|slurp|spider|crawl/i;
const MAX_ERROR_REPORTS = 5;

/** Reports page loads, some actions and uncaught errors to the service. It lives as long as the page. */
export class UsageTracker {
  private readonly _visitorId = renewVisitorId();
  /** Undefined for a robot, which isn't counted. */
  private readonly _visit: Visit | undefined;
  private readonly _socket: WebSocketClient | undefined;
  private _errorCount = 0;

  constructor(cookieDomain: string, sessionMinutes: number) {
    globalThis._c09 = this;
    if (ROBOTS.test(navigator.userAgent)) return;
    this._visit = new Visit(cookieDomain, sessionMinutes);
    this._socket = WebSocketClient.init();
    // The load time is known only once the load event is over.
    const reportPageLoad = () => setTimeout(() => this._send());
    if (document.readyState === 'complete') reportPageLoad();
    else window.addEventListener('load', reportPageLoad);
  }

  /** Reports something that the user did. Never throws. */
  reportAction(name = 'action', argument: object = {}): void {
    try {
      this._visit?.touch();
      this._send({ name, argument });
    } catch (error) {
      log.error(error, 'bad session update');
    }
  }

  /** Call it for each uncaught error. */
  reportError({ message: msg, filename: source, lineno, colno, error }: ErrorEvent): void {
    if (msg.startsWith('ResizeObserver loop')) return; // no error: the browser reports the new size a frame later
    log.error(error ?? msg, 'uncaught error');
    if (this._errorCount++ >= MAX_ERROR_REPORTS) return;
    this.reportAction('error', { msg, source, lineno, colno, stack: error?.stack });
  }

  private _send(action?: Action): void {
    if (!this._visit || !this._socket) return;
    report(this._socket, usageMessages, 'ovaps', usageReport(this._visit, this._visitorId, action));
    this._visit.isNewSession = false;
  }
}
