/** One way to edit a comment. It is made for one text and tells every change of it, as Markdown. */
export interface CommentView {
  getText(): string;
  focus(): void;
  /** Tells a change that is still waiting. */
  flush(): void;
  /** Flushes, and leaves the page. */
  destroy(): void;
}
