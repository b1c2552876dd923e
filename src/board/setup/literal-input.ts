/** Keeps a phone's keyboard from correcting what is typed into a field: in chess notation "b" is not "B". */
export function takeLiterally(field: HTMLElement): void {
  field.autocapitalize = 'none';
  field.spellcheck = false;
  field.setAttribute('autocorrect', 'off');
}
