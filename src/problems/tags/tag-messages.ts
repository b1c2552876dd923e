import { exchange } from '../../foundation/net/ask.ts';

/** A more exact word for a motif, such as the piece that shows it. */
export interface TagModifier {
  id: number;
  name: string;
}

/** A tag on a target, as the server sends it. */
export interface TagRecord {
  /** The motif. 31 and 32 are suggestions, which come with a move. */
  category_id: number;
  tag_name: string;
  /** What the user says of a personal tag. */
  tag_desc?: string;
  /** 1 keeps the motifs of that name from standing for the tag. */
  group_id?: number;
  /** Votes for it less votes against it. */
  vote_sum: number;
  for_votes: number;
  against_votes: number;
  /** -1 unless the tag is the user's own. */
  tag_user: number;
  sugg_move?: string;
  modifier_ids?: number[];
  modifier_array?: TagModifier[];
  /** Its places in the tree of motifs: a node, the motif there, and the node above. */
  parent_array?: { group_id: number; category_id: number; parent_id: number }[];
}

/** A tag that has not been voted on yet, as the dialogs know it. */
export type TagChoice = Pick<TagRecord, 'category_id' | 'tag_name'> &
  Partial<Pick<TagRecord, 'tag_desc' | 'group_id' | 'modifier_ids' | 'modifier_array'>>;

/** What is tagged: a problem, or a position of a game. */
export interface TagTarget {
  targetId: number | string | undefined;
  /** The position's place in its game; -1 for the whole target. */
  subId: number;
  targetType: number;
}

export interface TagsRequest extends TagTarget {
  onlyMyTags: boolean;
  useModifiers: string | null;
}

/** The tags on a target, which the reply names. */
export interface TagsReply extends Partial<TagTarget> {
  tags?: TagRecord[];
}

export interface Vote extends TagTarget {
  tagId: number;
  tagType: number;
  forAgainst: 1 | -1;
  /** The user had the motif's description before him. */
  fromDescriptionDialog: boolean;
  modifierIds: (number | string)[];
  suggMove: string;
}

/** A vote that does not count. "needsPrompt" names the tag, "alreadyVoted" the direction. */
export interface VoteRefusal extends Partial<Pick<TagRecord, 'tag_name' | 'modifier_ids' | 'modifier_array'>> {
  errorResult: string;
  tagId?: number;
  forAgainst?: number;
}

/** An entry of the plain list of motifs. */
export interface AddableTag extends TagChoice {
  /** Those with a higher one come first. */
  tag_user_id: number;
}

/** A motif or a folder of the tree. */
export interface TagTreeNode extends Pick<TagChoice, 'tag_desc' | 'group_id'> {
  id: string;
  label: string;
  children?: TagTreeNode[];
  /** Only a motif has one, and 0 is one. */
  category_id?: number;
}

export interface TagModifierRecord {
  modifier_id: number;
  modifier_name: string;
  /** Its place in the list. */
  modifier_parent_id: number;
}

/** A motif that the user has made for himself. */
export interface PersonalTag {
  category_id: number;
  tag_name: string;
  tag_desc?: string;
}

/** What the user says about a motif of his own. */
export interface PersonalTagTexts {
  tagType: number;
  tagName: string;
  tagDesc: string;
}

/** The user's own motifs after a change. */
export interface PersonalTagsReply {
  tagList: PersonalTag[];
}

/** Names the motifs that the user can choose from. */
type MotifsRequest = Pick<TagTarget, 'targetType'> & { tagType: number };

/** Motifs: those that users see in problems and games, those to choose from, and the user's own. */
export const tagMessages = {
  'get-tags': exchange<TagsRequest, TagsReply>(),
  /** Gives a tag or a vote on one. After a lost reply, the tags tell whether it counts. */
  'tag-vote': exchange<Vote, { tags: TagRecord[] }>({ id: 'tagVoteId', isSentOnce: true }),
  'get-tag-tree': exchange<MotifsRequest, { tags: TagTreeNode }>({ id: 'getTagListId' }),
  'get-tag-list': exchange<MotifsRequest, { tags: AddableTag[] }>({ id: 'getTagListId', reply: 'tag-list-result' }),
  'get-modifiers-list': exchange<object, { modifiers: TagModifierRecord[] }>(),
  'get-custom-tags': exchange<{ tagType: number }, { tags: PersonalTag[] }>(),
  'create-custom-tag': exchange<PersonalTagTexts, PersonalTagsReply>({ isSentOnce: true }),
  'edit-custom-tag': exchange<PersonalTagTexts & { tagId: number }, PersonalTagsReply>(),
  'delete-custom-tags': exchange<{ tagType: number; tagIds: number[] }, PersonalTagsReply>(),
};
