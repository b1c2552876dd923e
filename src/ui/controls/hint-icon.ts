import '../notices/tooltip.ts';
import type { Markup } from '../../foundation/markup.ts';
import { IconButton } from './icon.ts';

/** A help icon that shows its text as a tooltip. */
export function hintIcon(hint: string | undefined, className: string): Markup | undefined {
  if (!hint) return undefined;
  return IconButton.createHTML({ iconName: 'help', tooltip: hint, className: `${className} ov-mobile-tooltip` });
}
