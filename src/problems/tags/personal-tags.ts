/*
 * Shows the user's personal tags in a table, and lets the user create, edit and delete them.
 * `manage` loads the tags and opens the table; from there, each change is sent through `_change`,
 * whose reply holds the whole new list and replaces the rows. The steps share `_list`, which
 * stands for the open table: the selection is read from it, new rows go into it, and the forms and
 * the delete question open from its dialog.
 */
import '../../ui/table/data-table.ts';
import { translate, translateContext, translatePlural, translateSub } from '../../foundation/i18n/translate.ts';
import { onEnd } from '../../foundation/lifetime.ts';
import { Logger } from '../../foundation/logger.ts';
import { html } from '../../foundation/markup.ts';
import { ask } from '../../foundation/net/ask.ts';
import { LatestReply } from '../../foundation/net/latest-reply.ts';
import type { RequestError } from '../../foundation/net/requests.ts';
import type { WebSocketClient } from '../../foundation/net/socket.ts';
import type { DialogElement } from '../../ui/notices/dialog.ts';
import type { DialogButton, OpenDialog } from '../../ui/notices/dialog-config.ts';
import { withWaitNotice } from '../../ui/notices/long-wait.ts';
import { snackbar } from '../../ui/notices/snackbar.ts';
import { cancelButton } from '../../ui/notices/stock-dialogs.ts';
import { ArrayDataSource } from '../../ui/table/array-data-source.ts';
import type { DataTable } from '../../ui/table/data-table.ts';
import { ColumnType } from '../../ui/table/table-def.ts';
import { openDialog } from './tag-dialog.ts';
import {
  MAX_TAG_DESCRIPTION_LENGTH,
  MAX_TAG_NAME_LENGTH,
  type PersonalTag,
  type PersonalTagsReply,
  tagMessages,
} from './tag-messages.ts';

const log = new Logger('tags');

/** The class of buttons that are of use only if there are tags. */
const NEEDS_TAGS = 'ov-needs-personal-tags';

/** The user's own motifs: their list, and the forms that change it. */
export class PersonalTags {
  private readonly _socket: WebSocketClient;
  private readonly _tagType: number;
  private readonly _life: AbortSignal;
  private readonly _changed: () => void;
  /**
   * Loads and changes share this one, as they all end in the same table: an old list shown after a
   * newer one would bring back outdated rows.
   */
  private readonly _reply = new LatestReply();
  /**
   * Undefined while no list is open. Then `_show` does nothing and the selection is empty, so both
   * may be used after the dialog has closed.
   */
  private _list: { dialog: DialogElement; table: DataTable; rows: ArrayDataSource } | undefined;

  /** `changed` is called when tags may have been renamed or deleted. */
  constructor(socket: WebSocketClient, tagType: number, life: AbortSignal, changed: () => void) {
    this._socket = socket;
    this._tagType = tagType;
    this._life = life;
    this._changed = changed;
    // A reply that is still awaited when the panel's life ends must not open the list any more.
    onEnd(life, () => this._reply.forget());
  }

  /** Loads the list and opens it. */
  manage(): void {
    // The table opens only when the tags are there; if loading fails, the user gets a message and
    // no empty dialog.
    this._reply.of(withWaitNotice(this._load())).then(
      ({ tags }) => this._openList(tags),
      () => snackbar.showLongToast(translate('Error Loading Data')),
    );
  }

  /**
   * Used for the first opening, and again to refresh the table after a failed change.
   */
  private _load(): Promise<{ tags: PersonalTag[] }> {
    return ask(this._socket, tagMessages, 'get-custom-tags', { tagType: this._tagType });
  }

  private _openList(tags: PersonalTag[]): void {
    const button = (label: string, action: () => void, classes = ''): DialogButton => ({
      label,
      raised: true,
      action,
      classes,
    });
    const conf = {
      title: translate('Manage personal tags'),
      dialogClass: 'ov-manage-personal-tags-dialog',
      onlyOne: true,
      content: html`<ov-datatable selectable no-elev class="ov-tagging-custom-tags-table"></ov-datatable>`,
      buttons: [
        button(translate('Edit'), () => this._editFirst(), NEEDS_TAGS),
        button(translate('Delete tag(s)'), () => this._confirmDelete(), NEEDS_TAGS),
        { ...button(translate('Create tag'), () => this._openForm()), accent: true },
        button(translate('Close'), () => dialog.close()),
      ],
      // Uses `dialog` and `table`, which are set further down, so it must not run before both
      // exist.
      closeCallback: () => {
        table.destroy();
        // Clears only this dialog's own entry. If a newer list has been stored by then, it has to
        // stay, or its rows could no longer be updated.
        if (this._list?.dialog === dialog) this._list = undefined;
      },
    };
    const dialog = openDialog(conf, this._life);
    const table = dialog.querySelector('ov-datatable') as DataTable;
    const rows = new ArrayDataSource();
    const type = ColumnType.NONNUMERIC_TYPE;
    table.setup({
      columns: [
        { label: translate('Tag Name'), name: 'tag_name', type },
        { label: translate('Description'), name: 'tag_desc', type, render: (text) => text || '-' },
      ],
      data: rows,
      dontUpdateOnSetup: true,
      usePaginator: false,
      noResultsString: translate('No tags.'),
    });
    // Has to be stored before `_show`, which finds the table's rows and the buttons through it.
    this._list = { dialog, table, rows };
    this._show(tags);
  }

