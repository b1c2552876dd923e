/*
 * Tests the settings panel and the dialogs for students in a browser page, against a scripted
 * service. A test connects first, mounts a panel or dialog, and answers its opening request; then
 * it types or clicks, compares what was sent, and plays the service's replies and news. The
 * variable for the server is shared and replaced at each connection, so it must not be read before
 * connecting. Notices are not drawn but recorded by a spy, from which the tests read the latest
 * one.
 */
import '../../features.ts';
import '../../styles/app.css';
import './preferences-panel.ts';
import { expect, onTestFinished, test, vi } from 'vitest';
import { type Locator, page } from 'vitest/browser';
import DEFAULTS from '../../../service/data/default-preferences.json';
import { fill, html, type Markup } from '../../foundation/markup.ts';
import { ScriptedSocket } from '../../foundation/net/test-socket.ts';
import { ATTACK, part } from '../../ui/form/test-form.ts';
import { DialogElement } from '../../ui/notices/dialog.ts';
import { snackbar } from '../../ui/notices/snackbar.ts';
import { preferences } from './preferences.ts';
import type { PreferencesPanel } from './preferences-panel.ts';
import { StudentList } from './student-list.ts';

/**
 * One container serves the whole module. Mounting a panel with fill() replaces what the previous
 * test left in it.
 */
const main = document.body.appendChild(document.createElement('main'));
let server: ScriptedSocket;

function connect(): void {
  // Callers connect before they mount anything, because components such as CoachList take their
  // socket while they are constructed.
  server = new ScriptedSocket();
  vi.spyOn(snackbar, 'showSnackBar').mockImplementation(() => {});
}

async function open(attributes?: Markup): Promise<PreferencesPanel> {
  connect();
  // The shared preferences are started only for the user's own settings. A panel with attributes,
  // such as username="berta", goes without them.
  if (!attributes) preferences.init(0, true);
  fill(main, html`<preferences-panel ${attributes}></preferences-panel>`);
  const panel = part<PreferencesPanel>('preferences-panel');
  // Registered before the first wait, so that the panel and the preferences are ended even if the
  // tab never appears.
  onTestFinished(() => {
    panel.destroy();
    preferences.destroy();
  });
  // The misspelt name is spread in last and so wins over the defaults. The test about unknown
  // coaches expects the complaint about it right after opening.
  server.answer('get-preferences', { preferences: { ...DEFAULTS, unknown_coaches: 'coahc' } });
  await expect.element(page.getByRole('tab', { name: 'Solving' })).toBeVisible();
  return panel;
}

/** Taps twice without waiting. On a busy machine, the request could otherwise time out between the taps. */
function tapTwice(button: Locator): void {
  for (let i = 0; i < 2; i++) (button.element() as HTMLElement).click();
}

const input = (name: string) => part<HTMLInputElement>(`input[name=${name}]`);
/**
 * Gives the text of the latest notice, or undefined before the first one, so that it can be
 * polled.
 */
const notice = () => vi.mocked(snackbar.showSnackBar).mock.lastCall?.[0];
const changes = () => server.sent('set-preference').map(({ preferenceValue }) => preferenceValue);

function type(name: string, text: string): void {
  // Setting a value by script fires no event, so the change is dispatched by hand. It must bubble
  // to reach a listener further up.
  input(name).value = text;
  input(name).dispatchEvent(new Event('change', { bubbles: true }));
}

test('each feature has its tabs, and the service knows all that they offer', async () => {
  await open();
  expect([...main.querySelectorAll('[role=tab]')].map((tab) => tab.ariaLabel).join()).toBe(
    'Account,Solving,Playing,Coaches,Parent,Engines,Database,Guess the move,Achievements,My problems',
  );
  const settings = [
    ...main.querySelectorAll<HTMLInputElement>('input:not([type=password], [type=email], [autocomplete=username])'),
  ];
  // Comparing the list of unknown names with an empty one, rather than a count with zero, makes a
  // failure print the names.
  expect(settings.map(({ name }) => name).filter((name) => !(name in DEFAULTS))).toEqual([]);
});

