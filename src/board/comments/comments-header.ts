/*
 * Turns the two counts, the owner's annotation and two flags into the header's markup. The number
 * of hidden comments is the difference between the counts, and an eye button offers them until
 * they have been requested. Nothing here listens to that button: the panel recognises its taps by
 * the class name.
 */
import { colon, translate, translatePlural, translateSub } from '../../foundation/i18n/translate.ts';
import { html, type Markup, type MarkupText, trusted } from '../../foundation/markup.ts';
import { ButtonElement } from '../../ui/controls/button.ts';
import type { CommentCounts } from './comment-messages.ts';

/** The content of a panel's header, which is that of the collapsible around it. */
export interface HeaderState {
  counts: CommentCounts | undefined;
  annotation: MarkupText;
  allForTarget: boolean;
  /** Whether the hidden comments have been requested. */
  showsHidden: boolean;
}

/** "3 comments (1 hidden)", followed by the text of the panel's owner. */
export function commentsHeader({ counts, annotation, allForTarget, showsHidden }: HeaderState): Markup {
  // Without counts, `count` is undefined and the annotation is the header's only text.
  const count = counts && countText(counts, allForTarget, showsHidden);
  return html`${count} <span class="ov-comment-header-annotation">${trusted(annotation)}</span>`;
}

function countText(counts: CommentCounts, allForTarget: boolean, showsHidden: boolean): Markup {
  const { num_comments_all: all, num_comments: shown } = counts;
  const count = translatePlural('{NUMBER_COMMENTS} comment', '{NUMBER_COMMENTS} comments', shown, {
    NUMBER_COMMENTS: shown,
  });
  const text = html`${allForTarget && `${translate('All Comments')}${colon()}`}${count}`;
  if (all === shown) return text;
  // With 2 comments in all and 1 shown, this gives "1 hidden".
  const hidden = translateSub('{NUMBER_HIDDEN_COMMENTS} hidden', { NUMBER_HIDDEN_COMMENTS: all - shown });
  const tooltip = translate('Show hidden comments');
  const button = ButtonElement.create(
    { iconOnly: true, iconName: 'remove_red_eye', tooltip },
    'ov-show-all-comments-button',
  );
  // Once the hidden comments are requested, their number stays and only the button goes.
  return html`${text} (${hidden}${!showsHidden && html` ${button}`})`;
}