  private _show(tags: PersonalTag[]): void {
    const { dialog, rows } = this._list ?? {};
    // The first rows and all later ones come through here, so the table and the buttons below it
    // change together.
    rows?.setData(tags);
    rows?.fire('data', { data: tags });
    // Edit and delete need a row to work on: with 0 tags they are hidden, and with 1 or more they
    // appear again.
    for (const button of dialog?.querySelectorAll(`.${NEEDS_TAGS}`) ?? []) {
      button.classList.toggle('ov-hidden', tags.length === 0);
    }
  }

  private get _selected(): PersonalTag[] {
    return (this._list?.table.getSelectedRows() ?? []) as PersonalTag[];
  }

  private _editFirst(): void {
    // Several rows can be selected for deleting, but the form holds one tag, so the first one is
    // taken.
    const [tag] = this._selected;
    if (tag) this._openForm(tag);
    else snackbar.showLongToast(translate('Select the tag you want to edit'));
  }

  private _confirmDelete(): void {
    // The question and the request must mean the same tags, so the selection is read once for
    // both.
    const tags = this._selected;
    if (tags.length === 0) {
      snackbar.showLongToast(translate('Select the tags you want to delete'));
      return;
    }
    // The number of tags picks the wording: with "Fork" and "Pin" selected, the English question
    // is "Confirm removal of tags: Fork,Pin".
    const question = translatePlural(
      'Confirm removal of tag: {TAG_LIST}',
      'Confirm removal of tags: {TAG_LIST}',
      tags.length,
      { TAG_LIST: tags.map(({ tag_name }) => tag_name).join(',') },
    );
    const remove: DialogButton = {
      label: translate('Delete'),
      raised: true,
      accent: true,
      action: ({ dialog }) => {
        // Closes without waiting for the reply, unlike the form: there is no typed text here that
        // a failure could lose.
        dialog.close();
        const request = { tagIds: tags.map(({ category_id }) => category_id), tagType: this._tagType };
        // The promise can be ignored, because `_change` tells the user about a failed request
        // itself.
        void this._change(ask(this._socket, tagMessages, 'delete-custom-tags', request));
      },
    };
    const conf = { title: translate('Confirm tag removal'), content: html`${question}` };
    openDialog({ ...conf, buttons: [cancelButton(), remove] }, this._life, this._list?.dialog);
  }

  /** Opens the form for a new tag, or for changing `tag`. It stays open until the service has accepted the texts. */
  private _openForm(tag?: PersonalTag): void {
    const save = ({ dialog }: { dialog: OpenDialog }) => {
      const { tagName, tagDesc } = dialog.getFormJSON();
      // A name of nothing but blanks counts as empty: nothing is sent, and the form stays open.
      // Trimming is only for this test; the name is sent as typed.
      if (!String(tagName ?? '').trim()) {
        snackbar.showLongToast(translate('Choose tag name'));
        return undefined;
      }
      const texts = { tagType: this._tagType, tagName: String(tagName), tagDesc: String(tagDesc ?? '') };
      // Both requests carry the same texts. Only an edit has a `tagId`, which says which tag the
      // texts replace.
      const change = tag
        ? ask(this._socket, tagMessages, 'edit-custom-tag', { ...texts, tagId: tag.category_id })
        : ask(this._socket, tagMessages, 'create-custom-tag', texts);
      return this._change(change, dialog);
    };
    const field = { type: 'TextField', autoComplete: false };
    const name = { label: translate('Tag name'), value: tag?.tag_name, inputClasses: 'ov-initial-focus-target' };
    const comment = translate(
      'After creating a new personal tag, it will be available for tagging in the full tag list.',
    );
    // The hint about where a new tag will appear is left out when an existing tag is edited.
    const description = { label: translate('Tag description'), value: tag?.tag_desc, ...(!tag && { comment }) };
    const conf = {
      title: tag ? translate('Edit personal tag') : translate('Create personal tags'),
      dialogClass: `ov-${tag ? 'edit' : 'create'}-personal-tag-dialog`,
      onlyOne: true,
      formJson: {
        children: [
          { ...field, ...name, name: 'tagName', maxLength: MAX_TAG_NAME_LENGTH },
          { ...field, ...description, name: 'tagDesc', maxLength: MAX_TAG_DESCRIPTION_LENGTH },
        ],
      },
      buttons: [
        {
          label: tag ? translate('Save') : translateContext('tag', 'Create'),
          raised: true,
          accent: true,
          action: save,
        },
        cancelButton(),
      ],
    };
    // With the list as origin, the table is hidden behind the form and returns when the form
    // closes.
    openDialog(conf, this._life, this._list?.dialog);
  }

  /** Shows the changed list, and closes the form. */
  private _change(change: Promise<PersonalTagsReply>, form?: OpenDialog): Promise<void> {
    // Called after a failure too, since a request that failed here may still have been carried out
    // by the service. It hangs on the request itself, not on `_reply`, so it runs for each change,
    // even if another request follows.
    change.then(this._changed, this._changed);
    return this._reply.of(withWaitNotice(change)).then(
      ({ tagList }) => {
        // The rows are replaced before the form closes, so the list is up to date when it comes
        // back into view.
        this._show(tagList);
        form?.close();
      },
      ({ message, msg }: RequestError) => {
        // The form isn't closed on this path, so the user can correct the texts and send them
        // again. Two errors have their own message, and any other gets the general one.
        if (message === 'duplicateName') {
          window.alert(translateSub('Tag already exists:{OLD_TAG_NAME}', { OLD_TAG_NAME: msg?.tagName }));
        } else if (message === 'tooManyTags')
          snackbar.showLongToast(translate('You have added as many tags as there can be.'));
        else snackbar.showLongToast(translate('Your change could not be saved.'));
        // The reason may be a change on another device.
        this._reply.of(this._load()).then(
          ({ tags }) => this._show(tags),
          (error) => log.warn(error, 'got no personal tags'),
        );
      },
    );
  }
}
