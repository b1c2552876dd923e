import { UnsentValue } from '../../foundation/storage/unsent-value.ts';
import type { RepertoireContainer } from '../model/container.ts';
import { LearningData, type LearningRecord } from '../model/learning-data.ts';
import { type LearningJournal, type LearningSocket, sendLearningData } from '../model/learning-messages.ts';
import { mergeLearning } from '../model/merge-learning.ts';
import type { RepertoireMoveNode } from '../model/move-node.ts';
import type { ContainerRecord } from '../model/records.ts';
import type { LearningUpdate, ReviewPlace } from '../repertoire-changes.ts';
import { nameOf } from './move-references.ts';

interface Unsaved {
  /** By the names of the moves. */
  moves: Record<string, LearningRecord>;
  /** How far repertoires were reviewed in order, by their ids. */
  reviews: Record<string, ReviewPlace>;
}

/**
 * Stores learning data on the device until the service has confirmed it. At the next start, the data is merged with the
 * service's. Sending the old message again could replace newer learning data with older.
 */
export class UnsavedLearning implements LearningJournal {
  private readonly _store: UnsentValue<Unsaved>;
  private readonly _unsaved: Unsaved = { moves: {}, reviews: {} };

  constructor(user: string) {
    this._store = new UnsentValue('ot-unsaved-learning', user);
    for (const { moves, reviews } of this._store.takeOver()) {
      for (const [name, move] of Object.entries(moves)) this._add(name, recordOf(move));
      for (const [rid, review] of Object.entries(reviews)) this._unsaved.reviews[rid] = placeOf(review);
    }
    this._write();
  }

  keep(moves: readonly RepertoireMoveNode[], { rid, uptoFen, uptoMove }: LearningUpdate): () => void {
    const { moves: kept, reviews } = this._unsaved;
    const entries = moves.map((move) => [nameOf(move), move.ld.toJSON()] as const);
    Object.assign(kept, Object.fromEntries(entries));
    const review = { uptoFen, uptoMove };
    if (rid !== undefined && uptoFen) reviews[rid] = review;
    this._write();
    // The service can't store learning data of a move that it doesn't know yet, so its reply doesn't confirm that.
    const placed = entries.filter((_, i) => moves[i]?.move_id !== undefined);
    return () => {
      for (const [name, entry] of placed) if (kept[name] === entry) delete kept[name];
      if (rid !== undefined && reviews[rid] === review) delete reviews[rid];
      this._write();
    };
  }

  /** Drops the learning data of deleted moves. */
  forget(moves: readonly RepertoireMoveNode[]): void {
    for (const move of moves) delete this._unsaved.moves[nameOf(move)];
    this._write();
  }

  /** Puts the progress of reviews into the service's record. */
  addReviews({ whiteRepertoires = [], blackRepertoires = [] }: ContainerRecord): void {
    for (const repertoire of [...whiteRepertoires, ...blackRepertoires]) {
      Object.assign(repertoire, this._unsaved.reviews[repertoire.repertoireId]);
    }
  }

  /** Merges the stored learning data into the repertoires, and sends everything to the service. */
  async addTo(containers: readonly RepertoireContainer[], socket: LearningSocket): Promise<void> {
    const { moves, reviews } = this._unsaved;
    const found = Object.keys(moves).flatMap((name) => {
      const at = name.lastIndexOf(' ');
      const [key, lalg] = [name.slice(0, at), name.slice(at + 1)];
      const node = containers.map((each) => each.getRepertoireNode(key)?.moves.get(lalg)).find(Boolean);
      if (!node) delete moves[name]; // it was deleted on another device
      return node ?? [];
    });
    const sent: Promise<unknown>[] = [];
    for (const node of found) {
      const unsaved = moves[nameOf(node)];
      if (!unsaved) continue;
      node.ld = new LearningData(mergeLearning(node.ld.toJSON(), unsaved));
    }
    const repertoires = new Set(found.flatMap((node) => node.getOurMoveRepertoires()));
    for (const repertoire of repertoires) repertoire.reinitSpacedRep();
    if (found.length > 0) sent.push(sendLearningData(socket, found, {}));
    for (const [rid, review] of Object.entries(reviews)) {
      sent.push(sendLearningData(socket, [], { rid: Number(rid), ...review }));
    }
    await Promise.all(sent);
  }

  private _add(name: string, move: LearningRecord): void {
    const { moves } = this._unsaved;
    const other = moves[name];
    moves[name] = other ? mergeLearning(other, move) : move;
  }

  private _write(): void {
    const { moves, reviews } = this._unsaved;
    const isEmpty = Object.keys(moves).length + Object.keys(reviews).length === 0;
    this._store.write(isEmpty ? undefined : this._unsaved);
  }
}

/** Older versions of the app stored only the position. */
const placeOf = (stored: ReviewPlace | string) => (typeof stored === 'string' ? { uptoFen: stored } : stored);

/** Older versions of the app stored the record in a field `ld`. */
const recordOf = (stored: LearningRecord | { ld: LearningRecord }) => ('ld' in stored ? stored.ld : stored);
