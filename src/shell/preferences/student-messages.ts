import { exchange } from '../../foundation/net/ask.ts';
import { QUEUE_ID } from '../../foundation/net/requests.ts';
import type { RangeRequest } from '../../ui/table/websocket-data-source.ts';

/** Somebody who has named the user as their coach. */
export interface Student {
  student_id: number;
  student_name: string;
  student_active_membership: boolean;
  /** 0 until the coach has confirmed the student. */
  confirm_state: number;
  /** Only set if the list is about a content. */
  has_content?: boolean;
  /** Null or undefined for a student without training targets. */
  max_target_id?: number | null;
}

/** Somebody whom the user has named as their coach. */
export interface Coach {
  username: string;
  /** Whether the coach has accepted the user. */
  confirmed: boolean;
}

/** A request for some rows of a table, or without a range for all students. */
export interface StudentsRequest extends Partial<RangeRequest> {
  username?: string;
}

/** The students that a coach has selected. */
export interface ChosenStudents {
  /** Their ids. */
  students: number[];
  /** The content that the students get or lose. */
  contentId?: string | undefined;
}

/** Messages about the user's students and coaches. */
export const studentMessages = {
  'get-student-list': exchange<StudentsRequest, { data: Student[]; totalLength: number }>({ id: QUEUE_ID }),
  /** The answer counts as read, so that the home view doesn't show again who has accepted the user. */
  'get-coaches': exchange<object, { coaches: Coach[] }>({ isSentOnce: true }),
  /** Marks the decision of one of the user's coaches or students as seen. */
  'see-coaching-news': exchange<{ username: string; from: 'coaches' | 'students' }, object>(),
  'confirm-students': exchange<ChosenStudents, object>(),
  'reject-students': exchange<ChosenStudents, object>(),
  'drop-students': exchange<ChosenStudents, object>(),
  /** Undoes "drop-students". Refused once the students know of it. */
  'take-students-back': exchange<ChosenStudents, object>({ doneCode: 'alreadySeen' }),
  'give-content-to-students': exchange<ChosenStudents, object>(),
  'remove-content-from-students': exchange<ChosenStudents, object>(),
};
