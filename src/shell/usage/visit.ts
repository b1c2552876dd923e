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

/** The id that this device keeps for years. Asking for it renews its cookie. */
export function renewVisitorId(): string {
  const id = getCookie(VISITOR_COOKIE) || randomTimeId();
  setCookie(VISITOR_COOKIE, id, VISITOR_DAYS);
  return id;
}

/** The session and the page view that usage is counted in. Their ids are random, and none is that of the sign-in. */
export class Visit {
  trackingId = randomHexId();
  sessionId = randomHexId();
  pageViewId = randomHexId();
  lastActivity = Date.now();
  previousPageView: Past | undefined;
  previousSession: Past | undefined;
  /** Holds until a report has told of the session. */
  isNewSession = true;
  private readonly _cookieDomain: string;
  private readonly _sessionLength: number;

  /** Goes on from where the last start left off. */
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

  /** Notes an activity. After a pause longer than a session's length it begins a new session. */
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
