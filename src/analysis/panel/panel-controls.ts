/*
 * Turns taps and changes on a panel's controls into calls of the commands, and draws the state of
 * the modes back onto the buttons. The listeners sit on the panel itself and find their control by
 * its selector. No state of the modes is kept here: a command goes out, and the buttons follow
 * when `show` is called with the modes. Options leave through `choose`, which gets just those that
 * change.
 */
import { translate } from '../../foundation/i18n/translate.ts';
import { EventDelegator } from '../../foundation/input/delegator.ts';
import type { ButtonElement } from '../../ui/controls/button.ts';
import type { ControlChangeDetail } from '../../ui/controls/control-parts.ts';
import type { PanelModes } from './modes/panel-modes.ts';
import { countFrom, type PanelOptions } from './panel-options.ts';

/** The commands for the controls of a panel. */
export interface PanelCommands {
  goOrStop(): void;
  playUser(): void;
  playItself(): void;
  annotate(): void;
  toggleLock(): void;
  askForThreads(): void;
  choose(changes: Partial<PanelOptions>): void;
}

/** The buttons and fields of a panel. */
export class PanelControls {
  private readonly _panel: Element;
  private readonly _commands: PanelCommands;

  /** The controls work until `life` ends. */
  constructor(panel: Element, options: PanelOptions, commands: PanelCommands, life: AbortSignal) {
    this._panel = panel;
    this._commands = commands;
    const events = new EventDelegator(life);
    // Leaving the field fires its `change` event at once, so a typed number reaches `choose`
    // before the command runs. The field must be in the panel, or the tap fails before its
    // command.
    const onTap = (selector: string, act: () => void) =>
      events.delegate(panel, 'tap', selector, () => {
        this._lineCount.blur(); // without the click, the typed number would never be read
        act();
      });
    onTap('.ov-eng-go-stop', () => commands.goOrStop());
    onTap('.ov-eng-play-vs-computer', () => commands.playUser());
    onTap('.ov-eng-comp-vs-comp', () => commands.playItself());
    onTap('.ov-eng-annotate-button', () => commands.annotate());
    onTap('.ov-eng-lock-toggle', () => commands.toggleLock());
    onTap('.ov-set-cpu-thread-usage', () => commands.askForThreads());
    // The options are read at the tap, so each step counts from the number that they hold by then.
    onTap('.ov-eng-multipv-up', () => this._setLineCount(options.multiPv + 1));
    onTap('.ov-eng-multipv-down', () => this._setLineCount(options.multiPv - 1));
    events.delegate(panel, 'change', '.ov-eng-multipv-input', ({ target }: { target: HTMLInputElement }) =>
      this._setLineCount(countFrom(target.value)),
    );
    // A `change` event without a detail, or with an empty value, chooses nothing.
    events.delegate(panel, 'change', '.ov-current-engine-selector', ({ detail }: CustomEvent<ControlChangeDetail>) => {
      if (detail?.value) commands.choose({ currentEngine: String(detail.value) });
    });
    // The button gets its state before the listener exists, so this can't call `choose`.
    const wrap = this._button('.ov-eng-wrap-lines-toggle-button');
    wrap.toggle(options.wrapEngineLines);
    events.delegate(panel, 'change', '.ov-eng-wrap-lines-toggle-button', () => this._wrapLines(wrap.isOn()));
  }

  /** Shows which modes are on. */
  show({ isAnalysing, live, play }: Pick<PanelModes, 'isAnalysing' | 'live' | 'play'>): void {
    // An annotation counts as analysing, but play does not: the button can say "Go" while the
    // computer plays.
    this._button('.ov-eng-go-stop').label = isAnalysing ? translate('Stop') : translate('Go');
    this._panel.classList.toggle('ov-engine-analysing', isAnalysing);
    const lock = this._button('.ov-eng-lock-toggle');
    lock.iconName = live.isLocked ? 'lock_outline' : 'lock_open';
    lock.firstElementChild?.setAttribute('aria-pressed', String(live.isLocked));
    if (play.isAgainstUser) this._face('.ov-eng-play-vs-computer', 'stop', translate('Stop play vs computer'));
    else this._face('.ov-eng-play-vs-computer', 'ondemand_video', translate('Play vs computer'));
    if (play.isAgainstItself) this._face('.ov-eng-comp-vs-comp', 'stop', translate('Stop computer vs computer'));
    else this._face('.ov-eng-comp-vs-comp', 'compare_arrows', translate('Computer vs computer'));
  }

  private get _lineCount(): HTMLInputElement {
    return this._panel.querySelector('.ov-eng-multipv-input') as HTMLInputElement;
  }

  private _button(selector: string): ButtonElement {
    return this._panel.querySelector(selector) as ButtonElement;
  }

  private _face(selector: string, icon: string, label: string): void {
    const button = this._button(selector);
    button.iconName = icon;
    button.firstElementChild?.setAttribute('aria-label', label); // also used as the tooltip
  }

  private _setLineCount(count: number): void {
    // The field shows the count that `countFrom` returned, not the one that was asked for. Setting
    // a value by script fires no `change`, so this doesn't run again.
    const multiPv = countFrom(count);
    this._lineCount.value = String(multiPv);
    this._commands.choose({ multiPv });
  }

  private _wrapLines(wrapEngineLines: boolean): void {
    this._commands.choose({ wrapEngineLines });
    // The class means the opposite of the option: `wrapEngineLines: false` adds it, `true` removes
    // it.
    this._panel.querySelector('.ov-analysis-lines-out')?.classList.toggle('ov-eng-lines-unwrapped', !wrapEngineLines);
  }
}
