import { Node, type Schema } from 'prosemirror-model';
import { Step, Transform } from 'prosemirror-transform';
import type { BegunText } from '../together/collab-session.ts';
import { addedBy } from '../together/ranges.ts';

/** An author's unconfirmed changes, as the device stores them. */
export interface UnsentText extends Pick<Required<BegunText>, 'version' | 'clientID'> {
  /** As JSON, which is stored much faster than objects. */
  document: string;
  steps: string;
  /** The paragraphs with the changes, for an author whose book can't take them any more. */
  words: string;
}

/** The JSON of documents. A document can be long, and stays the same while there is no connection. */
const texts = new WeakMap<Node, string>();

/** Converts a session's unconfirmed changes for the device. `shown` is the document with these changes. */
export function writeUnsentText({ document, steps, ...rest }: Required<BegunText>, shown: Node): UnsentText {
  const text = texts.get(document) ?? JSON.stringify(document);
  texts.set(document, text);
  return { ...rest, document: text, steps: JSON.stringify(steps), words: wordsOf(steps, shown) };
}

/** Throws if the text doesn't fit into a book any more. */
export function readUnsentText(schema: Schema, text: UnsentText): Required<BegunText> {
  const { version, clientID } = text;
  const document = Node.fromJSON(schema, JSON.parse(text.document));
  const steps: Step[] = JSON.parse(text.steps).map((step: unknown) => Step.fromJSON(schema, step));
  const written = new Transform(document);
  for (const step of steps) written.step(step);
  written.doc.check();
  return { document, version, steps, clientID };
}

/** The text of the paragraphs, titles and games that some steps have changed, from the document after them. */
function wordsOf(steps: readonly Step[], shown: Node): string {
  const blocks = new Set<Node>();
  for (const { from, to } of addedBy(steps.map((step) => step.getMap()))) {
    shown.nodesBetween(from, to, (node) => {
      if (node.isTextblock && node.textContent.trim()) blocks.add(node);
    });
  }
  return [...blocks].map(({ textContent }) => textContent).join('\n\n');
}
