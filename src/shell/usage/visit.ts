import { getCookie, setCookie } from '../../foundation/page/cookies.ts';
import { MINUTE } from '../../foundation/time/units.ts';
import { randomHexId, randomTimeId } from '../../foundation/util/ids.ts';

const VISITOR_COOKIE = '_ov1';
const VISITOR_DAYS = 5475;
const VISIT_COOKIE = '_ova1';
const VISIT_DAYS = 1825;

/** A page view or a session that is over, with the time of the last activity in it. */
interface Past {
  id: string;
  time: number;
}

/** Returns the id that this device keeps for years, and renews its cookie. */
export function renewVisitorId(): string {
  const id = getCookie(VISITOR_COOKIE) || randomTimeId();
  setCookie(VISITOR_COOKIE, id, VISITOR_DAYS);
  return id;
}

/**
 * The session and the page view in which the app's use is counted. Their ids are random, and not those of the login.
 */
export class Visit {
  trackingId = randomHexId();
  sessionId = randomHexId();
  pageViewId = randomHexId();
  lastActivity = Date.now();
  previousPageView: Past | undefined;
  previousSession: Past | undefined;
  /** True until the session has been reported. */
  isNewSession = true;
  private readonly _cookieDomain: string;
  private readonly _sessionLength: number;

  /** Continues the session of the last start, unless it has expired. */
  constructor(cookieDomain: string, sessionMinutes: number) {
    this._cookieDomain = cookieDomain;
    this._sessionLength = sessionMinutes * MINUTE;
    const [, trackingId, time, pageViewId, sessionId] =
      /^(\w+)\.(\d+)\.(\w+)\.(\w+)$/.exec(getCookie(VISIT_COOKIE) ?? '') ?? [];
    if (trackingId && pageViewId && sessionId) {
      this.trackingId = trackingId;
      this.sessionId = sessionId;
      this.lastActivity = Number(time);
      this.previousPageView = { id: pageViewId, time: this.lastActivity };
      this.isNewSession = false;
    }
    this.touch();
  }

  /** Records an activity. After a pause longer than a session's length, begins a new session. */
  touch(): void {
    const now = Date.now();
    if (now - this.lastActivity > this._sessionLength) {
      this.previousSession = { id: this.sessionId, time: this.lastActivity };
      this.previousPageView = { id: this.pageViewId, time: this.lastActivity };
      this.sessionId = randomHexId();
      this.pageViewId = randomHexId();
      this.isNewSession = true;
    }
    this.lastActivity = now;
    const value = [this.trackingId, now, this.pageViewId, this.sessionId].join('.');
    setCookie(VISIT_COOKIE, value, VISIT_DAYS, this._cookieDomain);
  }
}
