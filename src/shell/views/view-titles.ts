import { english } from '../../foundation/i18n/english.ts';
import { translate } from '../../foundation/i18n/translate.ts';

/** By the name of the view, or of a page of it. */
const TITLES: Record<string, string> = {
  home: english('Home'),
  tactics: english('Chess Tactics'),
  'tactics-info': english('Problem details'),
  endgames: english('Chess Endgames'),
  'endgames-info': english('Problem details'),
  gtm: english('Guess the Move'),
  'analysis-board': english('Analysis board'),
  'game-analysis': english('Game analysis'),
  stats: english('Solving history'),
  playing: english('Play chess online'),
  settings: english('Settings'),
  'login-register': english('Log In / Register'),
  privacy: english('Privacy'),
  tos: english('Terms of service'),
};

/** What a screen reader calls a view. */
export function viewTitle(view: string, subView = ''): string {
  return translate(TITLES[subView] ?? TITLES[view] ?? 'Opening Training');
}
