import '../../styles/app.css';
import './panel-elements.ts';
import { onTestFinished, vi } from 'vitest';
import { fill, html } from '../../foundation/markup.ts';
import { WebSocketClient } from '../../foundation/net/socket.ts';
import type { Collapsible } from '../../ui/controls/collapsible.ts';

type Message = { eventName: string; data: Record<string, unknown> };

/** One panel in a collapsible section, for a test that plays the server. */
export class PanelDriver<Panel extends HTMLElement> {
  readonly panel: Panel;
  readonly section: Collapsible;
  readonly socket: WebSocketClient;
  readonly sent: Message[] = [];

  constructor(tag: string, attributes: Record<string, string> = {}) {
    vi.stubGlobal(
      'WebSocket',
      class {
        close() {}
      },
    );
    this.socket = WebSocketClient.init([], { alwaysNew: true });
    vi.spyOn(this.socket, 'send').mockImplementation((message) => void this.sent.push(message as Message));
    vi.spyOn(WebSocketClient, 'initSocket').mockReturnValue(this.socket);
    const written = Object.entries(attributes).map(([name, value]) => html` ${name}="${value}"`);
    fill(document.body, html`<ov-collapsible><${tag}${written}></${tag}></ov-collapsible>`);
    this.section = document.querySelector('ov-collapsible') as Collapsible;
    this.panel = document.querySelector(tag) as Panel;
    onTestFinished(() => {
      (this.panel as { destroy?(): void }).destroy?.();
      this.socket.close(); // or it would connect again during a later test
      vi.restoreAllMocks();
      vi.unstubAllGlobals();
    });
  }

  /** Answers a request, the last one unless another's place is given. */
  answer(reply: object, place = -1): void {
    const { eventName, data } = this.sent.at(place) as Message;
    this.socket.deliver(`${eventName}-result`, { requestId: data.requestId, ...reply });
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
