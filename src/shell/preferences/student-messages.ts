import { exchange } from '../../foundation/net/ask.ts';
import { QUEUE_ID } from '../../foundation/net/requests.ts';
import type { RangeRequest } from '../../ui/table/websocket-data-source.ts';

/** Somebody who has named the user as his coach. */
export interface Student {
  student_id: number;
  student_name: string;
  student_active_membership: boolean;
  /** 0 until the coach has confirmed the student. */
  confirm_state: number;
  /** Only when the list is about a content. */
  has_content?: boolean;
  /** Nothing for a student without training targets. */
  max_target_id?: number | null;
}

/** Somebody whom the user has named as his coach. */
export interface Coach {
  username: string;
  /** He has accepted the user. */
  confirmed: boolean;
}

/** Some rows for a table, or without a range all students. */
export interface StudentsRequest extends Partial<RangeRequest> {
  username?: string;
}

/** Whom a coach has chosen in his list. */
export interface ChosenStudents {
  /** Their ids. */
  students: number[];
  /** What they are given, or lose. */
  contentId?: string | undefined;
}

/** A second tap doesn't make the first one fail. */
const SEVERAL = { id: QUEUE_ID } as const;

/** What a coach asks about his students, and a student about his coaches. */
export const studentMessages = {
  'get-student-list': exchange<StudentsRequest, { data: Student[]; totalLength: number }>(SEVERAL),
  /** Whoever asks sees them, so that he needn't be told elsewhere who has accepted him. */
  'get-coaches': exchange<object, { coaches: Coach[] }>(SEVERAL),
  /** What he has decided, as one of the user's coaches or students, needn't be told again. */
  'see-coaching-news': exchange<{ username: string; from: 'coaches' | 'students' }, object>(SEVERAL),
  'confirm-students': exchange<ChosenStudents, object>(SEVERAL),
  'reject-students': exchange<ChosenStudents, object>(SEVERAL),
  'drop-students': exchange<ChosenStudents, object>(SEVERAL),
  /** Undoes "drop-students". Fails once the students know of it. */
  'take-students-back': exchange<ChosenStudents, object>({ ...SEVERAL, doneCode: 'alreadySeen' }),
  'give-content-to-students': exchange<ChosenStudents, object>(SEVERAL),
  'remove-content-from-students': exchange<ChosenStudents, object>(SEVERAL),
};
