import { isHistoryTransaction } from 'prosemirror-history';
import type { Node } from 'prosemirror-model';
import { Plugin } from 'prosemirror-state';
import { Mapping } from 'prosemirror-transform';
import { allNodes } from '../../../chess/move-list-search.ts';
import { PgnParser } from '../../../chess/pgn/pgn-parser.ts';
import { changedMoves } from './find-games.ts';
import { removeCopies } from './merge-games.ts';
import { WHOLE } from './merge-pgn.ts';
import { addedBy, type Range, without } from './ranges.ts';
import { rewriteText } from './rewrite-text.ts';

/** Whether a text is a game exactly as move lists write it. An undo may leave a part of a game that is valid by chance. */
function isSound(pgn: string): boolean {
  const [game] = new PgnParser().parsePGN(pgn).pgnGames;
  // A game that nobody has changed yet may lack its result.
  const plain = (text: string) => text.replace('[Result "*"]', '').replace(/\s|\*\s*$/g, '');
  if (!game || plain(game.toPGN(WHOLE)) !== plain(pgn)) return false;
  // If only the move is gone that a variation replaces, the text can still be read, but the variation is illegal.
  return allNodes(game.moveList.getListStart()).every((move) => {
    const piece = move.getPiece();
    return !move.variationParent?.atStart && (!piece || move.atStart || move.atEnd || piece.colour === move.toMove());
  });
}

const isBroken = (before: Node, { textContent: now }: Node) =>
  now !== '' && isSound(before.textContent) && !isSound(now);

/** Whether an undo has restored a deleted game, but without a part that it needs to be valid. */
function bringsBackPart(doc: Node, added: readonly Range[]): boolean {
  let isFound = false;
  for (const { from, to } of added) {
    doc.nodesBetween(from, to, ({ type, textContent }, place) => {
      isFound ||= type.name === 'move_list' && place >= from && textContent !== '' && !isSound(textContent);
    });
  }
  return isFound;
}

/** Keeps games whole in an undo or a redo. */
export const UndoGuardPlugin = new Plugin({
  appendTransaction(transactions, before, { doc, tr }) {
    if (!transactions.some(isHistoryTransaction)) return null;
    const maps = transactions.flatMap(({ mapping }) => mapping.maps);
    const toResult = new Mapping(maps);
    const whole = new Map<number, string>();
    // If an undo would leave an invalid game, because others have changed it, the game stays as it was.
    changedMoves(before.doc, toResult, doc, ({ node }, now) => {
      if (isBroken(node, now.node)) whole.set(now.place, node.textContent);
    });
    if (bringsBackPart(doc, addedBy(maps))) {
      const [, ...between] = transactions.flatMap(({ docs }) => docs);
      for (const [i, step] of between.entries()) {
        changedMoves(step, new Mapping(maps.slice(i + 1)), doc, ({ node }, now) => {
          if (!whole.has(now.place) && isBroken(node, now.node)) whole.set(now.place, node.textContent);
        });
      }
    }
    for (const [place, text] of whole) rewriteText(tr, tr.mapping.map(place), text);
    // A game that others have changed may now stand twice. It stays where the undo has put it.
    removeCopies(tr, without([{ from: 0, to: tr.doc.content.size }], addedBy([...maps, ...tr.mapping.maps])));
    return tr.docChanged ? tr : null;
  },
});
