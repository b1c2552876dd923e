/*
 * Builds the column definitions for a table of a coach's students. The name column comes first in
 * both variants, and the others turn one field of a student into a tick or an empty cell. The
 * ticks are disabled checkboxes, so they show a state and can't change it.
 */
import { translate, translateContext } from '../../foundation/i18n/translate.ts';
import { html } from '../../foundation/markup.ts';
import { siteLink, statisticsOf } from '../../foundation/net/web-site.ts';
import { CheckboxElement } from '../../ui/controls/checkbox.ts';
import { SORT_ASCENDING, SORT_DESCENDING } from '../../ui/table/data-source.ts';
import { ColumnType, type TableColumn } from '../../ui/table/table-def.ts';
import type { Student } from './student-messages.ts';

/**
 * The columns of a coach's list. They show which students have a content, or else which are unconfirmed or no longer
 * members.
 */
export function studentColumns(isAboutContent: boolean): TableColumn[] {
  const name: TableColumn = {
    label: translateContext('person', 'Name'),
    name: 'student_name',
    type: ColumnType.NONNUMERIC_TYPE,
    sortable: { defaultDirection: SORT_ASCENDING },
    // A former member's name stays plain text, without the link to the statistics.
    render: (_name, student: Student) => (student.student_active_membership ? link(student) : student.student_name),
  };
  if (isAboutContent) return [name, tickColumn('has_content', translate('Has Content'), Boolean)];
  return [
    name,
    tickColumn('student_active_membership', translate('Expired'), (isActive) => !isActive),
    tickColumn('confirm_state', translate('Unconfirmed'), (state) => state === 0),
  ];
}

function link({ student_name: name }: Student) {
  return html`<a ${siteLink(statisticsOf(name))}>${name}</a>`;
}

/**
 * `isTicked` gets the field's value, so a column can show the opposite of its field: a
 * `student_active_membership` of false gives a tick under "Expired".
 */
function tickColumn(name: keyof Student, label: string, isTicked: (value: unknown) => boolean): TableColumn {
  // Creates a new element for each ticked cell, because one element can't be in two rows.
  const tick = () => CheckboxElement.create({ label: '', spokenLabel: label, checked: true, disabled: true });
  return {
    label,
    name,
    sortable: { defaultDirection: SORT_DESCENDING },
    render: (value) => (isTicked(value) ? tick() : ''),
  };
}
