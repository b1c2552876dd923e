import type { Markup } from '../foundation/markup.ts';
import type { RouteParams } from '../foundation/router/route-pattern.ts';
import { chunks } from '../ui/chunks.ts';
import type { TabEntry } from '../ui/controls/tabs.ts';
import type { SettingControls } from './preferences/setting-controls.ts';
import type { StartData } from './start/load-data.ts';
import type { Shell } from './views/screens.ts';
import type { Waiting, WaitingKind } from './views/waiting-messages.ts';

/** Markup, or nothing. */
export type Shown = Markup | false | undefined;

/**
 * What a feature says of itself, in the file `feature.ts` beside its code. From these records the shell builds the app
 * around the features. They come with the start script, and so must not import the code itself. Most of the fields are for
 * few features: a title, an address, a view and a square make a whole one.
 */
export interface AppFeature {
  /** The element that the feature consists of. */
  tag: string;
  /** Fetches the element's code. Left out where that comes with the start script. */
  load?(): Promise<unknown>;
  /** Its name, in English and marked by `english`, like all texts here: the record is built before the catalogue comes. */
  title?: string;
  address?: string;
  /** Guests are led to the login in place of it. */
  needsAccount?: true;

  // Its view

  /** The view's name in the page's classes. */
  view?: string;
  /** What the panel holds, where the bare element isn't enough; nothing for those who lack it. */
  content?(start: StartData): Shown;
  /** What they read in its place. It says where the button for an account stands. */
  guestPrompt?: string;
  /** The panel is filled at the start already, and not at its first visit. */
  isPlacedAtStart?: true;
  /** Its part of the top bar. It is drawn before the element comes to life, which may look for its buttons there. */
  bar?(): Markup;
  /** The bar shows the way back in place of the drawer's button: alone, beside the title, or beside the view's first row. */
  wayBack?: 'alone' | 'titled' | 'joined';
  /** Its pages besides the board, with their titles, by the ends of their addresses: "info" of "/chess-tactics-info". */
  pages?: Record<string, string>;
  /** What happens at further addresses, and where more has to be done than to open the view or the page. */
  routes?(shell: Shell): Record<string, (params: RouteParams) => void>;
  /** The view has been opened, and the code is there. */
  opened?(screen: HTMLElement, visit: Visit): void;
  /** The view is left, or about to show something else. */
  left?(): void;

  // The ways to it

  /** Its square on the home view, with the pieces that stand there. Eight of them take a whole rank. */
  square?: { label: string; pieces: string };
  /** What a tap on the square does, where that is more than going to the address. */
  launch?(shell: Shell): void;
  /** Its icon in the drawer. An empty name draws a queen; without any there is no entry. */
  icon?: string;
  /** Further entries of the drawer. */
  drawer?(start: StartData): Shown;

  /** What of it can wait for the user: what the home view says then, and where that leads. */
  waiting?: { [Kind in Waiting['kind']]?: (waiting: WaitingKind) => [text: string, address: string] };

  // What else concerns the app as a whole

  /** Called once the app stands. */
  started?(shell: Shell): void;
  /** What stands beside all views for a signed-in user. Its code is fetched soon after the start. */
  beside?(start: StartData): Shown;
  /** The same for the head of the drawer. */
  badge?(start: StartData): Shown;
  /** Fetches its tabs of the settings screen. */
  settings?(): Promise<{ tabs(controls: SettingControls): SettingsTab[] }>;
  /** It has no view, but is a section of the web site. */
  siteSection?: SiteSection;
  /** Why no engine may be asked now, and the words for the way to what has to end first. */
  forbidsEngines?(): { reason: string; label: string } | undefined;
}

/** A tab of the settings screen, and its place in the row. */
export type SettingsTab = TabEntry & { place: number };

/** What the web site needs to know of a section. */
export interface SiteSection {
  /** Its pages have no heading of their own. */
  lacksHeading?: true;
  /** What a player's own page is called, if it has one. */
  ownPage?: string;
  /** What to say where it has no page of that name. */
  missing?(name: string): { title: string; text: string };
}

/** What a feature is told when its view opens. */
export interface Visit<Wish = unknown> {
  shell: Shell;
  isFirst: boolean;
  /** What `openView` was given for the feature. */
  wish?: Wish;
}

/** All features of the app, in the order of the home view and of the drawer. */
export const appFeatures: AppFeature[] = [];

/** Makes features known to the app. `features.ts` names them all. */
export function addFeatures(...features: AppFeature[]): void {
  appFeatures.push(...features);
  for (const { tag, load } of features) if (load) chunks.set(tag, load);
}

/** The feature with that view; nothing for the home view. */
export function featureOf(view: string | undefined): AppFeature | undefined {
  return view === undefined ? undefined : appFeatures.find((feature) => feature.view === view);
}
