import type { Slice } from 'prosemirror-model';
import { Plugin } from 'prosemirror-state';

/** What is cut or copied in a book comes back as it was: the clipboard's markup loses the settings of problems and games. */
export function copiedParts(): Plugin {
  let copied: Slice | undefined;
  return new Plugin({
    props: {
      transformCopied(slice) {
        copied = slice;
        return slice;
      },
      transformPasted: (slice) => (copied && textOf(copied) === textOf(slice) ? copied : slice),
    },
  });
}

const textOf = ({ content }: Slice) => content.textBetween(0, content.size, '\n', '\ufffc');