test('a threshold is typed in pawns, with a point or a comma, and what is no number is not sent', async () => {
  await open();
  const name = 'avoid_very_winning_material_threshold';
  expect(input(name).value).toBe('4.5');
  // The field shows pawns and the service gets hundredths: "4" is sent as 400 and "5,25" as 525.
  // An empty field counts as 0, while "much" sends nothing and brings the error notice.
  for (const text of ['4', '5,25', '', 'much']) type(name, text);
  expect(notice()).toBe('Error saving change');
  // The button for resetting reacts to the custom event "tap", which is dispatched directly. Its
  // 4.5 pawns arrive as the last value, 450.
  part('[data-reset-value="4.5"]').dispatchEvent(new CustomEvent('tap', { bubbles: true }));
  expect(changes()).toEqual([400, 525, 0, 450]);
});

test('the name that a password manager fills in is no setting', async () => {
  await open();
  part('[autocomplete=username]').dispatchEvent(new Event('change', { bubbles: true }));
  expect(changes()).toEqual([]);
});

test("each threshold can be set back to the service's default", async () => {
  await open();
  const resets = [...main.querySelectorAll<HTMLElement>('[data-reset-value]')];
  const shown = resets.map((reset) => reset.closest('text-field')?.querySelector('input')?.value);
  // Without a fixed number, the next comparison would also pass with two empty lists. A new
  // threshold that can be reset means raising it.
  expect(shown).toHaveLength(8);
  expect(resets.map(({ dataset }) => dataset.resetValue)).toEqual(shown);
});

test('a field shows what the service stored, unless a newer change is being typed or on its way', async () => {
  await open();
  const name = 'minimum_best_to_played_gap';
  const tell = async (preferenceValue: number) => {
    // Clears the recorded notices, so that the poll cannot take an earlier "Setting saved" for the
    // one that this message causes.
    vi.mocked(snackbar.showSnackBar).mockClear();
    server.tell('preference-changed', { preferenceName: name, preferenceValue });
    await expect.poll(notice).toBe('Setting saved');
    return input(name).value;
  };
  await page.getByRole('tab', { name: 'My problems' }).click();
  input(name).focus(); // a phone's Enter key leaves the focus there
  type(name, '0.1');
  // The typed 0.1 was sent and the service stored 35 instead, so the field takes over 0.35
  // although it still has the focus.
  expect(await tell(35)).toBe('0.35');
  type(name, '0.2');
  // No change event follows, so 0.25 stands for text that is still being typed. The answer to 0.2
  // must not overwrite it.
  input(name).value = '0.25';
  expect(await tell(35)).toBe('0.25');
  input(name).blur();
  // Two changes are sent but only one answer comes. The field therefore keeps 1.8, whose answer is
  // still due.
  for (const text of ['0.2', '1.8']) type(name, text);
  expect(await tell(35)).toBe('1.8');
});

test('every kind of control follows a change from another device, and sends nothing back', async () => {
  await open();
  // The switch for show_rated_alts is worded the other way round, as avoiding such problems, so
  // the value 0 turns it on. The e-mail address appears in a field with another name,
  // new_email_entry.
  const record = {
    show_rated_alts: 0,
    continue_on_failed: 1,
    board_flipping_option: 1,
    engine_arrow_type: 'none',
    engine_playcomp_thinktime: 7.5,
    losing_threshold: -350,
    user_email: 'new@example.test',
    parent_username: 'mother',
  };
  for (const [preferenceName, preferenceValue] of Object.entries(record)) {
    server.tell('preference-changed', { preferenceName, preferenceValue });
  }
  // FormData leaves out boxes that are not ticked, so an "On" here proves that the box is ticked.
  // The threshold of -350 comes back as -3.5 pawns.
  expect(Object.fromEntries(new FormData(part<HTMLFormElement>('form')))).toMatchObject({
    ...{ show_rated_alts: 'On', continue_on_failed: 'On', board_flipping_option: '1', engine_arrow_type: 'none' },
    ...{ engine_playcomp_thinktime: '7.5', losing_threshold: '-3.5', new_email_entry: 'new@example.test' },
  });
  // The parent's name shows in the button's label, which has become "Access". The empty list
  // proves that no control sent its new value back as a change of its own.
  expect([part('.ov-pref-parent-password + ov-button').textContent.trim(), changes()]).toEqual(['Access', []]);
});

