import type { CommentsPanel } from '../../board/comments/comments-panel.ts';
import { colon, translate } from '../../foundation/i18n/translate.ts';
import { listen } from '../../foundation/lifetime.ts';
import { html } from '../../foundation/markup.ts';
import type { TaggingPanel } from '../../problems/tags/tagging-panel.ts';
import { Collapsible } from '../../ui/controls/collapsible.ts';

/** Functions for the positions of a game. A position is given by the number of half-moves before it. */
interface Positions {
  headerOf(played: number): string;
  goTo(played: number): void;
}

/** The comments and tags of a game. `comments` and the tags are those of the position on the board. */
export class GamePanels {
  readonly comments: CommentsPanel;
  private readonly _allComments: CommentsPanel;
  private readonly _tags: TaggingPanel;

  constructor(screen: Element) {
    this.comments = screen.querySelector('.ov-gtm-comments') as CommentsPanel;
    this._allComments = screen.querySelector('.ov-gtm-all-comments') as CommentsPanel;
    this._tags = screen.querySelector('tagging-panel') as TaggingPanel;
    this._tags.setWriteOnlyMessage(
      translate(
        'While in rated mode you can view only your own tags. You can see all tags in review mode after finishing the game.',
      ),
    );
    for (const panel of [this.comments, this._allComments]) {
      panel.setWriteOnlyMessage(
        translate(
          'While in rated mode you can only view your own comments. You can see all comments in review mode after finishing the game.',
        ),
      );
    }
  }

  /** Keeps the list of all comments up to date, and connects its headings with the game. */
  start({ headerOf, goTo }: Positions, life: AbortSignal): void {
    listen(this.comments, 'commentAdded', () => this._allComments.getComments(undefined, true), life);
    listen(this._allComments, 'commentsShown', () => this._fillHeaders(headerOf), life);
    listen(this._allComments, 'subIdHeaderClicked', ({ subId }) => goTo(subId), life);
  }

  /** Shows the comments and tags of a game. `isRated` hides those of other users. */
  open(playgmId: number, isRated: boolean): void {
    for (const panel of [this.comments, this._allComments]) {
      panel.reset();
      panel.show();
    }
    this.comments.setTarget(playgmId, 0);
    this._allComments.setTarget(playgmId);
    this._tags.setTargetId(playgmId, 0);
    Collapsible.getParentCollapsible(this._tags).classList.remove('ov-hidden');
    this.setWriteOnly(isRated);
    this.refresh();
  }

  setWriteOnly(isRated: boolean): void {
    for (const panel of [this.comments, this._allComments, this._tags]) panel.setWriteOnly(isRated);
  }

  refresh(): void {
    for (const panel of [this.comments, this._allComments]) panel.getComments(undefined, true);
    this._tags.refreshTags();
  }

  /** Shows the comments and tags for the position after `played` half-moves. */
  follow(played: number, header: string): void {
    this.comments.setSubTarget(played);
    this.comments.setHeaderAnnotation(html`${header}`);
    this.comments.getComments(undefined, true);
    Collapsible.getParentCollapsible(this._tags).setHeaderContent(html`${translate('Tags')}${colon()}${header}`);
    this._tags.setSubTargetId(played);
    this._tags.refreshTags();
  }

  private _fillHeaders(headerOf: (played: number) => string): void {
    for (const header of this._allComments.querySelectorAll<HTMLElement>('.ov-comment-subid-header-pending')) {
      header.textContent = headerOf(Number(header.dataset.id));
      header.classList.remove('ov-comment-subid-header-pending');
    }
  }
}
