// A finger as the browser itself makes it: with hit testing, scrolling and the click after a touch.
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { cdp } from 'vitest/browser';
import { chromiumTest } from '../page/test-browsers.ts';
import '../../styles/app.css';
import { fill, html, trusted } from '../markup.ts';
import { nextFrame } from '../page/test-frame.ts';
import { Router } from '../router/router.ts';
import { EventDelegator } from './delegator.ts';
import { DragAndDrop } from './drag.ts';
import { ResizeHandles } from './resize-handles.ts';
import './long-press.ts';
import './stray-click.ts';

type Step = [type: 'touchStart' | 'touchMove', x: number, y: number] | [type: 'touchEnd' | 'touchCancel'];

async function touch(...steps: Step[]): Promise<void> {
  // The tests run in a frame that may be scaled to fit its window.
  const frame = (window.frameElement as Element).getBoundingClientRect();
  // If the frame is 400 pixels wide on the screen and 800 inside, the scale is 0.5, and x = 100 is
  // sent as `frame.left` + 50.
  const scale = frame.width / window.innerWidth;
  for (const [type, x, y = 0] of steps) {
    const touchPoints = x === undefined ? [] : [{ x: frame.left + x * scale, y: frame.top + y * scale }];
    await cdp().send('Input.dispatchTouchEvent', { type, touchPoints });
  }
}

/**
 * Resolves at the first such event. Listening on the window in the capture phase, it also hears
 * events that are stopped further down. Call it before the touch is sent, or the event may be
 * missed.
 */
const next = (type: string) =>
  new Promise((done) => window.addEventListener(type, done, { once: true, capture: true }));

/** Lifts the finger after the steps, and waits until the page has heard of it. */
async function touchAndLift(...steps: Step[]): Promise<void> {
  await Promise.all([next('touchend'), touch(...steps, ['touchEnd'])]);
}

const address = location.href;
let events: EventDelegator;
let box: HTMLElement;
let seen: string[];

beforeEach(async () => {
  // Frames and `performance.now()` stay real. Just these timers stand still until a test advances
  // them.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  window.dispatchEvent(new PointerEvent('pointerdown')); // or a test's first tap might be the second one of the last test
  // The link fills the upper half, y from 50 to 100. So touches at y = 120 hit the bare box, and
  // those at 70 hit the link.
  fill(
    document.body,
    html`<div style="position:fixed; left:50px; top:50px; width:200px; height:100px">
      <a class="ov-route-link" href="/game/77" style="display:block; height:50px">A game</a>
    </div>`,
  );
  box = document.body.firstElementChild as HTMLElement;
  seen = [];
  events = new EventDelegator();
  await nextFrame();
});
afterEach(() => {
  events.destroy();
  vi.useRealTimers();
  history.replaceState(null, '', address);
});

chromiumTest('a touch is a tap where the finger was, and a swipe is none', async () => {
  events.delegate(box, 'tap', '', ({ clientX, clientY }) => seen.push(`${Math.round(clientX)} ${Math.round(clientY)}`));
  await touchAndLift(['touchStart', 100, 120]);
  await touchAndLift(['touchStart', 100, 120], ['touchMove', 100, 145]);
  expect(seen).toEqual(['100 120']);
});

chromiumTest('a resting finger is a long press that bubbles, and no tap once somebody took it', async () => {
  events.delegate(document.body, 'tap', 'div', () => seen.push('tap'));
  events.delegate(document.body, 'long-press', 'div', (event) => {
    seen.push(`long press at ${Math.round(event.pageX)}`);
    event.preventDefault();
  });
  // The finger must have arrived before the clock is advanced. Otherwise there would be no press
  // yet that could grow long.
  await Promise.all([next('pointerdown'), touch(['touchStart', 100, 120])]);
  vi.advanceTimersByTime(500);
  await touchAndLift();
  expect(seen).toEqual(['long press at 100']);
});

chromiumTest('a tap on a route link runs its action, and the click after it leaves the page alone', async () => {
  new Router({ routes: [{ path: '/game/:id', action: ({ params }) => seen.push(`game ${params.id}`) }] });
  const [click] = await Promise.all([next('click'), touchAndLift(['touchStart', 100, 70])]);
  await nextFrame();
  expect([seen, location.pathname]).toEqual([['game 77'], '/game/77']);
  // Unprevented, the click would make the browser load the link's address and leave the test page.
  expect(click).toMatchObject({ defaultPrevented: true });
});

