/*
 * Checks that the linter refuses the ways listed here to turn text into nodes, and lets similar
 * harmless lines pass.
 */
import { expect, test } from 'vitest';
import { lintErrors } from './test-linter.ts';

const FORBIDDEN = [
  'element.innerHTML = text;',
  'element.innerHTML += text;',
  'element.firstChild.outerHTML ||= text;',
  "element['innerHTML'] = text;",
  'Object.assign(element, { innerHTML: text });',
  'Object.assign(element, { outerHTML });',
  "Reflect.set(element, 'innerHTML', text);",
  "element?.insertAdjacentHTML('beforeend', text);",
  'element.setHTMLUnsafe(text);',
  'Document.parseHTMLUnsafe(text);',
  'range.createContextualFragment(text);',
  'frame.srcdoc = text;',
  "frame.setAttribute('srcdoc', text);",
  "document.execCommand('insertHTML', false, text);",
  'document.write(text, text);',
  'frame.contentDocument?.writeln(text);',
  "new DOMParser().parseFromString(text, 'text/html');",
  'parser.parseFromString(text, type);',
];

const HARMLESS = [
  'text = element.innerHTML + element.outerHTML;',
  'element.textContent = text;',
  'file.write(text);',
  "new DOMParser().parseFromString(text, 'text/xml');",
];

test('the check lets no screen make nodes from a text by itself', () => {
  // Each sample takes one line of a single file, so the line number of an error, less one, is its
  // index here. A sample must therefore not contain a line break.
  const lines = [...FORBIDDEN, ...HARMLESS];
  // Other rules may object to these fragments too, so only errors whose message mentions fill()
  // count.
  const errors = lintErrors([['src/screen.ts', lines.join('\n')]]).filter(({ message }) => message.includes('fill()'));
  expect(new Set(errors.map(({ line }) => lines[line - 1]))).toEqual(new Set(FORBIDDEN));
});
