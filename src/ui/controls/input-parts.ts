import type { PropertyValues } from '../../foundation/component/properties.ts';
import { html, type Markup, type MarkupText, trusted } from '../../foundation/markup.ts';
import { uniqueId } from '../../foundation/util/ids.ts';

/** What every control with a name has. */
export const namedProperties = {
  name: { type: String },
  nameAsContainerId: { type: Boolean },
  hide: { type: Boolean },
  classes: { type: String },
};

/** What every control around one named input has. */
export const inputProperties = {
  ...namedProperties,
  inputId: { type: String },
  /** The input's id is its name. */
  nameAsId: { type: Boolean },
};

/** The id of a control's input: its name if that was asked for, else the configured one, else a new one. */
export function inputId({ nameAsId, name, inputId }: Partial<PropertyValues<typeof inputProperties>>): string {
  return (nameAsId && name) || inputId || uniqueId();
}

/** A note below a control. With its id the control can name it as its description. */
export function commentLine(comment: MarkupText | undefined, id?: string): Markup | undefined {
  return comment ? html`<div class="ov-form-comment" ${id && html`id="${id}"`}>${trusted(comment)}</div>` : undefined;
}
