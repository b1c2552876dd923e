/*
 * Answers the messages about tags: it shows the motifs given to a problem or master game, takes
 * votes on them, and serves the tree of motifs and the users' personal ones. Stored tags are
 * grouped by target and joined on reading with the motifs that a problem's solution proves, which
 * are stored only once somebody votes on them. A vote passes a row of checks, then finds or adds
 * its tag, and replies with the list as this user may see it. Names are looked up by id on each
 * reading, first among the shared motifs, then among the user's own.
 */
import { DAY } from '../../src/foundation/time/units.ts';
import type { Attempts } from '../masters/attempts.ts';
import type { Answers, Data } from '../messages.ts';
import type { Tactics } from '../problems/tactics.ts';
import type { Store } from '../store.ts';
import { type Category, type MotifNode, Motifs, placesOf } from './motifs.ts';
import { type PersonalTag, PersonalTags } from './personal-tags.ts';

interface Vote {
  value: 1 | -1;
  /**
   * In milliseconds, renewed when the user changes the vote.
   */
  at: number;
}

/** A motif that users have seen in a problem. */
interface Tag {
  /**
   * The id of a shared motif or of a personal tag.
   */
  category: number;
  /**
   * Ascending and without duplicates, because isSame compares them in order.
   */
  modifiers: number[];
  /** What a suggestion proposes; else empty. */
  move: string;
  /** By user id. */
  votes: Record<string, Vote>;
}

const PROBLEM = 0;
const MASTER_GAME = 1;
/** "Needs More Moves..." and "Needs Different Opponent Move..." each come with a move. */
const SUGGESTIONS = [31, 32];
const LONGEST_MOVE = 40;
/** A motif that the solution's moves prove stands for so many votes, so that no single user can take it away. */
const VOTES_OF_PROOF = 2;
/** Whoever has not voted on a motif for so long is asked to read what it means. */
const REVIEW_PERIOD = 30 * DAY;
/** A personal tag has a name of its user's own: the app must not look it up. */
const PERSONAL_GROUP = 1;

/**
 * The id is the place in this list plus one, from Pawn 1 to King 6. Stored tags hold these ids, so
 * another order would change their meaning.
 */
const MODIFIERS = ['Pawn', 'Knight', 'Bishop', 'Rook', 'Queen', 'King'].map((name, i) => ({ id: i + 1, name }));

/** The motifs that users see in problems, with their votes. */
export class Tags {
  /**
   * By the text that keyOf makes of a target.
   */
  private readonly _byTarget: Record<string, Tag[]>;
  private readonly _store: Store;
  private readonly _tactics: Tactics;
  private readonly _guessing: Attempts;
  private readonly _motifs: Motifs;
  private readonly _personal: PersonalTags;

  constructor(store: Store, tactics: Tactics, guessing: Attempts) {
    this._store = store;
    this._tactics = tactics;
    this._guessing = guessing;
    this._motifs = new Motifs(store);
    this._personal = new PersonalTags(store);
    this._byTarget = store.part('tags', {});
  }

  /** What a user may see of the tags on a target. */
  list(userId: number, target: Data): Data[] {
    // Drops the personal tags of others, and those deleted since, whose votes are still stored.
    const tags = this._about(target).filter(({ category }) => this._find(userId, category));
    // A master game stays closed until the user has finished guessing it. Until then, only motifs
    // that they have voted for themselves are shown.
    const isOpen = Number(target.targetType) !== MASTER_GAME || this._guessing.hasFinished(userId, target.targetId);
    const wanted =
      target.onlyMyTags === true || !isOpen ? tags.filter(({ votes }) => votes[userId]?.value === 1) : tags;
    // How many others have given the same tag would be a hint, too.
    const ownVote = ({ votes }: Tag) => ({ [userId]: votes[userId] as Vote });
    // For a closed game the tag is copied with the user's own vote alone, so the stored votes stay
    // as they are.
    return wanted.map((tag) => this._record(userId, target, isOpen ? tag : { ...tag, votes: ownVote(tag) }));
  }