test('a switch that is turned twice waits for no third answer', async () => {
  await open();
  vi.useFakeTimers();
  onTestFinished(() => void vi.useRealTimers());
  for (const _ of ['on', 'off']) input('hide_solving_clock').click();
  // Both changes are already sent at this point, so the loop gives exactly one answer to each.
  for (const preferenceValue of changes()) {
    server.tell('preference-changed', { preferenceName: 'hide_solving_clock', preferenceValue });
  }
  // Moves the faked clock on, so that a wait left over from the clicks, if no longer than five
  // seconds, would end and replace the notice.
  await vi.advanceTimersByTimeAsync(5000);
  expect(notice()).toBe('Setting saved');
});

test('the name of a coach that nobody has is complained of at its field, and in a notice when that is out of sight', async () => {
  await open();
  const line = () => part('text-field:has([name=coach_names]) [role=alert]').textContent;
  const complaint = (name: string) => `There is no other user called ${name}. Please check the spelling.`;
  const save = async (text: string, unknownNames: string) => {
    type('coach_names', text);
    server.tell('preference-changed', { preferenceName: 'coach_names', preferenceValue: text, unknownNames });
    // For an empty string of unknown names, the expression yields that empty string, so the line
    // at the field must be blank.
    await expect.poll(line).toBe(unknownNames && complaint(unknownNames));
  };
  expect(line()).toBe(complaint('coahc'));
  // The tab "Coaches" is not open yet, so the complaint must appear in a notice as well as at the
  // field.
  await save('jonh', 'jonh');
  expect(notice()).toBe(complaint('jonh'));
  await page.getByRole('tab', { name: 'Coaches' }).click();
  await save('john', '');
  expect(notice()).toBe('Setting saved');
  // Now the field is in sight and its own line is enough. The notice must still be the one from
  // saving "john".
  await save('jonh', 'jonh');
  expect(notice()).toBe('Setting saved'); // the earlier one
});

test('a student’s settings are read and changed under that name, until the panel ends', async () => {
  const panel = await open(html`username="berta"`);
  // It would change the coach's own account, or is the student's alone.
  expect(main.querySelector('[type=password], [name=coach_names]')).toBeNull();
  // The coach's click has to carry the student's name in the request, or the change would be
  // stored for the coach.
  input('use_next_move_button').click();
  const change = { preferenceName: 'use_next_move_button', preferenceValue: true };
  expect(server.sent('get-preferences')).toMatchObject([{ username: 'berta' }]);
  expect(server.sent('set-preference')).toMatchObject([{ ...change, username: 'berta' }]);
  server.tell('preference-changed', { ...change, requiresReload: true });
  await expect.poll(notice).toBe('Setting saved, requires page reload');
  // A handler that stayed registered would go on receiving messages for a panel that has ended.
  const unregister = vi.spyOn(server.client, 'unregisterHandler');
  panel.destroy();
  expect(unregister).toHaveBeenCalledWith('preference-changed', expect.any(Function));
});

