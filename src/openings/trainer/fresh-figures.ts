import { onEnd } from '../../foundation/lifetime.ts';
import { ask, hear } from '../../foundation/net/ask.ts';
import { onMessage } from '../../foundation/net/element-socket.ts';
import { followSight, isInSight } from '../../foundation/page/in-sight.ts';
import { serviceTime } from '../../foundation/time/service-time.ts';
import { whenIdle } from '../../foundation/util/next-turn.ts';
import { openingMessages } from '../opening-messages.ts';
import type { TrainerContext } from './trainer-context.ts';
import type { TrainingDisplay } from './training-display.ts';

/** A training on another device sends a change every few seconds. The trainer waits until none has come for this time. */
const QUIET_MS = 10_000;

/**
 * Updates the numbers of due moves whenever the trainer or its list of repertoires comes into sight. Moves become due
 * as time passes, also while the app sleeps, and repertoires share moves. The trainer then also shows what the user has
 * done on other devices.
 */
export function keepFiguresFresh(context: TrainerContext, display: TrainingDisplay): void {
  const { screen, controller, life } = context;
  const { list } = controller;
  const follow = followOthers(context, display);
  const countList = () => {
    for (const { name } of list.getRepertoireTreeData().getRoot().children) list.redrawLabel(name, true);
  };
  const whenSeen = (place: Element, count: () => void) => {
    const changed = (isSeen: boolean) => {
      if (!isSeen) return;
      void follow();
      count();
    };
    followSight(place, changed, life);
  };
  whenSeen(screen, () => display.updateWhenIdle());
  whenSeen(list, () => whenIdle(countList));
}

/**
 * Shows what other devices have changed, as soon as the trainer is in sight. Returns a function to call whenever that may
 * be the case.
 */
function followOthers({ screen, socket, controller, analysis, life }: TrainerContext, display: TrainingDisplay) {
  let isBehind = false;
  let loadedAt = serviceTime();
  let timer: ReturnType<typeof setTimeout> | undefined;
  const follow = async () => {
    if (!isBehind || !isInSight(screen)) return;
    isBehind = false;
    const askedAt = serviceTime();
    // Ends a game of the computer that waits behind another view. The user may never return to it.
    const isInGame = analysis.isPlaying() && analysis.checkVisibility();
    if (!isInGame && (await controller.follow())) {
      loadedAt = askedAt;
      display.updateWhenIdle();
    } else followLater();
  };
  const followLater = () => {
    isBehind = true;
    clearTimeout(timer);
    timer = setTimeout(follow, QUIET_MS);
  };
  hear(socket, openingMessages, 'repertoires-changed', followLater, life);
  /** Makes up for news that were lost with the last connection. */
  const catchUp = async () => {
    const { haveChanged } = await ask(socket, openingMessages, 'ot-have-changed', { since: loadedAt });
    isBehind ||= haveChanged;
    await follow();
  };
  onMessage(socket, 'connectionStarted', () => void catchUp().catch(() => {}), life);
  // To the service, the user's other tabs in this browser are the same device. But each tab stores its changes until the
  // service has them, and the browser tells the others of that.
  const stored = ({ key }: StorageEvent) => {
    isBehind ||= /^ot-(changes|unsaved-learning):/.test(key ?? '');
  };
  window.addEventListener('storage', stored, { signal: life });
  onEnd(life, () => clearTimeout(timer));
  return follow;
}
