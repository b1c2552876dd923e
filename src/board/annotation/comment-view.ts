/** One way to edit a comment. It is made for one text and tells every change of it, as Markdown. */
export interface CommentView {
  getText(): string;
  focus(): void;
  /** Takes in what others have made of the text. Focus and cursor stay, and so does what is being typed. */
  renew(text: string): void;
  /** Tells a change that is still waiting. */
  flush(): void;
  /** Flushes, and leaves the page. */
  destroy(): void;
}
