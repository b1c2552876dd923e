import './modifier-chooser.ts';
import { colon, translate } from '../../foundation/i18n/translate.ts';
import { fill, html, type Markup } from '../../foundation/markup.ts';
import { uniqueId } from '../../foundation/util/ids.ts';
import { loadLater } from '../../ui/chunks.ts';
import type { DialogButton, OpenDialog } from '../../ui/notices/dialog-config.ts';
import { cancelButton } from '../../ui/notices/stock-dialogs.ts';
import type { MotifExample } from '../motifs/motif-description.ts';
import type { TagModifierChooser } from './modifier-chooser.ts';
import { describeMotif } from './motif-lookup.ts';
import { openDialog, type TagContext } from './tag-dialog.ts';
import type { TagChoice, Vote } from './tag-messages.ts';

const MODIFIERS_LINE = '.ov-tag-desc-modifier-output';

interface DescriptionOptions {
  /** The dialog from which this one opens. It closes when the user adds the tag. */
  origin?: OpenDialog;
  /** Shown above the description. */
  prefix?: Markup;
  /** If false, open descriptions stay open beside the new one. */
  replaces?: boolean;
}

/** Explains a motif, and offers to add it to the panel's target. */
export function offerTag(context: TagContext, tag: TagChoice, options: DescriptionOptions): Promise<void> {
  let modifierIds: Vote['modifierIds'] = [];
  const add: DialogButton = {
    label: translate('Add tag'),
    raised: true,
    accent: true,
    action: ({ dialog }) => {
      options.origin?.close();
      dialog.close();
      context.add(tag.category_id, { modifierIds });
    },
  };
  const modifiers: DialogButton = {
    label: translate('Modifiers'),
    raised: true,
    action: ({ dialog }) =>
      chooseModifiers(context.life, dialog, (ids, names) => {
        modifierIds = ids;
        fill(dialog.querySelector(MODIFIERS_LINE) as Element, modifiersText(names));
      }),
  };
  return describe(context, tag, context.useModifiers ? [add, modifiers] : [add], options);
}

/** Explains the motif of a tag, and offers to vote on it. Without `vote`, the user can only read. */
export function explainTag(
  context: TagContext,
  tag: TagChoice,
  vote: ((direction: 1 | -1) => void) | undefined,
  prefix?: Markup,
): Promise<void> {
  const button = (label: string, direction: 1 | -1): DialogButton => ({
    label,
    raised: true,
    action: ({ dialog }) => {
      dialog.close();
      vote?.(direction);
    },
  });
  const buttons = vote ? [button(translate('Vote up'), 1), button(translate('Vote down'), -1)] : [];
  const names = vote && context.useModifiers ? (tag.modifier_array ?? []).map(({ name }) => translate(name)) : [];
  return describe(context, tag, buttons, { prefix }, names);
}

async function describe(
  { descriptions, life }: TagContext,
  tag: TagChoice,
  buttons: DialogButton[],
  { origin, prefix, replaces = true }: DescriptionOptions,
  modifierNames: string[] = [],
): Promise<void> {
  const { name, text, examples } = await describeMotif(tag, descriptions);
  // By now `origin` may have closed, or may have opened another description.
  if (life.aborted || origin?.closed || origin?.inert) return;
  if (examples.length > 0) loadLater('pgn-viewer');
  openDialog(
    {
      title: html`${name}`,
      dialogClass: 'ov-tag-description-dialog',
      onlyOne: replaces,
      content: html`${prefix}<div class="${MODIFIERS_LINE.slice(1)}">${modifiersText(modifierNames)}</div>
        <div class="ov-tag-description-and-examples"><div class="ov-tag-description">${text}</div>${examples.map(exampleMarkup)}</div>`,
      buttons: [...buttons, cancelButton()],
    },
    life,
    replaces ? origin : undefined,
  );
}

function modifiersText(names: string[]): Markup {
  return html`${names.length > 0 && `${translate('Modifiers')}${colon()}${names.join(', ')}`}`;
}

/** The viewer shows itself when it has drawn its board. */
function exampleMarkup({ pgnString, colourOnBottom = 'w' }: MotifExample): Markup {
  const bottom = colourOnBottom !== 'w' && html` color-on-bottom="black"`;
  return html`<div class="ov-tag-example"><pgn-viewer class="ov-hidden" data-id="${uniqueId()}" controls-external="true" move-list-persistId="tex" board-persistId="tex" board-enable-markers="true" board-coords-style="four-sides" use-game-header="false" board-size="220px" move-list-useFigurineNotation="true" board-resizable="false"${bottom}>${pgnString}</pgn-viewer></div>`;
}

/** Lets the user choose modifiers. `take` gets them, or empty lists if the user cancels. */
function chooseModifiers(life: AbortSignal, origin: OpenDialog, take: (ids: string[], names: string[]) => void): void {
  const dialog = openDialog(
    {
      title: translate('Tag Modifiers'),
      dialogClass: 'ov-tag-modifiers-dialog',
      onlyOne: true,
      content: html`<tag-modifier-chooser></tag-modifier-chooser>`,
      buttons: [
        {
          ...cancelButton(),
          action: () => {
            dialog.close();
            take([], []);
          },
        },
        {
          label: translate('Use'),
          raised: true,
          accent: true,
          action: () => {
            take(chooser.getModifierIds(), chooser.getModifierNames());
            dialog.close();
          },
        },
      ],
      closeCallback: () => chooser.destroy(),
    },
    life,
    origin,
  );
  const chooser = dialog.querySelector('tag-modifier-chooser') as TagModifierChooser;
}