  /**
   * Creating drops a tagId that came with the message, so it cannot change an existing tag.
   * Editing without one uses 0, which no personal tag has, and so ends in "noSuchTag" instead of
   * creating a tag.
   */
  answers(): Answers {
    const { _personal: personal } = this;
    return {
      'get-tags': ({ data, session }) => ({
        targetId: data.targetId,
        subId: data.subId,
        tags: this.list(session.userId, data),
      }),
      'tag-vote': ({ data, session }) => this._vote(session.userId, data),
      'get-tag-tree': ({ data, session }) => ({ tags: this._tree(session.userId, data.tagType) }),
      'get-tag-list': ({ data, session }) => ({
        tags: flatten(this._tree(session.userId, data.tagType)).map(({ id, label, children, ...motif }) => ({
          ...motif,
          tag_name: label,
          tag_user_id: personal.find(session.userId, motif.category_id)?.userId ?? -1,
        })),
      }),
      'get-modifiers-list': () => ({
        modifiers: MODIFIERS.map(({ id, name }) => ({ modifier_id: id, modifier_name: name, modifier_parent_id: id })),
      }),
      'get-custom-tags': ({ data, session }) => ({ tags: personal.list(session.userId, data.tagType) }),
      'create-custom-tag': ({ data, session }) => personal.save(session.userId, { ...data, tagId: undefined }),
      'edit-custom-tag': ({ data, session }) => personal.save(session.userId, { ...data, tagId: data.tagId ?? 0 }),
      'delete-custom-tags': ({ data, session }) => {
        // Takes a single id as well as a list. A missing one becomes a list with undefined, which
        // finds nothing.
        personal.delete(session.userId, [data.tagIds].flat());
        return { tagList: personal.list(session.userId, data.tagType) };
      },
    };
  }

  /** The tags that users have given, and the motifs that the solution proves. */
  private _about(target: Data): Tag[] {
    const tags = this._byTarget[keyOf(target)] ?? [];
    // A proven motif that already has a stored plain tag is not listed twice; _record adds the
    // proof to that tag's votes.
    const proven = this._provenIn(target).filter((id) => !tags.some((tag) => isSame(tag, plainTag(id))));
    return [...tags, ...proven.map(plainTag)];
  }

  private _provenIn({ targetType, targetId }: Data): number[] {
    const motifs = Number(targetType) === PROBLEM ? this._tactics.find(targetId)?.motifs : undefined;
    // Names without a motif vanish, as flatMap drops the empty lists. An id of 0 is kept, because
    // ?? replaces only null and undefined.
    return (motifs ?? []).flatMap((name) => this._motifs.named(name)?.id ?? []);
  }

  /** A category, if the user may tag with it. */
  private _find(userId: number, id: unknown): Pick<Category, 'id' | 'name'> | undefined {
    return this._motifs.find(id) ?? this._personal.find(userId, id);
  }

  private _record(userId: number, target: Data, tag: Tag): Data {
    const votes = Object.values(tag.votes);
    // Proof holds for the plain motif only, not for one with modifiers. A proven fork with one
    // vote for and one against has 3 for, 1 against and a sum of 2.
    const proof = !tag.modifiers.length && this._provenIn(target).includes(tag.category) ? VOTES_OF_PROOF : 0;
    const votesFor = votes.filter(({ value }) => value === 1).length + proof;
    const votesAgainst = votes.filter(({ value }) => value === -1).length;
    const motif = this._motifs.find(tag.category);
    const personal = this._personal.find(userId, tag.category);
    return {
      category_id: tag.category,
      tag_name: motif?.name ?? personal?.name,
      ...(personal && ownFields(personal)),
      vote_sum: votesFor - votesAgainst,
      for_votes: votesFor,
      against_votes: votesAgainst,
      tag_user: personal ? userId : -1,
      sugg_move: tag.move,
      ...modifierFields(tag),
      parent_array: motif ? placesOf(motif) : [],
    };
  }

