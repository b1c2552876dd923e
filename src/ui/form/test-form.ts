// What the tests of forms and their controls share.
import '../../styles/app.css';
import './form.ts';
import type { Form, FormJson } from './form.ts';

/** A text that shows a picture wherever it is taken for markup. */
export const ATTACK = `"><img src=x>'</script>`;

/** Makes a form the page's only content. */
export function openForm(json: FormJson): Form {
  const form = document.createElement('ov-form') as Form;
  document.body.replaceChildren(form);
  form.setupFromJSON(json);
  return form;
}

/** An element that must be in the page: the first of its kind, or a later one. */
export function part<Part extends Element = HTMLElement>(selector: string, index = 0): Part {
  const found = document.querySelectorAll<Part>(selector)[index];
  if (!found) throw new Error(`no ${selector} in the page`);
  return found;
}

/** Picks an entry of a select, as a user does. */
export function choose(selector: string, value: string): void {
  part(`${selector} li[data-value="${value}"]`).click();
}
