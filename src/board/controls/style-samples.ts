import './style-samples.css';
import { html, type Markup } from '../../foundation/markup.ts';
import type { BoardStyle } from '../view/board-styles.ts';
import { loadStyleSheet } from '../view/style-sheets.ts';

const PIECES = ['king', 'queen', 'rook', 'bishop', 'knight', 'pawn'];

/** Four squares in a board style. */
export function boardSample({ name, type }: BoardStyle): Markup {
  const square = (id: string, shade: string) =>
    html`<div class="ov-square ov-square-${shade}" data-square-id="${id}"></div>`;
  return html`<div class="ov-board-squares-sample ov-board-style-${name} ${type}">${square('a4', 'light')}${square('b4', 'dark')}${square('a3', 'dark')}${square('b3', 'light')}</div>`;
}

/** The twelve pieces in a piece style, with its name below: the blindfold styles look nearly alike. */
export function pieceSample({ name, label }: { name: string; label: string }): Markup {
  const set = (colour: string) =>
    html`<div class="ov-piece-samples-colour-set">${PIECES.map((piece) => html`<div class="ov-piece-${colour}${piece}"></div>`)}</div>`;
  return html`<div class="ov-piece-samples ov-piece-style-${name}">${set('white')}${set('black')}</div><div class="ov-piece-samples-label">${label}</div>`;
}

/**
 * Scrolls a list of samples to the chosen one. Loads each style when its sample comes near, because all styles together
 * have about 1 MB. The caller must disconnect the observer.
 */
export function showSamples(list: Element, kind: 'board' | 'piece'): IntersectionObserver {
  const row = list.querySelector('.ov-selectable-list-choices') as Element;
  const chosen = row.querySelector('.ov-select-selected')?.getBoundingClientRect();
  const { left, width } = row.getBoundingClientRect();
  if (chosen) row.scrollLeft += chosen.left - left - (width - chosen.width) / 2;
  const observer = new IntersectionObserver(
    (entries) => {
      for (const { isIntersecting, target } of entries) {
        if (isIntersecting) loadStyleSheet(kind, target.getAttribute('value') ?? '');
      }
    },
    { root: row, rootMargin: '0px 40%' },
  );
  for (const item of row.children) observer.observe(item);
  return observer;
}
