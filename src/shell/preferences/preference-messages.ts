import { exchange, news } from '../../foundation/net/ask.ts';
import { QUEUE_ID } from '../../foundation/net/requests.ts';
import type { PreferenceRecord, PreferenceValue } from './preference-values.ts';
import type { PreferenceChange } from './preferences.ts';

/** Whose preferences are meant. Without a name or an id, those of the signed-in user. */
export interface UserOptions {
  username?: string | undefined;
  userId?: number | undefined;
}

/** The name and the password of a child's parent; null where none was typed. */
export interface ParentCredentials {
  parentUsername: string | null;
  parentPassword: string | null;
}

interface PreferenceRequest extends UserOptions, Partial<ParentCredentials> {
  preferenceName: string;
  preferenceValue: PreferenceValue;
}

interface BatchRequest {
  nameValues: { name: string; value: PreferenceValue }[];
  username: string | null;
  user_id: null;
}

const AWAITED = { isWatched: true } as const;
/** The second time they would do something else: the old password is wrong by then, or another mail leaves. */
const WITH_PASSWORD = { ...AWAITED, isSentOnce: true } as const;

/** The preferences, and the changes to the account that the settings offer. */
export const preferenceMessages = {
  'get-preferences': exchange<UserOptions, { preferences: PreferenceRecord }>(AWAITED),
  'set-preference': exchange<PreferenceRequest, PreferenceChange>({
    ...AWAITED,
    id: 'preferenceName',
    reply: 'preference-changed',
  }),
  'set-preferences': exchange<BatchRequest, object>({ id: QUEUE_ID }),
  /** Also each answer to "set-preference". */
  'preference-changed': news<PreferenceChange>(),

  'change-email': exchange<UserOptions & { oldPassword: string; newEmail: string }, object>(WITH_PASSWORD),
  'change-password': exchange<UserOptions & { oldPassword: string; newPassword: string }, object>(WITH_PASSWORD),
  /** Names the parent, proves that the one named before is here, or ends the parent's control. */
  'set-parent-control': exchange<ParentCredentials & { deleteControl: boolean }, object>(WITH_PASSWORD),
};
