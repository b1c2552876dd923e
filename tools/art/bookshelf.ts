/*
 * Builds a web page of two shelves with 80 random books each, blurs it in the browser and takes a
 * screenshot. The page belongs to the caller: its content is replaced and its viewport keeps the
 * new size.
 */
import type { Page } from 'playwright';
import { randomFrom } from '../random.ts';

const SIZE = { width: 720, height: 180 };
const LEATHERS = ['#8c4a3a', '#46637a', '#5d7355', '#a88450', '#74526b', '#8a7a66', '#3f6f73'];

/** Shelves full of books, out of focus, as a JPEG file. Text can stand in front of them. */
export async function bookshelfFile(page: Page): Promise<Buffer> {
  // The fixed seed repeats the same books on every run. The order of the `random` calls counts:
  // one more call inside `book` would change all that follows.
  const random = randomFrom(1);
  const book = () => {
    const leather = LEATHERS[Math.floor(random() * LEATHERS.length)];
    const label = 15 + 40 * random();
    const spine = `linear-gradient(90deg, #0004, #fff3 35%, #0004), linear-gradient(#0000 ${label}%, #e6d3a0 ${label}% ${label + 9}%, #0000 ${label + 9}%), ${leather}`;
    // Books are 10 to 26 pixels wide and may not shrink, so 80 of them take at least 800 pixels,
    // more than the 720 of the picture. The shelf is thus always full, and the surplus is clipped.
    return `<i style="flex:0 0 ${10 + 16 * random()}px;height:${76 + 20 * random()}%;background:${spine}"></i>`;
  };
  const shelf = `<div style="display:flex;align-items:end;height:50%;overflow:hidden;border-bottom:7px solid #6d5238;box-sizing:border-box">`;
  const shelves = [0, 1].map(() => `${shelf}${Array.from({ length: 80 }, book).join('')}</div>`);
  await page.setViewportSize(SIZE);
  await page.setContent(
    `<body style="margin:0;background:#4a3a2b"><main style="height:100vh;filter:blur(2px)">${shelves.join('')}`,
  );
  return page.screenshot({ type: 'jpeg', quality: 45 });
}
