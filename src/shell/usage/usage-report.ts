import { exchange } from '../../foundation/net/ask.ts';
import type { Visit } from './visit.ts';

/** Something that the user did. A report without an action is about the loading of the page. */
export interface Action {
  name: string;
  argument: object;
}

/** The message about the app's use. The service never replies. */
export const usageMessages = { ovaps: exchange<object, never>() };

/** The share of page loads that report all their timings. */
const TIMED_SHARE = 0.1;

/** The data of one usage report, under the service's short names and in its order. */
export function usageReport(visit: Visit, visitorId: string, action?: Action): object {
  const { previousPageView, isNewSession } = visit;
  return {
    id: visit.trackingId,
    sid: visit.sessionId,
    pvid: visit.pageViewId,
    r: document.referrer,
    u: window.location.href,
    ts: visit.lastActivity,
    ov1: visitorId,
    ...(action && { a: action.name, arg: action.argument }),
    ...(previousPageView && (!action || isNewSession) && { lpvid: previousPageView.id, lpvts: previousPageView.time }),
    ...(!action && pageLoad()),
    ...(isNewSession && newSession(visit)),
  };
}

function pageLoad(): object {
  const [timing] = performance.getEntriesByType('navigation') as PerformanceNavigationTiming[];
  return {
    pl: true,
    plms: timing && Math.round(timing.loadEventEnd),
    ...(Math.random() > 1 - TIMED_SHARE && { ti: timing?.toJSON() }),
  };
}

function newSession({ previousSession }: Visit): object {
  return {
    ns: true,
    tso: new Date().getTimezoneOffset(),
    dw: screen.width,
    dh: screen.height,
    vw: window.innerWidth,
    vh: window.innerHeight,
    sd: window.devicePixelRatio,
    l: navigator.language,
    ...(previousSession && { lsid: previousSession.id, lsts: previousSession.time }),
  };
}
