import { Plugin } from 'prosemirror-state';
import { Mapping } from 'prosemirror-transform';
import { randomTimeId } from '../../../foundation/util/ids.ts';
import { EXERCISES } from '../../document/block-kinds.ts';
import { gamesById } from '../together/find-games.ts';
import { receivedSteps } from '../together/prosemirror-internals.ts';
import { changedNodes } from './changed-nodes.ts';

/** Gives problems and games a unique id, if they are new or copies of others. */
export const UniqueUuidPlugin = new Plugin({
  appendTransaction(transactions, _, { doc, tr }) {
    // Received changes keep their ids. If each editor replaced them, the documents would never agree.
    const own = transactions.filter((transaction) => transaction.docChanged && !receivedSteps(transaction));
    const touched = own.flatMap((transaction) => changedNodes(transaction, doc, EXERCISES, transactions));
    if (touched.length === 0) return null;
    const games = gamesById(doc);
    const way = new Mapping(transactions.flatMap(({ mapping }) => mapping.maps)).invert();
    const isNew = ({ place }: { place: number }) => way.mapResult(place).deletedAfter;
    // If the original has changed at the same time, it still keeps its id.
    for (const { node, place } of touched.sort((a, b) => Number(isNew(b)) - Number(isNew(a)))) {
      const uuid = node.attrs['data-uuid'];
      const copies = games.get(`${node.type.name} ${uuid}`) ?? [];
      if (uuid && copies.length < 2) continue;
      tr.setNodeAttribute(place, 'data-uuid', randomTimeId());
      copies.pop();
    }
    return tr.docChanged ? tr : null;
  },
});