  /**
   * Nothing is stored before the last check has passed, so a refused vote leaves no trace.
   * Whatever is not above 0 counts as a vote against.
   */
  private _vote(userId: number, data: Data): Data {
    const value = Number(data.forAgainst) > 0 ? 1 : -1;
    const category = this._find(userId, data.tagId);
    // The 0 is only a filler for an unknown category, which is refused below before the tag is
    // used.
    const wanted = { ...plainTag(category?.id ?? 0), ...detailsOf(data) };
    if (!userId) return { errorResult: 'notLoggedIn' };
    if (!this._exists(data)) return { errorResult: 'noSuchTarget' };
    if (!category || wanted.modifiers.some((id) => !MODIFIERS.some((modifier) => modifier.id === id))) {
      return { errorResult: 'noSuchTag' };
    }
    const takesMove = SUGGESTIONS.includes(category.id);
    // A suggestion must bring a move, and other motifs must not.
    if (takesMove !== Boolean(wanted.move) || wanted.move.length > LONGEST_MOVE) return { errorResult: 'noSuchMove' };
    // Uses the tag that is already there, so that votes gather on one object; otherwise the new
    // one.
    const tag = this._about(data).find((each) => isSame(each, wanted)) ?? wanted;
    // Still being the new object means that nobody has given this tag and no solution proves it,
    // so there is nothing to vote down.
    if (value === -1 && tag === wanted) return { errorResult: 'noSuchTag' };
    if (tag.votes[userId]?.value === value) return { errorResult: 'alreadyVoted', forAgainst: value };
    // Comes after the other checks, so the user is not sent to read a description for a vote that
    // would be refused anyway.
    if (!data.fromDescriptionDialog && !takesMove && this._needsReview(userId, category.id)) {
      return { errorResult: 'needsPrompt', tagId: category.id, tag_name: category.name, ...modifierFields(tag) };
    }
    // A tag that is new or only proven exists just in this call until it is kept here.
    this._keep(data, tag);
    // Stored under the user id, so a changed vote replaces the old one and nobody counts twice.
    tag.votes[userId] = { value, at: Date.now() };
    this._store.changed();
    return { tags: this.list(userId, data) };
  }

  private _exists({ targetType, targetId }: Data): boolean {
    return Number(targetType) === PROBLEM ? Boolean(this._tactics.find(targetId)) : Number.isInteger(Number(targetId));
  }

  private _keep(target: Data, tag: Tag): void {
    const key = keyOf(target);
    const tags = this._byTarget[key] ?? [];
    this._byTarget[key] = tags;
    // Compares objects, not contents: a tag found among the stored ones is not added again.
    if (!tags.includes(tag)) tags.push(tag);
  }

  /** A personal tag means what its user says. */
  private _needsReview(userId: number, id: number): boolean {
    const since = Date.now() - REVIEW_PERIOD;
    // Looks through the votes on all targets, because a recent vote on the same motif in another
    // problem counts too, with whichever modifiers.
    const votes = Object.values(this._byTarget)
      .flat()
      .flatMap((tag) => (tag.category === id ? (tag.votes[userId] ?? []) : []));
    return Boolean(this._motifs.find(id)) && !votes.some(({ at }) => at > since);
  }

  private _tree(userId: number, tagType: unknown): MotifNode {
    const own = this._personal
      .of(userId, tagType)
      .map((tag) => ({ id: `own-${tag.id}`, label: tag.name, category_id: tag.id, ...ownFields(tag), children: [] }));
    // The user's own motifs stand first. A type without a tree adds no shared ones.
    return { id: 'motifs', label: '', children: [...own, ...(this._motifs.trees[Number(tagType)] ?? [])] };
  }
}

/**
 * Turns the parts into numbers, so that 1 and "1" share a key. Problem 1 without a subId gives "0
 * 1 -1". Stored data depend on this form.
 */
const keyOf = ({ targetType, targetId, subId }: Data) => [targetType, targetId, subId ?? -1].map(Number).join(' ');
const ownFields = ({ description }: PersonalTag) => ({ tag_desc: description, group_id: PERSONAL_GROUP });
const plainTag = (category: number): Tag => ({ category, modifiers: [], move: '', votes: {} });
/**
 * Lists a node before its children and leaves out those that only group others, as they have no
 * category.
 */
const flatten = (node: MotifNode): MotifNode[] => [
  ...(node.category_id === undefined ? [] : [node]),
  ...node.children.flatMap(flatten),
];

function isSame(a: Tag, b: Tag): boolean {
  // Joined lists are equal only in the same order, which detailsOf provides by sorting.
  return a.category === b.category && a.move === b.move && a.modifiers.join() === b.modifiers.join();
}

/** Ids can come as text. */
function detailsOf({ modifierIds, suggMove }: Data): Pick<Tag, 'modifiers' | 'move'> {
  // Accepts one id, a list or nothing. The numbers are made before the set, so "2" and 2 become
  // one.
  const ids = new Set([modifierIds ?? []].flat().map(Number));
  return { modifiers: [...ids].sort((a, b) => a - b), move: typeof suggMove === 'string' ? suggMove.trim() : '' };
}

function modifierFields({ modifiers }: Tag): Data {
  // The names follow the order of MODIFIERS, which is also that of the sorted ids.
  return { modifier_ids: modifiers, modifier_array: MODIFIERS.filter(({ id }) => modifiers.includes(id)) };
}
