/*
 * Shows a coach's students in a selectable table, inside a dialog whose buttons act on the
 * selected rows. A button calls a method of the list, which goes through `_send`: an empty
 * selection only brings up a hint, any other is passed to `_change`, which sends the ids and then
 * updates the table. The list also renews itself on messages from the service, but not while rows
 * are selected. Both dialogs use the same element, and its content id decides the columns and the
 * rows that are requested.
 */
import './student-list.css';
import '../../ui/table/data-table.ts';
import { ComponentBase } from '../../foundation/component/base.ts';
import { ComponentFactory } from '../../foundation/component/factory.ts';
import { english } from '../../foundation/i18n/english.ts';
import { colon, translate, translateSub } from '../../foundation/i18n/translate.ts';
import { Logger } from '../../foundation/logger.ts';
import { fill, html, type MarkupText } from '../../foundation/markup.ts';
import { ask, hear, namesOf } from '../../foundation/net/ask.ts';
import { onMessage } from '../../foundation/net/element-socket.ts';
import { WebSocketClient } from '../../foundation/net/socket.ts';
import { DialogElement } from '../../ui/notices/dialog.ts';
import { withWaitNotice } from '../../ui/notices/long-wait.ts';
import { Snackbar, snackbar } from '../../ui/notices/snackbar.ts';
import { SORT_DESCENDING } from '../../ui/table/data-source.ts';
import type { DataTable } from '../../ui/table/data-table.ts';
import { WebsocketDataSource } from '../../ui/table/websocket-data-source.ts';
import { firstOf } from '../views/waiting-list.ts';
import { type WaitingKind, waitingMessages } from '../views/waiting-messages.ts';
import { studentColumns } from './student-columns.ts';
import { type Student, studentMessages } from './student-messages.ts';

/** A button of the dialog around a list. */
type Action = [label: string, tooltip: string, act: (list: StudentList) => void];

/**
 * The messages left over all take `ChosenStudents`, so `_change` can send any of them in the same
 * form. A new message with other data must be excluded here too.
 */
type Change = Exclude<keyof typeof studentMessages, `get-${string}` | 'see-coaching-news'>;

const log = new Logger('student-list');
const MAX_STUDENTS = 50;

/** The list of the user's students. With `content-id`, it shows which of them have that content. */
export class StudentList extends ComponentBase<{ contentId?: string | undefined }> {
  static override componentName = 'student-list';
  static override classes = 'ov-datatable-compact ov-noselect';
  static override properties = { contentId: { type: String } };
  declare contentId: string | undefined;
  private readonly _socket = WebSocketClient.init();

  static createManageStudentsDialog(): DialogElement {
    return openDialog(translate('Manage students'), undefined, [
      [translate('Confirm'), translate('Confirm student assignment request'), (list) => list.confirmStudents()],
      [translate('Reject'), translate('Reject student assignment request'), (list) => list.rejectStudents()],
      [translate('Drop'), translate('Remove student from coaching list'), (list) => list.dropStudents()],
    ]);
  }

  /** `title` is the name of the content, as plain text. */
  static createManageContentForStudentsDialog(contentId: string | number, title: string): DialogElement {
    return openDialog(html`${translate('Manage content')}${colon()}${title}`, String(contentId), [
      [translate('Remove'), translate('Remove student access to content'), (list) => list.removeContentFromStudents()],
      [translate('Give'), translate('Give student access to content'), (list) => list.giveContentToStudents()],
    ]);
  }

  async render(): Promise<void> {
    const { contentId } = this;
    // Without a content, former members are requested as well, since the "Expired" column is there
    // to mark them.
    const filter = () => (contentId ? { contentId } : { includeExpired: true });
    fill(this, html`<ov-datatable selectable no-elev></ov-datatable>`);
    this.keep(this._table).setup({
      columns: studentColumns(Boolean(contentId)),
      data: new WebsocketDataSource(this._socket, filter, namesOf(studentMessages, 'get-student-list')),
      maxRows: MAX_STUDENTS,
      startIndex: 0,
      usePaginator: false,
      verticalScrolling: true,
      sortDir: SORT_DESCENDING,
      noResultsString: translate('No students have nominated you as coach'),
    });
    // Shows new students, unless rows are selected: an update would clear the selection.
    const renew = () => this._table.getSelectedRows().length > 0 || this._table.updateData({ silently: true });
    hear(this._socket, waitingMessages, 'waiting-changed', renew, this._life.signal);
    // A message sent while there was no connection can't have arrived, so the rows are also
    // renewed when one starts.
    onMessage(this._socket, 'connectionStarted', renew, this._life.signal);
  }

