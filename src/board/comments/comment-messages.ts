import { exchange, news } from '../../foundation/net/ask.ts';

/** What a comment can be about. Panels are given the name, messages carry the number. */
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

/** Asks for the comments that the service shows by default. */
export const DEFAULT_COMMENTS_THRESHOLD = -1;
/** Asks for all comments, including those that votes have hidden. */
export const ALL_COMMENTS_THRESHOLD = -9999;
/** How long to wait for a reply, in ms. */
export const COMMENT_SEND_TIMEOUT = 10_000;
/** The `comment_type` of a comment that only its author sees. */
export const PRIVATE_COMMENT = 2;
/** The sub-target that stands for the target as a whole. */
export const WHOLE_TARGET = -1;

/** Options of a panel's owner, which are sent with the panel's requests. */
export interface TargetOptions {
  /** Whether every new comment is about the move, and not about the position after it. */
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

/** A comment as the service sends it. */
export interface UserComment {
  comment_id: number;
  /** Markdown with chess blocks. */
  comment: string;
  /** Whether `comment` is HTML-escaped. */
  escaped?: boolean;
  username: string;
  comment_date: string;
  vote_sum: number;
  not_votable?: boolean;
  /** Whether the user may edit and delete the comment. */
  modifiable?: boolean;
  /** Set for a comment from a book. */
  content_id?: number | null;
  target_subid?: number | string;
  comment_type?: number;
  our_comment?: boolean;
  commentor_max_rating?: number | null;
}

/** A comment with the target for which it was requested. */
export interface PlacedComment extends UserComment, Partial<Pick<CommentTarget, 'targetId' | 'targetType'>> {
  origTargetId?: CommentTarget['targetId'];
  /** Whether the text may hold the commands of a PGN comment. They are removed before it is shown. */
  cleanPGN?: boolean;
}

/** How many comments a target has, and how many of them are shown by default. */
export interface CommentCounts {
  num_comments_all: number;
  num_comments: number;
}

export interface ListRequest extends CommentTarget {
  commentThreshold: number;
  onlyMine: boolean;
  /** Asks for the comments of all sub-targets, ordered by sub-target. */
  allForTarget: boolean;
  /** Asks for the counts too. */
  setNumOnResponse: boolean;
  /** Asks only for the last comment. */
  newestOnly?: boolean;
}

export interface ListReply {
  comments?: UserComment[];
  targetId?: CommentTarget['targetId'];
  origTargetId?: CommentTarget['targetId'];
  counts?: CommentCounts;
}

/** A new comment, or another text for an old one. Ids of comments are sent as text; 0 means none. */
export interface AddRequest extends CommentTarget {
  /** Stays the same if the comment is sent again: two pages may find the same draft on the phone. */
  addId: string;
  comment: string;
  isPrivate: boolean;
  replyId: string | 0;
  editId: string | 0;
  /** When the user has submitted it, in ms since the epoch. */
  at?: number | undefined;
}

/** The new counts. */
export interface AddReply extends CommentCounts {
  /** The text that an edit replaced. */
  oldComment?: string;
  /** The notes on a game, with what the user has written on other devices. */
  comment?: string;
}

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
  /** Repeated from the request: all panels get the reply, and ignore it if it is for another type. */
  targetType?: number;
  comment_id: number;
  vote_sum: number;
}

/** Comments on problems, games and openings. */
export const commentMessages = {
  'get-comments': exchange<Partial<ListRequest>, ListReply>({ id: 'requestId' }),
  /** The service stores a comment only once, also if several of the user's pages send it. */
  'add-comment': exchange<AddRequest, AddReply>({ id: 'addId' }),
  'delete-comment': exchange<DeleteRequest, Partial<CommentCounts>>({ id: 'deleteId', doneCode: 'noSuchComment' }),
  /** A vote that was given before is refused with the votes on the comment. */
  'comment-vote': exchange<VoteRequest, VoteReply>({ doneCode: ['alreadyVotedUp', 'alreadyVotedDown'] }),
  /** Another device of the user has changed the notes on a game. */
  'game-notes-changed': news<Pick<GameNotes, 'targetId'>>(),
};

/** A change of the user's notes on an online game, which are one private comment. */
export interface GameNotes extends Pick<ListRequest, 'targetId' | 'subId' | 'targetType' | 'onlyMine'> {
  /** Stays the same if the change is sent again. */
  addId: string;
  /** Identifies the page on which it was written. A page sends its changes one after the other. */
  pageId: string;
  /** The whole text. */
  comment: string;
  /** The text before the change. With it, the service finds out what is new. */
  base: string;
  replyId: 0;
  editId: -1;
}

export const gameNotesMessages = {
  'add-comment': exchange<GameNotes, AddReply>({ id: 'addId' }),
};

/** Whether two targets have the same comments. With `allForTarget` the sub-target makes no difference. */
export function isSameTarget(a: CommentTarget, b: CommentTarget, allForTarget: boolean): boolean {
  const isSameMove = allForTarget || String(a.subId) === String(b.subId);
  return a.targetType === b.targetType && String(a.targetId) === String(b.targetId) && isSameMove;
}
