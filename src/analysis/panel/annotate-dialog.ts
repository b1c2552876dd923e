/*
 * Builds the form in which the user sets the limits of an annotation run, and passes them to
 * `start`. The name of each field is the key under which `readSettings` looks it up, so a field
 * renamed only here would fall back to its default or be left out. One `submit` serves both the
 * form and the Start button.
 */
import { writeNumber } from '../../foundation/i18n/number-text.ts';
import { translate } from '../../foundation/i18n/translate.ts';
import { DialogElement } from '../../ui/notices/dialog.ts';
import type { OpenDialog } from '../../ui/notices/dialog-config.ts';
import { cancelButton } from '../../ui/notices/stock-dialogs.ts';
import { type AnnotationSettings, readSettings } from './modes/annotation-settings.ts';

export function askHowToAnnotate(start: (settings: AnnotationSettings) => void): DialogElement {
  // The values are read while the dialog is still open, and `start` comes last, after the dialog
  // has been told to close.
  const submit = ({ dialog }: { dialog: OpenDialog }) => {
    const settings = readSettings(dialog.getFormJSON());
    dialog.close();
    start(settings);
  };
  const field = (name: string, label: string, more: object = {}) => ({ type: 'TextField', name, label, ...more });
  // 'both' has no entry among the colours that `readSettings` knows, so no colour is set and both
  // sides are judged. The time '00:05' is read back as 60 * 0 + 5 = 5 seconds.
  const children = [
    field('depth', translate('Depth'), { fieldType: 'number', inputClasses: 'ov-initial-focus-target' }),
    field('time', translate('Time (minutes:seconds)'), { value: '00:05', literal: true }),
    field('maxLength', translate('Maximum length of inserted lines'), {
      fieldType: 'number',
      comment: translate('half moves'),
    }),
    field('outputThreshold', translate('Output threshold'), {
      fieldType: 'number',
      value: writeNumber(0.3),
      comment: translate('pawns'),
    }),
    { type: 'Toggle', name: 'evalEveryMove', label: translate('Evaluation for every move') },
    {
      type: 'Select',
      name: 'movesToEval',
      label: translate('Moves to analyse'),
      choices: [
        { label: translate('All moves'), value: 'both' },
        { label: translate('White moves'), value: 'white' },
        { label: translate('Black moves'), value: 'black' },
      ],
    },
  ];
  return DialogElement.create({
    title: translate('Annotate game'),
    dialogClass: 'ov-engine-annotate-dialog',
    formJson: { children },
    submitCallback: submit,
    buttons: [{ label: translate('Start'), raised: true, accent: true, action: submit }, cancelButton()],
  });
}
