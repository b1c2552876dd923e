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
  const belowClock = 48 + 360 + 2 * 36;
  const outside = () => {
    const questions = document.querySelectorAll('notify-panel, ov-dialog > :not([inert])');
    const inSight = [...questions].filter((one) => one.getClientRects().length > 0);
    const parts = inSight.flatMap((one) => [one, ...one.querySelectorAll('button')]);
    expect(parts).toHaveLength(8); // the challenge is hidden beside a draw offer
    const isOutside = ({ top, bottom }: DOMRect) => top < belowClock || bottom > 640;
    return parts.filter((part) => isOutside(part.getBoundingClientRect())).map(({ textContent }) => textContent);
  };
  for (const locale of Object.keys(LOCALES)) {
    await loadCatalogue(locale);
    await loadTextsOf('playing');
    const room = table.sitDown();
    room.tellState();
    NotifyContainer.create({ className: DIRECT_SEEK_CLASS, buttons: [{ label: 'Accept' }] });
    room.offerDraw('black');
    room.say('<force_resign player="bob"/>');
    await expect.poll(outside, { message: locale }).toEqual([]);
    table.sitDown('g2').tellState();
  }
});
