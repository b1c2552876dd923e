/*
 * Builds the HTML of a tagging panel in two separate steps. The frame comes with an empty list
 * element and the action buttons, while the tags, or a text for none, are made on their own from
 * the already sorted and labelled ShownTag records. A read-only panel keeps its vote buttons but
 * disables them.
 */
import { colon, translate } from '../../foundation/i18n/translate.ts';
import { html, type Markup } from '../../foundation/markup.ts';
import { uniqueId } from '../../foundation/util/ids.ts';
import { ButtonElement } from '../../ui/controls/button.ts';
import type { ShownTag } from './tag-list.ts';

/** The content of a panel around its tags. */
export function panelMarkup({
  isReadOnly,
  hasPersonalTags,
}: Record<'isReadOnly' | 'hasPersonalTags', boolean>): Markup {
  // Both action buttons stay in the markup and are hidden by a class, so code that looks them up
  // finds them in either state.
  const add = ButtonElement.create(
    { fabMini: true, iconName: 'add', tooltip: translate('Add tag') },
    `ov-add-tag-button${isReadOnly ? ' ov-hidden' : ''}`,
  );
  const manage = ButtonElement.create(
    { iconOnly: true, iconName: 'loyalty', tooltip: translate('Manage personal tags') },
    `ov-manage-custom-tags-button${hasPersonalTags ? '' : ' ov-hidden'}`,
  );
  return html`<div class="ov-tag-list"></div>
    <p class="ov-tagging-write-only-message">${translate('You can only add tags.')}</p>
    <div class="ov-tagging-actions">${add}${manage}</div>`;
}

/** The tags with their votes. */
export function tagsMarkup(tags: readonly ShownTag[], isReadOnly: boolean): Markup {
  if (tags.length === 0) return html`<span class="ov-no-tags">${translate('No tags.')}</span>`;
  return html`<ul class="ov-tags">${tags.map((tag) => tagMarkup(tag, isReadOnly))}</ul>`;
}

function tagMarkup({ tag, label, stateClasses }: ShownTag, isReadOnly: boolean): Markup {
  const id = uniqueId();
  const count = (direction: 'Up' | 'Down', text: string, name: string) =>
    html`<button type="button" class="ov-categoryVote${direction}" id="${direction.toLowerCase()}tag_${id}" aria-label="${name}${colon()}${text}"${isReadOnly && html` disabled`}>${text}</button>`;
  // The state classes decide whether the label is a button: the user's own tags and suggested
  // moves lack this class and stay plain text. Renaming it in stateClasses would turn every label
  // into plain text.
  const name = stateClasses.includes('ov-non-user-tag') ? html`<button type="button">${label}</button>` : label;
  // The no-break space keeps both counts on one line, as in "+3 -1".
  return html`<li class="ov-tag"><span class="ov-tag-label ${stateClasses}" id="label_${id}"><span class="ov-tag-label-text" id="label-text_${id}">${name}</span><span class="ov-tag-count"><span class="ov-tag-count-value">${count('Up', `+${tag.for_votes}`, translate('Vote up'))}\u00a0${count('Down', `-${tag.against_votes}`, translate('Vote down'))}</span></span></span></li> `;
}
