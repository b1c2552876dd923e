/*
 * Opens the tag form on a page of its own, and follows a new tag from the button through the name
 * dialog to the selected field.
 */
import { expect, onTestFinished, test } from 'vitest';
import { fill } from '../../../foundation/markup.ts';
import './tag-editor.ts';
import { TagEditor, type Tags } from './tag-editor.ts';

async function open(tags: Tags): Promise<TagEditor> {
  const main = document.body.appendChild(document.createElement('main'));
  fill(main, TagEditor.create({ tags }));
  const editor = main.querySelector('tag-editor') as TagEditor;
  onTestFinished(() => {
    editor.destroy();
    main.remove();
  });
  await editor.available();
  return editor;
}

/**
 * Takes the last match, which is the newest dialog if several are in the document.
 */
const tap = (selector: string) =>
  [...document.querySelectorAll(selector)].at(-1)?.dispatchEvent(new CustomEvent('tap', { bubbles: true }));
const inputOf = (name: string) => document.querySelector(`input[name="${name}"]`) as HTMLInputElement;

async function addTag(name: string): Promise<void> {
  tap('.ov-create-new-game-tag');
  // Lets the dialog draw its input before the name is filled in.
  await new Promise((drawn) => setTimeout(drawn));
  inputOf('ov-new-tag-name-input').value = name;
  tap('ov-dialog .ov-dialog-action-button');
}

test('a new tag stands below the others, ready for its value', async () => {
  // Would break out of an attribute if it were written as plain markup. It has to come back
  // unchanged.
  const quoted = '"><img src=x>';
  const editor = await open({ White: quoted, WhiteElo: '2700' });
  expect(Object.keys(editor.getTags())).toEqual([
    'Event',
    'Site',
    'Date',
    'Round',
    'White',
    'Black',
    'Result',
    'WhiteElo',
  ]);
  inputOf('Site').value = '';
  expect(editor.getTags()).not.toHaveProperty('Site');
  await addTag('Annotator');
  expect(document.activeElement).toBe(inputOf('Annotator'));
  // Site was emptied, but adding a tag fills the form anew, and the default "?" returns.
  expect(editor.getTags()).toMatchObject({ Site: '?', White: quoted, WhiteElo: '2700', Annotator: '?' });
});
