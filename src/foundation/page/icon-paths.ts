/** The icons as paths of SVG, 24 units wide and high, by name. The build puts them here: see `vite.config.ts`. */
export const ICON_PATHS: Record<string, string> = {};
