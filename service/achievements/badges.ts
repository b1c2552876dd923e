/** The pictures in the middle of badges. All but the pawn have a number below. */
const EMBLEMS = {
  pawn: 'M50 20a12 12 0 0 1 7 21.700h6v7h-6c1 10 5 16 12 21v7H31v-7c7-5 11-11 12-21h-6v-7h6A12 12 0 0 1 50 20z',
  squares: 'M32 20h36v36H32zM36 24v14h14V24zM50 38v14h14V38z',
  tick: 'M29 40l8-8 9 9 18-19 8 8-26 27z',
  flame: 'M52 15c3 10 16 14 16 28a18 17 0 0 1-36 0c0-7 4-11 7-15 1 4 3 6 5 7 0-8 2-15 8-20z',
  steps: 'M30 44h11v13H30zM44.500 33h11v24h-11zM59 21h11v36H59z',
  crown: 'M29 25l11 10 10-16 10 16 11-10-5 31H34z',
};
export type Emblem = keyof typeof EMBLEMS;

/** The colours of the levels, named after metals and stones: background, edge, and emblem with text. */
const LEVELS = [
  ['#d39a66', '#8f5a2c', '#3d2108'],
  ['#ccd3db', '#838d9a', '#262d36'],
  ['#f2c650', '#b08216', '#453000'],
  ['#31363f', '#969fae', '#f4f1ea'],
  ['#c4ebf7', '#4f9fc0', '#0f3a4f'],
];

/** A hexagonal stone with a lighter facet at the top. The app adds the text. */
const picture = (emblem: Emblem) =>
  `<svg viewBox="0 0 100 100"><g class="badge">
    <path class="badge-outline" stroke-width="5" stroke-linejoin="round" d="M50 4l40 23v46L50 96 10 73V27z"/>
    <path fill="#fff" fill-opacity=".16" d="M50 7l37 21.500L50 50 13 28.500z"/>
    <path class="badge-image" fill-rule="evenodd" d="${EMBLEMS[emblem]}"/>
    <text class="badge-text" x="50" y="81" font-size="21" font-weight="700" text-anchor="middle"></text>
  </g></svg>`;

/** The picture of an achievement of a level from 1 to 5, with its colours and the text on it. */
export function badge(emblem: Emblem, level: number, text: string) {
  const [ground, edge, ink] = LEVELS[level - 1] ?? [];
  return {
    svg_string: picture(emblem),
    badge_fill: ground,
    badge_stroke: edge,
    badge_image_fill: ink,
    badge_text: text,
    badge_text_fill: ink,
  };
}
