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
  /** The progress towards an achievement that isn't reached yet. */
  progress_data?: { current: number; target: number };
  badge_text?: string;
  /** Never show it as a badge. */
  only_notify?: boolean;
  /** Show it as a badge only once in a run of the app. */
  show_one_badge_for_session?: boolean;
}

/** The data of "achievements-completed". */
export interface AchievementNews {
  achievements: readonly AchievementRecord[];
}

/** Translates a text of an achievement, and the words that the service fills into it. */
export function achievementText(text: string, values?: AchievementRecord['placeholders_data']): string {
  const words = (values ?? []).map(([name, value]) => [name, translate(String(value ?? ''))]);
  return translateSub(text, Object.fromEntries(words));
}
