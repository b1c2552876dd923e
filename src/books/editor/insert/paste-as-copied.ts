import type { Slice } from 'prosemirror-model';
import { Plugin } from 'prosemirror-state';

/**
 * Pastes what was cut or copied in a book unchanged. The clipboard's markup would lose the settings of problems and
 * games.
 */
export function pasteAsCopied(): Plugin {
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
