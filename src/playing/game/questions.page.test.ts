/*
 * Measures in a real browser whether notices fit on a phone's screen during a game. The
 * stylesheets are imported for their effect alone, since the measured boxes depend on them. Each
 * test sets the size of the page, marks it as being in playing mode, seats the player and then
 * compares rectangles.
 */
import '../../styles/app.css';
import '../playing-ui.css';
import { expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { loadCatalogue, loadTextsOf } from '../../foundation/i18n/load-catalogue.ts';
import { LOCALES } from '../../foundation/i18n/locales.ts';
import { DIRECT_SEEK_CLASS, NotifyContainer } from '../notify/notify-container.ts';
import { TestTable } from '../test-table.ts';

test('in every language what waits for an answer fits between the clock and the edge of a short phone', async () => {
  await page.viewport(360, 640);
  document.body.classList.add('ov-mobile-view-playing', 'ov-body-playing-playing-mode');
  const table = new TestTable();
  table.board.parentElement?.classList.add('ov-playing-playing-mode');
  // That is 480, which leaves the 160 pixels down to the edge at 640.
  const belowClock = 48 + 360 + 2 * 36;
  const outside = () => {
    const questions = document.querySelectorAll('notify-panel, ov-dialog > :not([inert])');
    // An element that isn't rendered has no client rectangles, so questions still waiting for
    // their turn drop out here.
    const inSight = [...questions].filter((one) => one.getClientRects().length > 0);
    const parts = inSight.flatMap((one) => [one, ...one.querySelectorAll('button')]);
    // Without this count, a page that shows no question yet would pass with an empty list. If it
    // fails, `expect.poll` tries again.
    expect(parts).toHaveLength(4); // one question at a time
    const isOutside = ({ top, bottom }: DOMRect) => top < belowClock || bottom > 640;
    return parts.filter((part) => isOutside(part.getBoundingClientRect())).map(({ textContent }) => textContent);
  };
  for (const locale of Object.keys(LOCALES)) {
    await loadCatalogue(locale);
    await loadTextsOf('playing');
    const room = table.sitDown();
    room.tellState();
    // A challenge, a draw offer and the question about the absent opponent now compete for the
    // same place.
    NotifyContainer.create({ className: DIRECT_SEEK_CLASS, buttons: [{ label: 'Accept' }] });
    room.offerDraw('black');
    room.say('<force_resign player="bob"/>');
    await expect.poll(outside, { message: locale }).toEqual([]);
    // With the draw offer gone, another question can take its place, and it has to fit as well.
    NotifyContainer.closeAll({ className: 'ov-draw-notify-g1' });
    await expect.poll(outside, { message: locale }).toEqual([]);
    table.sitDown('g2').tellState();
  }
});

test('during a game, a challenge shows its time and that it is unrated, however long its other texts are', async () => {
  await page.viewport(390, 844);
  document.body.classList.add('ov-mobile-view-playing', 'ov-body-playing-playing-mode');
  const table = new TestTable();
  table.board.parentElement?.classList.add('ov-playing-playing-mode');
  table.sitDown().tellState();
  await loadCatalogue('de_DE');
  await loadTextsOf('playing');
  // The name has 45 characters, so that it competes for room with the time and the terms.
  const seek = `<seek seek_id="1" from="${'long.name'.repeat(5)}@localhost" direct="ann" rated="False" init_time="900"
    per_move_time="10" from_rating="1500" seek_pos="4k3/8/8/8/8/8/4P3/4K3 w - - 0 1"/>`;
  const message = new DOMParser().parseFromString(`<message>${seek}</message>`, 'text/xml').documentElement;
  table.playing.getXMPP().onSeekMessage(message);
  const content = document.querySelector('.ov-notify-content')?.getBoundingClientRect() as DOMRect;
  for (const part of ['time-control', 'terms']) {
    const box = document.querySelector(`.ov-playing-direct-${part}`)?.getBoundingClientRect() as DOMRect;
    // Neither part may be squeezed to 50 pixels or less, or stick out at either side.
    expect([box.width > 50, box.left >= content.left, box.right <= content.right]).toEqual([true, true, true]);
  }
});
