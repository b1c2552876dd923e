import svgpath from 'svgpath';
import { ball, type Figure } from './figure.ts';

/** The colours of one side's pieces. */
export interface Paint {
  fill: string;
  /** Where the light doesn't reach. */
  shade: string;
  edge: string;
  /** Of lines and marks. */
  ink: string;
  /** Of the trimmed parts. If undefined, they are painted like the rest. */
  trim?: string;
  /** Of the plate behind the figure. */
  plate?: string;
}

/** How the figures of a set are drawn. It is the same for both sides. */
export interface Finish {
  /** How `fill` and `shade` are spread over a part. If undefined, the part is flat. */
  shading?: keyof typeof GRADIENTS | 'rim' | 'hatched';
  /** The outline's width. */
  edge: number;
  /** Whether the outline has square corners and lies outside the figure. */
  blocky?: boolean;
  /** Whether a shadow lies on the ground. */
  grounded?: boolean;
  /** A shape behind the figure, which is then drawn smaller. */
  plate?: string;
}

const stops = (...list: [offset: number, colour: string][]) =>
  list.map(([offset, colour]) => `<stop offset='${offset}' stop-color='${colour}'/>`).join('');
const linear = (place: string, content: string) => `<linearGradient id='g' ${place}>${content}</linearGradient>`;
const IN_BOX = "gradientUnits='userSpaceOnUse'";

const GRADIENTS = {
  slope: ({ fill, shade }: Paint) => linear(`${IN_BOX} x1='-7' y1='8' x2='7' y2='40'`, stops([0, fill], [1, shade])),
  polished: ({ fill, shade }: Paint) => linear('', stops([0, shade], [0.3, fill], [0.42, fill], [0.9, shade])),
  split: ({ fill, shade }: Paint) => linear(`${IN_BOX} x1='-1' x2='1'`, stops([0.5, fill], [0.5, shade])),
  glossy: ({ fill, shade }: Paint) =>
    `<radialGradient id='g' cx='.33' cy='.35' r='.7'>${stops([0, fill], [1, shade])}</radialGradient>`,
};

const path = (outline: string, attributes = '') =>
  `<path d='${svgpath(outline).round(2).rel().round(2)}'${attributes}/>`;

function definitions({ shading }: Finish, paint: Paint): string {
  if (!shading || shading === 'rim') return '';
  if (shading !== 'hatched') return GRADIENTS[shading](paint);
  const stripes = stops([0.55, paint.fill], [0.55, paint.shade]);
  return linear(`${IN_BOX} x1='0' y1='0' x2='.7' y2='1.5' spreadMethod='repeat'`, stripes);
}

function part(outline: string, id: number, { shading }: Finish, { fill, shade }: Paint): string {
  if (shading !== 'rim' && shading !== 'hatched') return path(outline, ` fill='${shading ? 'url(#g)' : fill}'`);
  // The lit face is the part itself, moved towards the light and clipped to its own outline.
  const use = (attributes: string) => `<use href='#p${id}' ${attributes}/>`;
  const [under, reach] = shading === 'rim' ? [shade, 3] : ['url(#g)', 4.6];
  return `<clipPath id='c${id}'>${path(outline, ` id='p${id}'`)}</clipPath>${use(`fill='${under}'`)}<g clip-path='url(#c${id})'>${use(`x='${-reach}' fill='${fill}' stroke='none'`)}</g>${use("fill='none'")}`;
}

function drawing({ parts, script, lines, marks, eyes = [] }: Figure, finish: Finish, paint: Paint): string {
  const pen = (outline: string, colour: string, width: number) =>
    path(outline, ` fill='none' stroke='${colour}' stroke-width='${width}'`);
  const spot = (outline: string, colour: string) => path(outline, ` fill='${colour}' stroke='none'`);
  return [
    ...parts.map((each, id) => {
      if (typeof each === 'string') return part(each, id, finish, paint);
      return paint.trim ? path(each.trim, ` fill='${paint.trim}'`) : part(each.trim, id, finish, paint);
    }),
    script && pen(script, paint.edge, 4.4 + 2 * finish.edge) + pen(script, paint.fill, 4.4),
    lines && pen(lines, paint.ink, 1.1),
    marks && spot(marks, paint.ink),
    ...eyes.map(
      ([x, y]) => path(ball(x, y, 3.7), " fill='#fff' stroke-width='1'") + spot(ball(x - 0.7, y + 0.5, 1.7), '#111'),
    ),
  ].join('');
}

/** The side of the square that a piece is drawn in. */
const SIZE = 45;

/**
 * Pieces side by side, as the text of an SVG picture with single quotes only. Safari rounds the sides of a square, so it
 * may not be quite square. With a fixed aspect ratio, the pieces would then move to the middle of the picture.
 */
export const pictureOf = (pieces: string[]): string =>
  `<svg xmlns='http://www.w3.org/2000/svg' preserveAspectRatio='none' viewBox='0 0 ${pieces.length * SIZE} ${SIZE}'>${pieces.join('')}</svg>`;

/** One piece of a picture. Its `place` is counted from the left. */
export function drawPiece(place: number, figure: Figure, finish: Finish, paint: Paint): string {
  const corners = finish.blocky ? "paint-order='stroke'" : "stroke-linejoin='round' stroke-linecap='round'";
  const ground = finish.grounded ? "<ellipse cx='1' cy='40' rx='15.5' ry='2.8' opacity='.22' stroke='none'/>" : '';
  let content = drawing(figure, finish, paint);
  if (finish.plate) {
    const plate = path(finish.plate, ` fill='${paint.plate}' stroke='#1b1e23' stroke-width='1.1'`);
    content = `${plate}<g transform='matrix(.76 0 0 .76 0 5.4)'>${content}</g>`;
  }
  const box = `x='${place * SIZE}' width='${SIZE}' height='${SIZE}' viewBox='${-SIZE / 2} 0 ${SIZE} ${SIZE}'`;
  const piece = `<svg ${box} stroke='${paint.edge}' stroke-width='${finish.edge}' ${corners}>${definitions(finish, paint)}${ground}${content}</svg>`;
  return piece.replace(/(?<= id='|#)[gpc](?=\d*['")])/g, `$&${place}-`); // an id may occur only once in a picture
}
