/*
 * Builds the tab for parental control and runs its two actions, setting or checking a parent and
 * removing one. Both actions read the name and password from the form, send them through one
 * shared request method, and then adapt the visible parts of the tab. No state is kept beside the
 * form itself: the fields and the CSS classes hold it.
 */
import { translate } from '../../foundation/i18n/translate.ts';
import { fill, html, type Markup } from '../../foundation/markup.ts';
import type { ButtonElement } from '../../ui/controls/button.ts';
import type { TextFieldElement } from '../../ui/controls/text-field.ts';
import type { FormChild } from '../../ui/form/form-types.ts';
import { snackbar } from '../../ui/notices/snackbar.ts';
import type { Preferences } from './preferences.ts';
import { showRefusal } from './refusal-dialog.ts';
import { group, type SettingControls } from './setting-controls.ts';

/** The tab "Parent". */
export function parentSettings(controls: SettingControls): FormChild[] {
  // Whether there is a parent is derived from the name that the setting shows. With "mother", the
  // button reads "Access" and "Remove parent" is visible; without a name, it reads "Set" and the
  // other is hidden.
  const hasParent = controls.shown('parent_username') !== '';
  const restrictions = group(translate('Parental controls'), [
    controls.toggle('parent_control_game_communications_disabled', translate('Disable game communications')),
    controls.toggle('parent_control_forum_disabled', translate('Disable access to forum')),
  ]);
  // ParentControl finds these parts again by their classes and by their order, so a changed class
  // or a moved button must be changed in its selectors too.
  return [
    { type: 'Panel', classes: 'ov-parental-controls-info', html: explanation(hasParent) },
    { ...restrictions, classes: 'ov-parent-controls-group', hide: true },
    controls.text('parent_username', translate('Parent account'), {
      classes: 'ov-pref-parent-username',
      autoComplete: false,
      literal: true,
      comment: translate('Enter parent username and password to change control settings'),
    }),
    {
      type: 'TextFieldWithButton',
      textFieldData: {
        name: 'parent_password',
        classes: 'ov-pref-parent-password',
        label: translate('Parent account password'),
        fieldType: 'password',
        autoComplete: false,
      },
      actionLabel: actionLabel(hasParent),
    },
    {
      type: 'Button',
      name: 'remove_parent_button',
      classes: 'ov-remove-parent-button',
      label: translate('Remove parent'),
      hide: !hasParent,
    },
  ];
}

/** Handles the buttons of the tab "Parent". The restrictions show only after the parent has typed the password. */
export class ParentControl {
  private readonly _form: Element;
  private readonly _service: Preferences;

  constructor(form: Element, service: Preferences) {
    this._form = form;
    this._service = service;
  }

  /** The values of the two fields. */
  credentials(): { parentUsername: string; parentPassword: string } {
    // Read from the fields at each call, so a caller that asks again after a wait gets what is in
    // the form by then.
    return { parentUsername: this._field('username').value ?? '', parentPassword: this._field('password').value ?? '' };
  }

  /** Sets the parent's account, or checks the password of the one that is already set. */
  async authenticate(): Promise<void> {
    const title = translate('Error setting parent control');
    // When this is false, the user has already been told why, so nothing more is shown here.
    if (!(await this._ask(false, title, translate('Unknown error with parent control')))) return;
    snackbar.showLongToast(translate('Parent authenticated'));
    this.showHasParent(true);
    // An empty field means that the user has left the screen before the service has answered.
    this._show('.ov-parent-controls-group', this.credentials().parentPassword !== '');
  }

  async remove(): Promise<void> {
    const title = translate('Error removing parent control');
    // Removal needs the name and password as well. With an empty field, nothing is sent.
    if (!(await this._ask(true, title, translate('Unknown error removing parent control')))) return;
    snackbar.showLongToast(translate('Parent removed'));
    this.showHasParent(false);
    // lock() empties only the password, so the name of the former parent has to be cleared here.
    this._field('username').value = '';
    this.lock();
  }

  /** Hides the restrictions and forgets the parent's password. */
  lock(): void {
    // The emptied password is also the sign by which authenticate() notices that the tab was
    // locked while its request was under way.
    this._show('.ov-parent-controls-group', false);
    this._field('password').value = '';
  }

  /**
   * Repeats for the finished form what parentSettings() chose when building it. The explanation,
   * the button's label and the button for removal depend on the same fact and must change
   * together.
   */
  showHasParent(hasParent: boolean): void {
    fill(this._part('.ov-parental-controls-info .ov-form-panel-content'), explanation(hasParent));
    // The button has no class of its own here: it is found as the element directly after the
    // password field.
    this._part<ButtonElement>('.ov-pref-parent-password + ov-button').label = actionLabel(hasParent);
    this._show('.ov-remove-parent-button', hasParent);
  }

  /** Sends the parent's name and password. If the service doesn't accept them, shows why and returns false. */
  private async _ask(deleteControl: boolean, title: string, unknown: string): Promise<boolean> {
    const { parentUsername, parentPassword } = this.credentials();
    // If both fields are empty, the message asks for the name first. The password is asked for
    // only once a name is there.
    if (!parentUsername || !parentPassword) {
      const missing = parentUsername
        ? translate('You must supply a parent account password')
        : translate('You must supply a parent account username');
      snackbar.showLongToast(missing);
      return false;
    }
    try {
      await this._service.setParentControl(parentUsername, parentPassword, deleteControl);
      return true;
    } catch (error) {
      const text = translate('Invalid parent username or password');
      // An earlier success may have revealed the restrictions, so a failed attempt hides them
      // again.
      this._show('.ov-parent-controls-group', false);
      // The three codes share one text, so the dialog does not tell whether the name or the
      // password was wrong.
      showRefusal(error, title, { 'wrong-parent-user': text, 'no-parent-user': text, 'password-bad': text }, unknown);
      return false;
    }
  }

  private _field(name: 'username' | 'password'): TextFieldElement {
    return this._part(`.ov-pref-parent-${name}`);
  }

  private _show(selector: string, isShown: boolean): void {
    // The second argument makes toggle() set or remove the class outright, so repeated calls with
    // the same value change nothing.
    this._part(selector).classList.toggle('ov-hidden', !isShown);
  }

  private _part<Part extends Element>(selector: string): Part {
    // The cast hides a possible null from the compiler: a selector that matches nothing in the
    // form causes a TypeError where the part is used.
    return this._form.querySelector(selector) as Part;
  }
}

function actionLabel(hasParent: boolean): string {
  return hasParent ? translate('Access') : translate('Set');
}

function explanation(hasParent: boolean): Markup {
  // The advice about logging out follows on a new line in both cases; only the sentences before it
  // differ.
  const sentences = hasParent
    ? [translate('Enter parent account password to change parent control settings for this account')]
    : [
        translate(
          'To access parental control options, add deriri account details for the parent or supervisor responsible for this account.',
        ),
        translate(
          'After specifiying a parent account, parents will be able to control settings such as access to game chat and the forum section of the site.',
        ),
        translate("Children will not be able to change settings without access to the parent username's password"),
      ];
  const advice = translate(
    'The child account should be logged out and back in after changes to parental control settings.',
  );
  return html`${sentences.join(' ')}<br>${advice}`;
}
