import { exchange } from '../../foundation/net/ask.ts';

/** What a comment can be about: the name that a panel is given, and the id that messages carry. */
export const TARGET_TYPES = {
  problem: 0,
  game: 1,
  opening: 2,
  player: 3,
  user: 4,
  playgm: 5,
  playing: 6,
  usergame: 7,
  'opening-move': 8,
  'opening-position': 9,
} as const;

/** Asks for the comments that the server shows by default. */
export const DEFAULT_COMMENTS_THRESHOLD = -1;
/** Asks for every comment, also those that votes have hidden. */
export const ALL_COMMENTS_THRESHOLD = -9999;
/** After so many ms without a reply, nobody waits for it any longer. */
export const COMMENT_SEND_TIMEOUT = 10_000;
/** The `comment_type` of a comment that only its author sees. */
export const PRIVATE_COMMENT = 2;
/** The sub-target that stands for the target as a whole. */
export const WHOLE_TARGET = -1;

/** What a panel's owner has travel with the requests. */
export interface TargetOptions {
  /** Every new comment is about the move, not about the position that it leads to. */
  forceForMoveComment?: boolean;
  [name: string]: unknown;
}

/** The thing that is commented on: a problem, a game or a position, and a move within it. */
export interface CommentTarget {
  targetId: number | string | undefined;
  subId: number | string;
  targetType: number | undefined;
  targetOpts: TargetOptions;
}

/** A comment as the server sends it. */
export interface UserComment {
  comment_id: number;
  /** Markdown with chess blocks. */
  comment: string;
  /** The text is HTML-escaped. */
  escaped?: boolean;
  username: string;
  comment_date: string;
  vote_sum: number;
  not_votable?: boolean;
  /** The user may edit and delete it. */
  modifiable?: boolean;
  /** Set for a comment from a book. */
  content_id?: number | null;
  target_subid?: number | string;
  comment_type?: number;
  our_comment?: boolean;
  commentor_max_rating?: number | null;
}

/** A comment with what the panel knows of its place. */
export interface PlacedComment extends UserComment, Partial<Pick<CommentTarget, 'targetId' | 'targetType'>> {
  origTargetId?: CommentTarget['targetId'];
  /** The text may hold the commands of a PGN comment, which no reader wants to see. */
  cleanPGN?: boolean;
}

/** How many comments a target has, and how many of them are shown by default. */
export interface CommentCounts {
  num_comments_all: number;
  num_comments: number;
}

/** Which comments are wanted. */
export interface ListRequest extends CommentTarget {
  commentThreshold: number;
  onlyMine: boolean;
  /** The comments of all sub-targets, ordered by them. */
  allForTarget: boolean;
  /** Asks for the counts too. */
  setNumOnResponse: boolean;
  /** Asks for the last comment alone. */
  newestOnly?: boolean;
}

/** The comments that were asked for. */
export interface ListReply {
  comments?: UserComment[];
  targetId?: CommentTarget['targetId'];
  origTargetId?: CommentTarget['targetId'];
  counts?: CommentCounts;
}

/** A new comment, or another text for an old one. The ids of comments travel as text, and 0 is none. */
export interface AddRequest extends CommentTarget {
  /** Stays while it is sent again: two pages may find the same comment on the phone. */
  addId: string;
  comment: string;
  isPrivate: boolean;
  replyId: string | 0;
  editId: string | 0;
}

/** What has changed by it. */
export interface AddReply extends CommentCounts {
  /** The text that an edit replaced. */
  oldComment?: string;
}

/** Names the comment that shall go. */
export interface DeleteRequest extends Omit<CommentTarget, 'targetType'> {
  commentId: string;
}

/** A vote for or against a comment. */
export interface VoteRequest {
  commentId: string;
  vote: 1 | -1;
  targetType: number | undefined;
}

/** The votes on a comment. */
export interface VoteReply {
  /** The reply repeats it: all panels of that type hear it. */
  targetType?: number;
  comment_id: number;
  vote_sum: number;
}

/** Comments on problems, games and openings. */
export const commentMessages = {
  'get-comments': exchange<Partial<ListRequest>, ListReply>({ id: 'requestId', isWatched: true }),
  /** After a lost reply, only the list tells whether the comment is there. */
  'add-comment': exchange<AddRequest, AddReply>({ id: 'addId', isSentOnce: true, isWatched: true }),
  'delete-comment': exchange<DeleteRequest, Partial<CommentCounts>>({ id: 'deleteId', doneCode: 'noSuchComment' }),
  'comment-vote': exchange<VoteRequest, VoteReply>({ isSentOnce: true }),
};

/** A user's notes on an online game: one private comment. */
interface GameNotes extends Pick<ListRequest, 'targetId' | 'subId' | 'targetType' | 'onlyMine'> {
  comment: string;
  replyId: 0;
  editId: -1;
}

/** The notes are saved anew with each change, and may reach the server twice. */
export const gameNotesMessages = {
  'add-comment': exchange<GameNotes, AddReply>({ repeatMs: 8000 }),
};

/** Whether two targets have the same comments. With `allForTarget` the sub-target makes no difference. */
export function isSameTarget(a: CommentTarget, b: CommentTarget, allForTarget: boolean): boolean {
  const isSameMove = allForTarget || String(a.subId) === String(b.subId);
  return a.targetType === b.targetType && String(a.targetId) === String(b.targetId) && isSameMove;
}
