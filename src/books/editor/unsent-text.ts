import { Node, type Schema } from 'prosemirror-model';
import { Step, Transform } from 'prosemirror-transform';
import type { BegunText } from './collab-session.ts';
import { addedBy } from './ranges.ts';

/** What an author has written and the service has not confirmed, as a device can keep it. */
export interface UnsentText extends Pick<Required<BegunText>, 'version' | 'offered' | 'clientID'> {
  /** As JSON: so it is written much sooner. */
  document: string;
  steps: string;
  /** The paragraphs with what he has written, for whoever can't have it in the book any more. */
  words: string;
}

/** A document stays the same while a line is down, and can be long. */
const texts = new WeakMap<Node, string>();

/** Writes down what a session has not seen confirmed; `shown` is the document with it. */
export function writeUnsentText({ document, steps, ...rest }: Required<BegunText>, shown: Node): UnsentText {
  const text = texts.get(document) ?? JSON.stringify(document);
  texts.set(document, text);
  return { ...rest, document: text, steps: JSON.stringify(steps), words: wordsOf(steps, shown) };
}

/** Fails for what no book can hold any more. */
export function readUnsentText(schema: Schema, text: UnsentText): Required<BegunText> {
  const { version, offered, clientID } = text;
  const document = Node.fromJSON(schema, JSON.parse(text.document));
  const steps: Step[] = JSON.parse(text.steps).map((step: unknown) => Step.fromJSON(schema, step));
  const written = new Transform(document);
  for (const step of steps) written.step(step);
  written.doc.check();
  return { document, version, steps, offered, clientID };
}

/** The paragraphs, titles and games in which some steps have written, as they are in the document after them. */
function wordsOf(steps: readonly Step[], shown: Node): string {
  const blocks = new Set<Node>();
  for (const { from, to } of addedBy(steps.map((step) => step.getMap()))) {
    shown.nodesBetween(from, to, (node) => {
      if (node.isTextblock && node.textContent.trim()) blocks.add(node);
    });
  }
  return [...blocks].map(({ textContent }) => textContent).join('\n\n');
}