test('settings that did not come are asked for again at the next visit', async () => {
  connect();
  fill(main, html`<preferences-panel username="berta"></preferences-panel>`);
  server.answer('get-preferences', { errorResult: 'systemDown' });
  await expect.element(page.getByText('The settings could not be loaded.')).toBeVisible();
  // The feature calls layout() at each visit, so this call stands for coming back. It must lead to
  // a second request, which is then answered properly.
  part<PreferencesPanel>('preferences-panel').layout();
  server.answer('get-preferences', { preferences: DEFAULTS });
  await expect.element(page.getByText('Hide clock')).toBeVisible();
});

test('the service tells who has accepted a student only when she looks: then the home view needn’t', async () => {
  await open();
  // Intersection observers report while a frame is drawn, so the timer set in that frame runs
  // after them. Without this wait, the empty list below would prove nothing.
  await new Promise((drawn) => requestAnimationFrame(() => setTimeout(drawn)));
  expect(server.sent('get-coaches')).toEqual([]);
  await page.getByRole('tab', { name: 'Coaches' }).click();
  await expect.poll(() => server.sent('get-coaches')).toHaveLength(1);
  server.answer('get-coaches', { coaches: [{ username: 'carl', confirmed: true }] });
  await expect.element(page.getByText('carl is your coach')).toBeVisible();
});

test('a coach reads in place of the settings that the student has left', async () => {
  connect();
  fill(main, html`<preferences-panel username="berta"></preferences-panel>`);
  onTestFinished(() => part<PreferencesPanel>('preferences-panel').destroy());
  server.answer('get-preferences', { errorResult: 'noAccess' });
  // Comparing the whole text makes sure that no tab or control remains beside the sentence.
  await expect.poll(() => main.textContent).toBe('berta is no longer your student');
});

test.each([
  ['tooManyAttempts', /^Too many attempts/],
  ['tooManyMails', /^Several emails have already been sent/],
  ['busy', /^The service is busy/],
  ['systemDown', 'Unknown error changing email.'],
])('a change of address that fails with %s says so: %s', async (errorResult, text) => {
  await open();
  // The stub keeps the dialog from opening and records the text. Its return value is an empty
  // object, cast to satisfy the type.
  const shown = vi.spyOn(DialogElement, 'showError').mockReturnValue({} as DialogElement);
  await page.getByRole('tab', { name: 'Account' }).click();
  tapTwice(page.getByRole('button', { name: 'Change' }).last());
  // Two taps may send only one request, because a second one would cause another e-mail.
  expect(server.sent('change-email')).toHaveLength(1);
  server.answer('change-email', { errorResult });
  await expect.poll(() => shown.mock.lastCall?.[0]).toMatch(text);
});

test('a wrong password of a parent is complained of once, also after two taps', async () => {
  await open();
  const shown = vi.spyOn(DialogElement, 'showError').mockReturnValue({} as DialogElement);
  await page.getByRole('tab', { name: 'Parent' }).click();
  // Both fields must be filled, since ParentControl sends nothing while either is empty.
  for (const name of ['parent_username', 'parent_password']) input(name).value = 'guess';
  tapTwice(page.getByRole('button', { name: /^(Set|Access)$/ }));
  // Answers as many requests as the taps have sent, each with its own data. The test fixes the
  // number of dialogs, not that of requests.
  for (const data of server.sent('set-parent-control')) {
    server.tell('set-parent-control-result', { ...data, errorResult: 'password-bad' });
  }
  await expect.poll(() => shown.mock.calls).toHaveLength(1);
});

