import { EventAggregator } from '../foundation/events.ts';

/**
 * A goal that the user, or a coach, has set on the service. The service in this repository has none yet, and no screen
 * sets one.
 */
export interface TrainingTargetRecord {
  target_id: number;
  description: string;
  date_end: number | string;
  /** The target starts again at the end of its period. */
  repeats: boolean;
  /** One of the codes `TRAINING_TARGET_…`. */
  training_type: number;
  /** One of the codes `TARGET_TYPE_…`. */
  target_type: number;
  /**
   * -1 for any. For tactics and endgames, the id of a problem set. For games, 0 to 4 for bullet, blitz, rapid, long and
   * correspondence, and -4 for all but correspondence.
   */
  sub_domain: number;
  problem_set_name?: string;
  current_value?: number;
  target_value: number;
  /** The value at which the user began. */
  minimum_value: number;
  last_achieved_value?: number;
}

/** The service's codes for training targets, and an event for new targets. */
export class TrainingTargetEvents extends EventAggregator<{ newTargetCreated: unknown }> {
  static readonly TARGET_TYPE_NUMBER = 0;
  static readonly TARGET_TYPE_NUMBER_SUCCESS = 1;
  static readonly TARGET_TYPE_RATING = 2;
  static readonly TARGET_TYPE_RANK = 3;
  static readonly TARGET_TYPE_PERCENTILE = 4;

  static readonly TRAINING_TARGET_TACTICS = 0;
  static readonly TRAINING_TARGET_ENDGAMES = 1;
  static readonly TRAINING_TARGET_PLAYING = 2;
  static readonly TRAINING_TARGET_GTM = 3;

  static readonly PERIOD_TYPE_SESSION = 0;
  static readonly PERIOD_TYPE_DATE_RANGE = 1;
  static readonly PERIOD_TYPE_CALENDAR = 2;

  /** The names of the kinds of training, by their codes. */
  static readonly TRAINING_TYPE_STRINGS = ['tactics', 'endgames', 'playing', 'gtm'] as const;
  static readonly TRAINING_TYPE_STRINGS_TO_ID = { tactics: 0, endgames: 1, playing: 2, gtm: 3 } as const;
}

/** The only instance in the page. */
export const trainingTargetEvents = new TrainingTargetEvents();
