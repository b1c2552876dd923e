import '../../styles/app.css';
import './panel-elements.ts';
import { onTestFinished } from 'vitest';
import { fill, html } from '../../foundation/markup.ts';
import type { WebSocketClient } from '../../foundation/net/socket.ts';
import { ScriptedSocket } from '../../foundation/net/test-socket.ts';
import type { Collapsible } from '../../ui/controls/collapsible.ts';

type Message = { eventName: string; data: Record<string, unknown> };

/** One panel in a collapsible section, for a test that plays the server. */
export class PanelDriver<Panel extends HTMLElement> {
  readonly panel: Panel;
  readonly section: Collapsible;
  readonly server = new ScriptedSocket();

  constructor(tag: string, attributes: Record<string, string> = {}) {
    const written = Object.entries(attributes).map(([name, value]) => html` ${name}="${value}"`);
    fill(document.body, html`<ov-collapsible><${tag}${written}></${tag}></ov-collapsible>`);
    this.section = document.querySelector('ov-collapsible') as Collapsible;
    this.panel = document.querySelector(tag) as Panel;
    onTestFinished(() => (this.panel as { destroy?(): void }).destroy?.());
  }

  get socket(): WebSocketClient {
    return this.server.client;
  }

  get sent(): Message[] {
    return this.server.messages as Message[];
  }

  /** Answers a request, the last one unless another's place is given, and waits until the panel has taken it. */
  async answer(reply: object, place = -1): Promise<void> {
    const { eventName, data } = this.sent.at(place) as Message;
    this.server.tell(`${eventName}-result`, { ...data, ...reply });
    await new Promise((taken) => setTimeout(taken));
  }

  get header(): string | undefined {
    return this.texts('.ov-collapsible-header-content')[0];
  }

  /** The text of each element that a selector finds, with single blanks. */
  texts(selector: string, within: ParentNode = document): string[] {
    return [...within.querySelectorAll(selector)].map(({ textContent }) => textContent.replace(/\s+/g, ' ').trim());
  }

  /** The table's rows: each one's class, if it has any, and its cells. */
  rows(): string[] {
    const rows = [...this.panel.querySelectorAll('tr')];
    return rows.map((row) => `${row.className} ${this.texts('th, td', row).join(' | ')}`.trim());
  }
}
