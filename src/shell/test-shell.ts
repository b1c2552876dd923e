/*
 * Builds the app for tests from start data with fixed defaults in place of what the service sends.
 * `openShell` writes the frame and the shell element into the page. Once connected, that element
 * creates its router and then fills itself with the panels of its views.
 */
import { fill, html } from '../foundation/markup.ts';
import { Router } from '../foundation/router/router.ts';
import { drawer } from './frame/drawer.ts';
import { topBar } from './frame/top-bar.ts';
import { routes } from './routes.ts';
import { readLoadData, type StartData } from './start/load-data.ts';
import { viewPanels } from './views/panels.ts';
import { ShellViews } from './views/shell-views.ts';

/** What the service says at the start of a player's app, or of a guest's. */
export function startData(tactics: object = { uid: 7 }, playing: object = {}, playingUsername = 'ada'): StartData {
  const data = {
    tacticConfig: JSON.stringify(tactics),
    endgameConfig: '{}',
    playingConfig: JSON.stringify(playing),
    openingTrainingConfig: '{}',
    gtmConfig: {},
    playingUsername,
    modulesBase: '/',
  };
  // `device` comes after the spread, so it is undefined whatever `readLoadData` returns.
  return { ...readLoadData(data), device: undefined };
}

/** The app without its start. */
class TestShell extends ShellViews {
  override start = startData();

  connectedCallback(): void {
    this._router = new Router({ routes: routes(this) });
    fill(this, viewPanels(this.start));
  }
}
// Runs at import. A tag can be defined only once per page, so a second definition of `test-shell`
// there would throw.
customElements.define('test-shell', TestShell);

/** Opens a player's app with its frame. */
export function openShell(): TestShell {
  const bar = html`<header class="ov-header"><div role="toolbar">${topBar()}</div></header>`;
  fill(document.body, html`${bar}<nav>${drawer(startData())}</nav><test-shell></test-shell>`);
  return document.querySelector('test-shell') as TestShell;
}
