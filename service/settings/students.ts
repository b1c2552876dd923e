import type { Accounts, User } from '../accounts/accounts.ts';
import type { Answer, Answers, Data } from '../messages.ts';
import type { Store } from '../store.ts';
import { requestedRows } from '../table-rows.ts';
import type { Preferences } from './preferences.ts';

/** The preference in which a student lists coaches, separated by commas. */
export const COACH_NAMES = 'coach_names';

/** A student has named a coach. */
interface Bond {
  coachId: number;
  studentId: number;
  confirmed: boolean;
  /** The ids of what the coach has given to the student. */
  contents: string[];
}

/** Who is taught by whom. The student names the coach, the coach confirms it, and either can end it. */
export class Students {
  private readonly _state: { bonds: Bond[] };
  private readonly _store: Store;
  private readonly _accounts: Accounts;
  private readonly _preferences: Preferences;

  constructor(store: Store, accounts: Accounts, preferences: Preferences) {
    this._state = store.part('students', { bonds: [] });
    this._store = store;
    this._accounts = accounts;
    this._preferences = preferences;
  }

  /** True once the coach has confirmed the student. */
  isCoachOf(coachId: number, studentId: number): boolean {
    return this._of(coachId).some((bond) => bond.studentId === studentId && bond.confirmed);
  }

  /** Call it when a user's list of coaches has changed. Whoever takes a name in it later on is no coach. */
  followCoachNames(student: User): void {
    const named = new Set(coachNames(student).flatMap((name) => this._accounts.byName(name)?.id ?? []));
    named.delete(student.id);
    const kept = this._state.bonds.filter(
      ({ studentId, coachId }) => studentId !== student.id || named.delete(coachId),
    );
    const added = [...named].map((coachId) => ({ coachId, studentId: student.id, confirmed: false, contents: [] }));
    this._state.bonds = [...kept, ...added];
    this._store.changed();
  }

  answers(): Answers {
    const without = ({ contents }: Bond, { contentId }: Data) => contents.filter((id) => id !== String(contentId));
    return {
      'get-student-list': ({ data, session }) => this._list(session.userId, data),
      'confirm-students': this._forEach((bond) => Object.assign(bond, { confirmed: true })),
      'reject-students': this._forEach((bond) => bond.confirmed || this._end(bond)),
      'drop-students': this._forEach((bond) => this._end(bond)),
      'give-content-to-students': this._forEach((bond, data) => {
        bond.contents = [...without(bond, data), String(data.contentId)];
      }),
      'remove-content-from-students': this._forEach((bond, data) => {
        bond.contents = without(bond, data);
      }),
    };
  }

  private _of(coachId: number): Bond[] {
    return this._state.bonds.filter((bond) => bond.coachId === coachId);
  }

  private _list(coachId: number, data: Data): Data {
    const { contentId } = (data.filterData ?? {}) as Data;
    const rows = this._of(coachId).map(({ studentId, confirmed, contents }) => ({
      student_id: studentId,
      student_name: this._accounts.byId(studentId)?.username ?? '',
      student_active_membership: true,
      confirm_state: Number(confirmed),
      ...(contentId !== undefined && { has_content: contents.includes(String(contentId)) }),
    }));
    return requestedRows(rows, data.sortBy ? data : { ...data, sortBy: 'student_name', sortDir: 'ASC' });
  }

  /** The answer that acts on those of a message's students who are its sender's. */
  private _forEach(act: (bond: Bond, data: Data) => unknown): Answer {
    return ({ data, session }) => {
      if (!session.userId || !Array.isArray(data.students)) return { errorResult: 'noAccess' };
      const ids = data.students.map(Number);
      for (const bond of this._of(session.userId)) if (ids.includes(bond.studentId)) act(bond, data);
      this._store.changed();
      return { ok: true };
    };
  }

  /** The coach's name leaves the student's list too, or the list's next change would ask the coach again. */
  private _end(bond: Bond): void {
    const student = this._accounts.byId(bond.studentId) as User;
    const others = coachNames(student).filter((name) => this._accounts.byName(name)?.id !== bond.coachId);
    this._state.bonds = this._state.bonds.filter((other) => other !== bond);
    this._preferences.set(student, COACH_NAMES, others.join(', '));
  }
}

function coachNames({ preferences }: User): string[] {
  const names = String(preferences[COACH_NAMES] ?? '').split(',');
  return names.map((name) => name.trim()).filter(Boolean);
}
