import { sanitiseDrawing } from '../../foundation/sanitise.ts';

/** The drawing of a badge as the service sends it: SVG markup in parts, and the colours to paint them with. */
export interface BadgePicture {
  svg_string?: string;
  /** Small emblems that are laid over the main drawing. */
  svg_sub_string?: string;
  svg_sub_sub_string?: string;
  svg_sub_sub_sub_string?: string;
  badge_text_fill?: string;
  badge_stroke?: string;
  badge_fill?: string;
  badge_image_stroke?: string;
  badge_image_fill?: string;
  badge_sub_stroke?: string;
  badge_sub_fill?: string;
  badge_sub_sub_stroke?: string;
  badge_sub_sub_fill?: string;
  badge_sub_sub_sub_stroke?: string;
  badge_sub_sub_sub_fill?: string;
}

/** The classes that drawings may keep. Their elements get the colours and the text. */
const PARTS = ['badge', 'badge-text', 'badge-outline', 'badge-image'];
const EMBLEMS = [
  { part: 'sub', x: '23%', y: '5%' },
  { part: 'sub_sub', x: '60%', y: '5%' },
  { part: 'sub_sub_sub', x: '76%', y: '41%' },
] as const;
const EMBLEM_SIZE = { height: '15%', width: '15%' };

/** Draws a badge into its holder. If the drawing has a place for text, `text` is written there. */
export function drawBadge(holder: Element, picture: BadgePicture, text: string | undefined): void {
  holder.replaceChildren(readDrawing(picture.svg_string));
  for (const { part, ...place } of EMBLEMS) {
    const emblem = readDrawing(picture[`svg_${part}_string`]).querySelector('svg');
    if (!emblem) continue;
    paint(emblem, { ...place, ...EMBLEM_SIZE });
    paint(emblem, { stroke: picture[`badge_${part}_stroke`], fill: picture[`badge_${part}_fill`] });
    holder.querySelector('.badge')?.append(emblem);
  }
  const label = holder.querySelector('.badge-text');
  if (label && text) label.textContent = text;
  paint(label, { fill: picture.badge_text_fill });
  paint(holder.querySelector('.badge-outline'), { stroke: picture.badge_stroke, fill: picture.badge_fill });
  paint(holder.querySelector('.badge-image'), { stroke: picture.badge_image_stroke, fill: picture.badge_image_fill });
}

function readDrawing(markup = ''): DocumentFragment {
  return sanitiseDrawing(markup, PARTS);
}

function paint(part: Element | null, attributes: Record<string, string | undefined>): void {
  for (const [name, value] of Object.entries(attributes)) if (value) part?.setAttribute(name, value);
}
