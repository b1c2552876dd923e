import { exchange, news } from '../../foundation/net/ask.ts';
import type { PreferenceRecord, PreferenceValue } from './preference-values.ts';
import type { PreferenceChange } from './preferences.ts';

/** The user whose preferences are meant; without a name or an id, the signed-in user. */
export interface UserOptions {
  username?: string | undefined;
  userId?: number | undefined;
}

/** The name and the password of a child's parent; null if not typed. */
export interface ParentCredentials {
  parentUsername: string | null;
  parentPassword: string | null;
}

interface Change {
  /** When the user made it, by the service's clock. */
  at: number;
}

interface PreferenceRequest extends Change, UserOptions, Partial<ParentCredentials> {
  preferenceName: string;
  preferenceValue: PreferenceValue;
}

interface BatchRequest extends Change {
  nameValues: { name: string; value: PreferenceValue }[];
  username: string | null;
  user_id: null;
}

/** Sent a second time, these would do something else: the old password is wrong by then, or another e-mail is sent. */
const WITH_PASSWORD = { isSentOnce: true } as const;

/** Messages for the preferences, and for the changes to the account that the settings offer. */
export const preferenceMessages = {
  'get-preferences': exchange<UserOptions, { preferences: PreferenceRecord }>(),
  'set-preference': exchange<PreferenceRequest, PreferenceChange>({
    id: 'preferenceName',
    reply: 'preference-changed',
  }),
  'set-preferences': exchange<BatchRequest, object>(),
  /** Also the reply to each "set-preference". */
  'preference-changed': news<PreferenceChange>(),

  'change-email': exchange<UserOptions & { oldPassword: string; newEmail: string }, object>(WITH_PASSWORD),
  'change-password': exchange<UserOptions & { oldPassword: string; newPassword: string }, object>(WITH_PASSWORD),
  /** Sets the parent's account, checks the password of the one that is already set, or ends the parent's control. */
  'set-parent-control': exchange<ParentCredentials & { deleteControl: boolean }, object>(WITH_PASSWORD),
};
