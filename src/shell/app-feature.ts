import type { Markup } from '../foundation/markup.ts';
import type { RouteParams } from '../foundation/router/route-pattern.ts';
import { chunks } from '../ui/chunks.ts';
import type { TabEntry } from '../ui/controls/tabs.ts';
import type { SettingControls } from './preferences/setting-controls.ts';
import type { StartData } from './start/load-data.ts';
import type { Shell } from './views/screens.ts';
import type { Waiting, WaitingKind } from './views/waiting-messages.ts';

/** Markup, or false or undefined for none. */
export type Shown = Markup | false | undefined;

/**
 * Describes a feature to the shell, which builds the app from these records. Each feature has its record in
 * `feature.ts`, beside its code. The records are part of the start script, which every first visitor waits for. So they
 * must not import that code, nor anything large. Most fields are for a few features only: a title, an address, a view and
 * a square make a complete one.
 */
export interface AppFeature {
  /** The tag of the feature's element. */
  tag: string;
  /** Loads the element's code. Undefined if the record of another feature does. */
  load?(): Promise<unknown>;
  /**
   * The feature's name. Like all texts here, it is in English and marked by `english`, because the record is created
   * before the catalogue is loaded.
   */
  title?: string;
  address?: string;
  /** Whether guests get the login instead. */
  needsAccount?: true;

  // Its view

  /** The view's name in the page's classes. */
  view?: string;
  /**
   * The content of the panel, if the bare element isn't enough. Undefined or false for users who don't have the
   * feature.
   */
  content?(start: StartData): Shown;
  /** The text for users who don't have the feature. The button to register replaces "{REGISTER_BUTTON}" in it. */
  guestPrompt?: string;
  /** Whether the panel is filled at the start, and not at its first visit. */
  isPlacedAtStart?: true;
  /** The feature's part of the top bar. It is drawn before the element, which may look for its buttons there. */
  bar?(): Markup;
  /**
   * How the top bar shows the "Back" button instead of the drawer's: alone, beside the title, or beside the view's
   * first row.
   */
  wayBack?: 'alone' | 'titled' | 'joined';
  /**
   * The titles of the view's pages besides the board, by the ends of their addresses: "info" for "/chess-tactics-info".
   */
  pages?: Record<string, string>;
  /** The actions for further addresses, and for those that do more than open the view or a page. */
  routes?(shell: Shell): Record<string, (params: RouteParams) => void>;
  /** Called when the view has been opened without its code. Returns whether the user has something to read meanwhile. */
  awaited?(shell: Shell, wish?: unknown): boolean;
  /** Called when the view has been opened and the code has loaded. */
  opened?(screen: HTMLElement, visit: Visit): void;
  /** Called when the view is left, or is about to show something else. */
  left?(): void;

  // The ways to it

  /** The square in the home view, and the pieces on it. A square with eight pieces takes a whole rank. */
  square?: { label: string; pieces: string };
  /** Called for a tap on the square, if that does more than open the address. */
  launch?(shell: Shell): void;
  /** The icon in the drawer. An empty name shows a queen. If undefined, the drawer has no entry. */
  icon?: string;
  /** Further entries of the drawer. */
  drawer?(start: StartData): Shown;

  /** The text and the address that the home view shows for each kind of thing that can wait for the user. */
  waiting?: { [Kind in Waiting['kind']]?: (waiting: WaitingKind) => [text: string, address: string] };

  // What else concerns the app as a whole

  /** Called when the app has been built. */
  started?(shell: Shell): void;
  /** Markup beside all views, for signed-in users. Its code is loaded soon after the start. */
  beside?(start: StartData): Shown;
  /** The same for the header of the drawer. */
  badge?(start: StartData): Shown;
  /** Loads the feature's tabs of the settings screen. */
  settings?(): Promise<{ tabs(controls: SettingControls): SettingsTab[] }>;
  /** Set for a feature that has no view, but is a section of the web site. */
  siteSection?: SiteSection;
  /** Why engines are forbidden now; undefined if they are allowed. */
  forbidsEngines?(): string | undefined;
}

/** A tab of the settings screen, and its place in the row. */
export type SettingsTab = TabEntry & { place: number };

/** What the web site needs to know of a section. */
interface SiteSection {
  /** Whether the pages have no heading of their own. */
  lacksHeading?: true;
  /** The label of a link to the user's own page, if the section has one. */
  ownPage?: string;
  /** The texts for a name that has no page in the section. */
  missing?(name: string): { title: string; text: string };
}

/** What a feature is told when its view opens. */
export interface Visit<Wish = unknown> {
  shell: Shell;
  isFirst: boolean;
  /** The `wish` that `openView` was called with. */
  wish?: Wish;
}

/** All features of the app, in the order of the home view and of the drawer. */
export const appFeatures: AppFeature[] = [];

/** Adds features to the app. `features.ts` lists them all. */
export function addFeatures(...features: AppFeature[]): void {
  appFeatures.push(...features);
  for (const { tag, load } of features) if (load) chunks.set(tag, load);
}

/** The feature with a view; undefined for the home view. */
export function featureOf(view: string | undefined): AppFeature | undefined {
  return view === undefined ? undefined : appFeatures.find((feature) => feature.view === view);
}