chromiumTest.each([
  ['lifted', 'touchEnd', false],
  ['taken away by the system', 'touchCancel', true],
] as const)('a box follows a finger until it is %s', async (_, end, cancelled) => {
  // Otherwise the browser might take the move for scrolling and cancel the pointer.
  box.style.touchAction = 'none';
  await nextFrame();
  await nextFrame();
  const source = new DragAndDrop({ container: box, center: false });
  const moved = new Promise((done) => source.on('dragMove', done));
  const ended = new Promise((done) => source.on('dragEnd', done));
  await Promise.all([moved, touch(['touchStart', 100, 120], ['touchMove', 160, 320])]);
  await nextFrame();
  await touch([end]);
  expect(await ended).toMatchObject({ cancelled, dragNode: box });
  // The finger moved by 60 and 200 pixels: 50 + 60 = 110 and 50 + 200 = 250. A cancelled drag
  // leaves the box there, too.
  expect([box.offsetLeft, box.offsetTop]).toEqual([110, 250]);
  source.destroy();
});

chromiumTest('a finger finds a resize handle at the corner, and pulls it instead of scrolling', async () => {
  const resizer = new ResizeHandles(box, { handles: ['br'], keepAspectRatio: false, roundTo: 1 });
  const resized = new Promise((done) => resizer.on('resized', done));
  const { right, bottom } = box.getBoundingClientRect();
  await nextFrame();
  await nextFrame();
  // From (240, 140) to (270, 220), so the box of 200 by 100 grows by 30 and 80.
  await touchAndLift(['touchStart', right - 10, bottom - 10], ['touchMove', right + 20, bottom + 70]);
  expect(await resized).toEqual({ width: 230, height: 180 });
  resizer.destroy();
});

chromiumTest.each(['tap', 'touchend'])(
  'what a %s puts under the finger is spared its click, but not the next',
  async (type) => {
    const tickBox = document.createElement('input');
    tickBox.type = 'checkbox';
    tickBox.style.cssText = 'position:absolute; inset:0; width:100%; height:100%; margin:0';
    // Covers the finger before the click comes. The press was on the box, so a click on the tick
    // box counts as stray.
    box.addEventListener(type, () => box.append(tickBox), { once: true });
    box.addEventListener('click', () => seen.push('click'));
    await touchAndLift(['touchStart', 100, 120]);
    await nextFrame();
    await Promise.all([next('change'), touchAndLift(['touchStart', 200, 120])]);
    // Had the first click counted too, there would be two clicks, and the tick would be gone
    // again.
    expect([seen, tickBox.checked]).toEqual([['click'], true]);
  },
);

const BUTTON = '<button>Retry</button>';
const OTHER = '<button>Solution</button>';
/**
 * In a row, `isSame` takes even a button with another text for the old one, if the tag and the
 * first class agree.
 */
