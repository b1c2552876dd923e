/** One of the two ways to edit a comment. Each text gets a view of its own, which reports changes as Markdown. */
export interface CommentView {
  getText(): string;
  focus(): void;
  /**
   * Takes over what others have changed in the text. Focus, cursor and what the user is typing stay. Returns false if that
   * isn't possible yet.
   */
  renew(text: string): boolean;
  /** Reports a pending change now. */
  flush(): void;
  /** Reports a pending change, and removes the view from the page. */
  destroy(): void;
}