  confirmStudents(): void {
    void this._send('confirm-students', translate('Select at least one unconfirmed student'));
  }

  rejectStudents(): void {
    const hint = translate('Select at least one unconfirmed student');
    const chosen = this._chosen;
    // The whole selection is sent, confirmed students included. The hint appears only if no
    // unconfirmed student is among them: with states 1 and 0 there is none, with 1 and 1 there is.
    void this._send('reject-students', hint);
    // Confirmed students stay: only "Drop" removes them.
    if (chosen.every((student) => student.confirm_state)) snackbar.showLongToast(hint);
  }

  async dropStudents(): Promise<void> {
    // Must be read before the request: its success updates the table, which clears the selection.
    // The notice and "Undo" still need these students afterwards.
    const chosen = this._chosen;
    const isDone = await this._send('drop-students', translate('Select at least one student to be dropped'));
    const username = chosen[0]?.student_name;
    if (!isDone || !username) return;
    const news: WaitingKind = { kind: 'student-left', username, count: chosen.length };
    snackbar.showSnackBar(firstOf(news, english('{USERNAME} is no longer your student')), {
      actionText: translate('Undo'),
      // Calls `_change` directly, as `_send` would take whatever is selected by then instead of
      // the students that were dropped.
      actionHandler: () => void this._change('take-students-back', chosen),
      timeout: Snackbar.ERROR_TIMEOUT,
    });
  }

  /**
   * Reads the selection again after `_send`. That still works because `_send` runs without a pause
   * until its request is under way, and the table is updated only after the answer. The request
   * includes the unconfirmed students, and the toast about them doesn't wait for its result.
   */
  giveContentToStudents(): void {
    void this._send('give-content-to-students', translate('Select at least one student'));
    // The service gives it only to confirmed students.
    const unconfirmed = this._chosen.filter((student) => !student.confirm_state);
    // Upper case because the key must match the placeholder in the text. Two unconfirmed students
    // give "A, B"; none give an empty string, and so no toast.
    const USERNAME = unconfirmed.map((student) => student.student_name).join(', ');
    if (USERNAME) snackbar.showToast(translateSub('Confirm {USERNAME} as your student first.', { USERNAME }));
  }

  removeContentFromStudents(): void {
    void this._send('remove-content-from-students', translate('Select at least one student'));
  }

  /**
   * Exists only once `render` has filled the element. Before that, the query finds null, which the
   * cast hides.
   */
  private get _table(): DataTable {
    return this.querySelector('ov-datatable') as DataTable;
  }

  private get _chosen(): Student[] {
    return this._table.getSelectedRows() as Student[];
  }

  /** Sends a change for the selected students. Returns whether it succeeded. */
  private async _send(name: Change, noSelection: string): Promise<boolean> {
    const chosen = this._chosen;
    if (chosen.length > 0) {
      // Takes away the hint that an earlier click without a selection may have left.
      snackbar.hide(noSelection);
      return this._change(name, chosen);
    }
    snackbar.showLongToast(noSelection);
    return false;
  }

  /**
   * Never passes on a failed request: it is logged, the user is told, and the result is false.
   * That is why callers may ignore the promise.
   */
  private async _change(name: Change, chosen: readonly Student[]): Promise<boolean> {
    const students = chosen.map((student) => student.student_id);
    try {
      await withWaitNotice(ask(this._socket, studentMessages, name, { students, contentId: this.contentId }));
      // The dialog may have been closed while the request was on its way. The change has succeeded
      // all the same, so the result is true either way.
      if (!this._life.signal.aborted) this._table.updateData();
      return true;
    } catch (error) {
      log.error(error, `${name} failed`);
      snackbar.showLongToast(translate('Your change could not be saved.'));
      return false;
    }
  }
}

/**
 * Creates the dialog with a list in it, and ties the two together: the buttons act on the list,
 * and closing the dialog destroys it. Without a content id, the attribute is left out.
 */
function openDialog(title: MarkupText, contentId: string | undefined, actions: Action[]): DialogElement {
  const dialog = DialogElement.create({
    title,
    dialogClass: 'ov-manage-students-dialog',
    onlyOne: true,
    content: html`<student-list ${contentId && html`content-id="${contentId}"`}></student-list>`,
    buttons: [
      ...actions.map(([label, tooltip, act]) => ({ label, tooltip, action: () => act(list) })),
      { label: translate('Close'), action: () => dialog.close() },
    ],
    closeCallback: () => list.destroy(),
  });
  // The callbacks above refer to `list`, which has no value until this line, so none of them may
  // run while the dialog is being created.
  const list = dialog.querySelector('student-list') as StudentList;
  return dialog;
}

ComponentFactory.define(StudentList);