const IN_A_ROW = '<table><tr><td><button>e4</button></table>';
// The columns are a description, the content before and after the first tap, the times of the taps
// in ms, the buttons whose taps count, and what differs in the later taps.
test.each<[string, string, string, number[], string, PointerEventInit?]>([
  ['a button that replaces the first', BUTTON, OTHER, [0, 300], 'Retry'],
  ['such a button while the user goes on tapping', BUTTON, OTHER, [0, 300, 600, 900], 'Retry'],
  ['such a button after a pause', BUTTON, OTHER, [0, 300, 800], 'Retry Solution'],
  ['such a button elsewhere', BUTTON, OTHER, [0, 300], 'Retry Solution', { clientX: 30 }],
  ['such a button with a mouse', BUTTON, OTHER, [0, 300], 'Retry Solution', { pointerType: 'mouse' }],
  ['a button beside which something appears', BUTTON, `${BUTTON}${OTHER}`, [0, 300], 'Retry Retry'],
  ['a button that is drawn anew', BUTTON, BUTTON, [0, 300], 'Retry Retry'],
  ['a row whose list is drawn anew', IN_A_ROW, IN_A_ROW.replace('e4', 'e5'), [0, 300], 'e4 e5'],
])('of several quick taps on %s, those count that users can mean', (_, first, next, times, pressed, more = {}) => {
  // A second ahead, so that the first tap can't belong to a series with an earlier press.
  const start = performance.now() + 1000;
  const tapAt = (ms: number, place: PointerEventInit) => {
    const target = box.querySelector('button') as Element;
    for (const type of ['pointerdown', 'pointerup', 'mousedown', 'click']) {
      const event = new PointerEvent(type, { bubbles: true, detail: 1, pointerType: 'touch', ...place });
      // The time is overwritten because the gaps between taps are measured by it, and nothing here
      // really waits.
      target.dispatchEvent(Object.defineProperty(event, 'timeStamp', { value: start + ms }));
    }
  };
  for (const type of ['tap', 'click']) {
    box.addEventListener(type, ({ target }) => seen.push(`${type} ${(target as Element).textContent}`));
  }
  fill(box, trusted(first));
  // With 0, 300 and 800, the second tap comes 300 ms after a release, less than QUICK_MS, and is
  // dropped. The third comes 500 ms after one and counts. With 0, 300, 600 and 900, the gaps stay
  // at 300, so the later taps are still judged by what the first one hit.
  for (const ms of times) {
    tapAt(ms, ms ? more : {});
    if (!ms) fill(box, trusted(next));
  }
  expect(seen).toEqual(pressed.split(' ').flatMap((name) => [`tap ${name}`, `click ${name}`]));
});

// The second tap follows at once, but the first button still lies where it was pressed. `isUnseen`
// finds that out with `elementFromPoint`, so the buttons need a real layout and real coordinates.
test.each([8, 14])('quick taps on two buttons beside each other, %i pixels apart, press both', (apart) => {
  fill(box, html`<button>a</button><button>b</button>`);
  const [a, b] = box.children as unknown as [HTMLElement, HTMLElement];
  a.style.cssText = b.style.cssText = 'float:left; width:50%; height:100%; margin:0';
  for (const type of ['tap', 'click']) {
    box.addEventListener(type, ({ target }) => seen.push(`${type} ${(target as Element).textContent}`));
  }
  const border = b.getBoundingClientRect().left;
  for (const [i, target] of [a, b].entries()) {
    const clientX = border + (i - 0.5) * apart;
    for (const type of ['pointerdown', 'pointerup', 'mousedown', 'click']) {
      const init = { bubbles: true, detail: i + 1, pointerType: 'touch', clientX, clientY: 120 };
      target.dispatchEvent(new PointerEvent(type, init));
    }
  }
  expect(seen).toEqual(['tap a', 'click a', 'tap b', 'click b']);
});

// A cell isn't among the CONTROLS, but its row is. So `controlOf` returns the same row for both
// taps, whatever changes in the cell.
test('the second of two quick taps counts on a cell that the first has made the stop of the Tab key', () => {
  fill(box, html`<table><tr><td tabindex="-1">!!</td></tr></table>`);
  const cell = box.querySelector('td') as HTMLElement;
  cell.addEventListener('tap', () => {
    cell.tabIndex = 0;
    seen.push('tap');
  });
  for (const type of ['pointerdown', 'pointerup', 'pointerdown', 'pointerup']) {
    cell.dispatchEvent(new PointerEvent(type, { bubbles: true, pointerType: 'touch', clientX: 70 }));
  }
  expect(seen).toEqual(['tap', 'tap']);
});

test('a quick second tap on something new presses nothing, but ends what a press has begun', () => {
  const tap = () => {
    for (const type of ['pointerdown', 'pointerup', 'mousedown', 'click'])
      box.firstElementChild?.dispatchEvent(new PointerEvent(type, { bubbles: true, detail: 1, pointerType: 'touch' }));
  };
  fill(box, html`<button>Open</button>`);
  tap();
  fill(box, html`<button>Next move</button>`);
  // Added after the first tap, so they record just the second one. Its press, tap and click are
  // stopped at the window, while the release gets through.
  for (const type of ['pointerdown', 'pointerup', 'tap', 'click']) box.addEventListener(type, () => seen.push(type));
  tap();
  expect(seen).toEqual(['pointerup']);
});

