/*
 * Checks how events are fired and subscriptions ended, how mixins are merged into a class, and how
 * an `AbortSignal` ends what is tied to it. Mock functions record who was called, with which data
 * and context.
 */
import { expect, test, vi } from 'vitest';
import { EventAggregator } from './events.ts';
import { listen, onEnd } from './lifetime.ts';
import { applyMixins } from './mixins.ts';

test.each([
  [false, false],
  [true, true],
  [0, true],
  [null, true],
  [undefined, true],
])('after a subscriber that returns %j the event goes on: %j', (result, goesOn) => {
  // Only an exact `false` stops the event: 0, null and undefined let it go on to `later`, and
  // `fire` returns true.
  const hub = new EventAggregator<{ moved: string }>();
  const later = vi.fn();
  hub.on('moved', () => result);
  hub.on('moved', later);
  expect(hub.fire('moved', 'e4')).toBe(goesOn);
  expect(later.mock.calls).toEqual(goesOn ? [['e4']] : []);
});

test('each subscription has its own context, and is ended by itself', () => {
  const hub = new EventAggregator();
  const callback = vi.fn();
  for (const context of ['first', 'second', undefined]) hub.on('moved', callback, context);
  // Without a context one subscription goes, the earliest: "first" is missing from the contexts
  // below. An unknown function removes nothing.
  hub.unsubscribe('moved', callback);
  hub.unsubscribe('moved', () => {});
  hub.fire('moved');
  hub.unsubscribeAll('moved');
  expect(hub.fire('moved')).toBe(true);
  expect(callback.mock.contexts).toEqual(['second', undefined]);
});

test('an event reaches those who were there when it began, unless they leave before their turn', () => {
  const hub = new EventAggregator();
  const [leaver, stayer, newcomer] = [vi.fn(), vi.fn(), vi.fn()];
  hub.on('moved', () => {
    hub.on('moved', newcomer);
    hub.unsubscribe('moved', leaver);
    // Unlike `unsubscribe` for one callback, this doesn't keep `stayer` from its turn in the
    // running event.
    hub.unsubscribeAll('moved');
  });
  hub.on('moved', leaver);
  hub.on('moved', stayer);
  hub.fire('moved');
  expect([leaver, stayer, newcomer].map(({ mock }) => mock.calls.length)).toEqual([0, 1, 0]);
});

test('a mixin brings its methods and static values, and a method that both have runs twice', () => {
  const calls: string[] = [];
  class Mixin {
    static kind = 'mixed';
    get size() {
      return 1;
    }
    destroy(why: string) {
      calls.push(`mixin ${why}`);
    }
  }
  class Panel {
    destroy(why: string) {
      calls.push(`panel ${why}`);
    }
  }
  applyMixins(Panel, EventAggregator, Mixin);
  const panel = new Panel() as Panel & EventAggregator;
  // A mixin's constructor doesn't run for `Panel`, so the hub's state must be set up by hand.
  panel.initAggregator();
  panel.on('closing', () => false);
  panel.destroy('now');
  // The class's own `destroy` runs before the mixin's, with the same argument. The getter `size`
  // isn't carried over.
  expect([panel.fire('closing'), 'size' in panel, calls]).toEqual([false, false, ['panel now', 'mixin now']]);
  expect([Panel.name, Reflect.get(Panel, 'kind'), panel.constructor]).toEqual(['Panel', 'mixed', Panel]);
});

test('what is tied to a life ends with it, and at once when it is over already', () => {
  const hub = new EventAggregator();
  const life = new AbortController();
  const [heard, undo] = [vi.fn(), vi.fn()];
  listen(hub, 'moved', heard, life.signal);
  hub.fire('moved', 1);
  life.abort();
  // The signal is aborted already, so `undo` runs at once, without arguments.
  onEnd(life.signal, undo);
  hub.fire('moved', 2);
  expect([heard.mock.calls, undo.mock.calls]).toEqual([[[1]], [[]]]);
});
