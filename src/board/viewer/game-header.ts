import './game-header.css';
import '../../ui/controls/icon.ts';
import type { PgnGame } from '../../chess/pgn/pgn-game.ts';
import { BLACK, type Colour, WHITE } from '../../chess/piece.ts';
import { translate } from '../../foundation/i18n/translate.ts';
import { fill, html, type Markup, type MarkupText, trusted } from '../../foundation/markup.ts';
import { AttributeEditor } from '../../ui/form/attribute-editor.ts';

/** Returns the markup for a player. The name comes from a file: escape it with `html`. */
type PlayerNameRenderer = (name: string, colour: Colour) => MarkupText;

type GameHeaderFunction = (game: PgnGame, renderName: PlayerNameRenderer) => MarkupText;

const plainName: PlayerNameRenderer = (name) => html`${name}`;
const UNKNOWN = ['?', '????.??.??'];

/** Who played a game, where and when. Its owner sets `game` and calls `render`. */
export class GameHeader extends HTMLElement {
  game: PgnGame | undefined;
  private _renderHeader: GameHeaderFunction = GameHeader.defaultHeaderRenderFunction;
  private _renderName = plainName;

  /** Players and result in one line, what is known of the event in another. */
  static defaultHeaderRenderFunction(game: PgnGame, renderName = plainName): Markup {
    const known = (tag: string, before = '', after = '') =>
      UNKNOWN.includes(game.getTag(tag)) ? '' : ` ${before}${game.getTag(tag)}${after}`;
    const player = (tag: string, colour: Colour) =>
      html`${trusted(renderName(game.getTag(tag), colour))}${known(`${tag}Elo`, '(', ')') || known(`${tag}Rating`, '(', ')')}`;
    const facts = [known('Event'), known('Site', '(', ')'), known('Round', '[', ']'), known('ECO'), known('Date')];
    return html`<div class="ov-game-header-players-and-result"><span class="ov-game-header-players">${player('White', WHITE)} - ${player('Black', BLACK)}</span>${known('Result')}</div><div class="ov-game-header-event-site-round-eco-year">${facts.join('').trim()}</div>`;
  }

  connectedCallback(): void {
    this._renderHeader = GameHeader.defaultHeaderRenderFunction;
    this.classList.toggle('ov-game-header-compact', this.hasAttribute('compact'));
  }

  /** Call this after the element has entered the page, because that resets it to the default. */
  setHeaderRenderFunction(renderHeader: GameHeaderFunction): void {
    this._renderHeader = renderHeader;
  }

  render(renderName = plainName): void {
    this._renderName = renderName;
    if (!this.game) return;
    const canEdit = this.hasAttribute('can-edit');
    const icon = html`<ov-icon name="edit" class="ov-game-header-edit-button" role="button" tabindex="0" data-tooltip aria-label="${translate('Edit game header')}"></ov-icon>`;
    fill(this, html`${trusted(this._renderHeader(this.game, renderName))}${canEdit && icon}`);
    if (canEdit) this.lastElementChild?.addEventListener('click', () => this.editHeader());
  }

  refresh(): void {
    this.render(this._renderName);
  }

  clear(): void {
    this.replaceChildren();
  }

  /** Lets the user change the values of the game's tags. */
  editHeader(): void {
    const { game } = this;
    if (!game) return;
    const attributes = [...game.tags].map(([name, value]) => ({ name, label: name, value }));
    new AttributeEditor({
      title: translate('Edit Game Headers'),
      classes: 'ov-game-header-edit-dialog',
      attributes,
      okCallback: (values) => {
        // The form leaves out empty fields, and its values begin with tags whose name is a number.
        game.tags = new Map(
          attributes.map(({ name }) => [name, Object.hasOwn(values, name) ? String(values[name]) : '']),
        );
        this.refresh();
      },
    });
  }

  /** Does nothing: a header has nothing to release. */
  destroy(): void {}
}

customElements.define('game-header', GameHeader);