test('a button of a new dialog that was tapped too early can be tapped again at once', () => {
  fill(box, html`<ov-dialog><button>Ok</button></ov-dialog>`);
  box.addEventListener('tap', ({ target }) => seen.push((target as Element).localName));
  // The press on the dialog itself stands for one that its button has ignored. As the dialog is
  // one of the BOXES and contains the button, `isNextTap` lets the second press begin a new
  // series.
  for (const target of box.querySelectorAll('ov-dialog, button')) {
    for (const type of ['pointerdown', 'pointerup']) {
      target.dispatchEvent(new PointerEvent(type, { bubbles: true, pointerType: 'touch', clientX: 70 }));
    }
  }
  expect(seen).toEqual(['ov-dialog', 'button']);
});

chromiumTest.each([
  ['stays', false],
  ['vanishes', true],
])('the focus stays in the field that a tap has opened, if the tapped button %s', async (_, isHidden) => {
  fill(box, html`<button style="width:100%; height:100%"></button><input>`);
  const [button, field] = box.children as unknown as [HTMLElement, HTMLElement];
  button.addEventListener('tap', () => {
    button.hidden = isHidden;
    field.focus();
  });
  // Before `mouseup` comes `mousedown`, whose default action would take the focus from the field.
  // `mouseActed` prevents that if the focus is no longer where it was at the release.
  await Promise.all([next('mouseup'), touchAndLift(['touchStart', 100, 120])]);
  await nextFrame();
  expect(document.activeElement).toBe(field);
});

// The finger rests at y = 70. A button at "top:0" covers y from 50 to 90, and so the finger. One
// at "top:60px" covers 110 to 150.
chromiumTest.each([
  ['beside', 'top:60px', ['click']],
  ['under', 'top:0', []],
])('a resting finger loses its click only to what covers it: a button appears %s it', async (_, top, clicks) => {
  box.replaceChildren();
  box.addEventListener('click', () => seen.push('click'));
  await Promise.all([next('pointerdown'), touch(['touchStart', 100, 70])]);
  fill(box, html`<button style="position:absolute; ${top}; width:100%; height:40px"></button>`);
  await touchAndLift();
  // An empty list matches at once. So the check after another frame looks for a late click.
  await expect.poll(() => seen).toEqual(clicks);
  await nextFrame();
  expect(seen).toEqual(clicks);
});

test('after a swipe, a finger that stops the list taps nothing, but one on a list that grows above does', () => {
  const send = (...types: string[]) => {
    for (const type of types) box.dispatchEvent(new PointerEvent(type, { bubbles: true, pointerType: 'touch' }));
  };
  const scroll = (ago = 0) => {
    const timeStamp = { value: performance.now() - ago };
    document.dispatchEvent(Object.defineProperties(new Event('scroll'), { timeStamp }));
  };
  events.delegate(box, 'tap', '', () => seen.push('tap'));
  // A cancelled pointer is what a swipe looks like to the page. It also makes `stray-click.ts`
  // begin to listen for scrolling, so it must come before the scrolls.
  send('pointerdown', 'pointercancel');
  scroll();
  scroll();
  send('pointerdown', 'pointerup');
  expect(seen).toEqual([]);
  // This one counts although the scrolls are just as recent: the stopped press is still the latest
  // one, and `stopsList` is false while there is one.
  send('pointerdown', 'pointerup');
  expect(seen).toEqual(['tap']);

  send('pointerdown', 'pointercancel');
  // Now the scroll before the latest one is 500 ms old, beyond MOTION_MS, so the list isn't taken
  // to be in motion.
  scroll(500);
  scroll();
  send('pointerdown', 'pointerup');
  expect(seen).toEqual(['tap', 'tap']);
});

test("a drag makes no click, and a screen reader's later one is not taken for it", () => {
  box.addEventListener('click', () => seen.push('click'));
  for (const type of ['pointerdown', 'pointerup']) window.dispatchEvent(new PointerEvent(type));
  const click = new MouseEvent('click', { detail: 1 });
  // 2000 ms is beyond CLICK_MS, so the click isn't attributed to the press.
  box.dispatchEvent(Object.defineProperty(click, 'timeStamp', { value: click.timeStamp + 2000 }));
  expect(seen).toEqual(['click']);
});
