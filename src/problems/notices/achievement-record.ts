import { translate, translateSub } from '../../foundation/i18n/translate.ts';

/** An achievement as the service describes it. Its texts are English, and may name placeholders. */
export interface AchievementRecord {
  name: string;
  display_name: string;
  description?: string;
  placeholders_data?: readonly (readonly [name: string, value: unknown])[];
  /** From 1 to 5; 0 means none. */
  level?: number;
  points?: number;
  achieved_value?: number;
  /** How far one has come that is not reached yet. */
  progress_data?: { current: number; target: number };
  badge_text?: string;
  /** It never shows as a badge. */
  only_notify?: boolean;
  /** It shows as a badge only once in a run of the app. */
  show_one_badge_for_session?: boolean;
}

/** The data of "achievements-completed". */
export interface AchievementNews {
  achievements: readonly AchievementRecord[];
}

/** A text of an achievement in the user's language. What the service fills in is a word of its own, or a number. */
export function achievementText(text: string, values?: AchievementRecord['placeholders_data']): string {
  const words = (values ?? []).map(([name, value]) => [name, translate(String(value ?? ''))]);
  return translateSub(text, Object.fromEntries(words));
}
