import { exchange } from '../../foundation/net/ask.ts';

/** A more exact word for a motif, such as the piece that shows it. */
interface TagModifier {
  id: number;
  name: string;
}

/** A tag on a target, as the service sends it. */
export interface TagRecord {
  /** The motif. 31 and 32 are suggestions, which come with a move. */
  category_id: number;
  tag_name: string;
  /** The user's description of a personal tag. */
  tag_desc?: string;
  /** 1 for personal tags, which are never taken for a motif of the same name. */
  group_id?: number;
  /** Votes for the tag minus votes against it. */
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

/** The tags on a target. The reply repeats the target's fields. */
export interface TagsReply extends Partial<TagTarget> {
  tags?: TagRecord[];
}

export interface Vote extends TagTarget {
  tagId: number;
  tagType: number;
  forAgainst: 1 | -1;
  /** Whether the user voted in the dialog that describes the motif. */
  fromDescriptionDialog: boolean;
  modifierIds: (number | string)[];
  suggMove: string;
}

/**
 * The reply to a vote that doesn't count. "needsPrompt" comes with the tag, "alreadyVoted" with the direction of the
 * earlier vote.
 */
export interface VoteRefusal extends Partial<Pick<TagRecord, 'tag_name' | 'modifier_ids' | 'modifier_array'>> {
  errorResult: string;
  tagId?: number;
  forAgainst?: number;
}

/** An entry of the plain list of motifs. */
export interface AddableTag extends TagChoice {
  /** Motifs with a higher value come first. */
  tag_user_id: number;
}

/** A motif or a folder of the tree. */
export interface TagTreeNode extends Pick<TagChoice, 'tag_desc' | 'group_id'> {
  id: string;
  label: string;
  children?: TagTreeNode[];
  /** Undefined for folders. 0 is a motif. */
  category_id?: number;
}

export interface TagModifierRecord {
  modifier_id: number;
  modifier_name: string;
  /** Its place in the list. */
  modifier_parent_id: number;
}

/** A motif that the user has created. */
export interface PersonalTag {
  category_id: number;
  tag_name: string;
  tag_desc?: string;
}

export const MAX_TAG_NAME_LENGTH = 60;
export const MAX_TAG_DESCRIPTION_LENGTH = 2000;

/** The texts that the user writes for a personal tag. */
export interface PersonalTagTexts {
  tagType: number;
  tagName: string;
  tagDesc: string;
}

/** The user's personal tags after a change. */
export interface PersonalTagsReply {
  tagList: PersonalTag[];
}

/** Names the motifs that the user can choose from. */
type MotifsRequest = Pick<TagTarget, 'targetType'> & { tagType: number };

/** Messages about motifs: those of problems and games, those to choose from, and the user's own. */
export const tagMessages = {
  'get-tags': exchange<TagsRequest, TagsReply>(),
  /** Adds a tag, or a vote on one. If the first reply was lost, there are no tags in the next one. */
  'tag-vote': exchange<Vote, { tags?: TagRecord[] }>({ id: 'tagVoteId', doneCode: 'alreadyVoted' }),
  'get-tag-tree': exchange<MotifsRequest, { tags: TagTreeNode }>({ id: 'getTagListId' }),
  'get-tag-list': exchange<MotifsRequest, { tags: AddableTag[] }>({ id: 'getTagListId', reply: 'tag-list-result' }),
  'get-modifiers-list': exchange<object, { modifiers: TagModifierRecord[] }>(),
  'get-custom-tags': exchange<{ tagType: number }, { tags: PersonalTag[] }>(),
  'create-custom-tag': exchange<PersonalTagTexts, PersonalTagsReply>({ isSentOnce: true }),
  'edit-custom-tag': exchange<PersonalTagTexts & { tagId: number }, PersonalTagsReply>(),
  'delete-custom-tags': exchange<{ tagType: number; tagIds: number[] }, PersonalTagsReply>(),
};