test('content is given to the selected students, and the coach learns whom to confirm first; names and title stay text', async () => {
  connect();
  const dialog = StudentList.createManageContentForStudentsDialog(7, ATTACK);
  onTestFinished(() => dialog.close());
  const student = { student_name: ATTACK, student_active_membership: true };
  // Gives student 4 the state 0, unconfirmed, and student 5 the state 1, confirmed, so that only
  // one needs the reminder.
  const students = [4, 5].map((student_id) => ({ ...student, student_id, confirm_state: student_id - 4 }));
  server.answer('get-student-list', { data: students, totalLength: 2 });
  expect(server.sent('get-student-list')[0]?.filterData).toEqual({ contentId: '7' });
  // The same string is used as title and as name. It must appear literally in the link, and no
  // image element may come of it.
  expect([dialog.querySelector('img'), part('student-list a').textContent]).toEqual([null, ATTACK]);
  const give = page.getByRole('button', { name: 'Give student access to content' });
  await give.click();
  expect(notice()).toBe('Select at least one student');
  for (const box of [page.getByLabelText('Select row').first(), page.getByLabelText('Select row').last()])
    await box.click();
  tapTwice(give);
  const gift = { students: [4, 5], contentId: '7' };
  // Both taps send the gift here, unlike a change of address, and with identical content. The id
  // given as the number 7 travels as the string "7".
  expect(server.sent('give-content-to-students')).toEqual([gift, gift]);
  expect(notice()).toBe(`Confirm ${ATTACK} as your student first.`);
  server.answer('give-content-to-students', { errorResult: 'noAccess' });
  await expect.poll(notice).toBe('Your change could not be saved.');
  // Clicked without selecting again: the selection has to survive the refusal.
  await give.click();
  server.answer('give-content-to-students');
  // A second request for the list shows that it is loaded anew after the gift was accepted.
  await expect.poll(() => server.sent('get-student-list')).toHaveLength(2);
});

test('the list of students fits on a small phone, and in large text a name is still a single line', async () => {
  await page.viewport(320, 568);
  connect();
  const dialog = StudentList.createManageStudentsDialog();
  onTestFinished(() => dialog.destroy());
  const student = { student_id: 4, student_name: 'anna', student_active_membership: true, confirm_state: 1 };
  server.answer('get-student-list', { data: [student], totalLength: 1 });
  expect(dialog.querySelector('table')?.offsetWidth).toBeLessThanOrEqual(dialog.clientWidth);
  document.documentElement.style.fontSize = '200%';
  onTestFinished(() => document.documentElement.removeAttribute('style'));
  const name = document.createRange();
  name.selectNode(dialog.querySelector('student-list a')?.firstChild as Text);
  // A range over text yields one rectangle for each line it covers, so a single rectangle means
  // that the name does not wrap, even at double the font size.
  expect(name.getClientRects()).toHaveLength(1);
});

test('the list of students stays where the coach has dragged it', () => {
  connect();
  const dialog = StudentList.createManageStudentsDialog();
  onTestFinished(() => dialog.destroy());
  // Moved before the list is answered, because filling the dialog is the moment when its position
  // could be set again.
  dialog.style.left = '9px';
  server.answer('get-student-list', { data: [], totalLength: 0 });
  expect(dialog.style.left).toBe('9px');
});

test('a coach can take back that he has dropped a student, and learns that a confirmed one can’t be rejected', async () => {
  connect();
  const dialog = StudentList.createManageStudentsDialog();
  onTestFinished(() => dialog.close());
  const student = { student_id: 4, student_name: 'anna', student_active_membership: true, confirm_state: 1 };
  server.answer('get-student-list', { data: [student], totalLength: 1 });
  await page.getByRole('row', { name: 'anna' }).getByLabelText('Select row').click();
  await page.getByRole('button', { name: 'Reject student assignment request' }).click();
  // The state 1 marks anna as confirmed, so the selection holds nobody who could be rejected.
  expect(notice()).toBe('Select at least one unconfirmed student');
  await page.getByRole('button', { name: 'Remove student from coaching list' }).click();
  server.answer('drop-students');
  await expect.poll(notice).toBe('anna is no longer your student');
  // No snackbar is drawn, so the action for taking back is called through the options that the spy
  // recorded.
  vi.mocked(snackbar.showSnackBar).mock.lastCall?.[1]?.actionHandler?.();
  expect(server.sent('take-students-back')).toEqual([{ students: [4] }]);
});
