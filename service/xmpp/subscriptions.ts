import { read } from '../../src/playing/xmpp/stanza.ts';
import type { Caller } from './switchboard.ts';

interface Subscription<Item> {
  id: string;
  wants(item: Item): boolean;
  since: number;
}

/** Those who follow a list. Everybody has one subscription, which the next one replaces. */
export class Subscriptions<Item> extends Map<Caller, Subscription<Item>> {
  begin(caller: Caller, request: Element, wants: (item: Item) => boolean): void {
    this.set(caller, { id: read(request, 'subscribe') ?? 'defsub', wants, since: Date.now() });
  }

  /** Ends a subscription, unless another one has replaced it. Returns the reply, which is empty. */
  cancel(caller: Caller, request: Element): string {
    if (this.get(caller)?.id === (read(request, 'id') ?? 'defsub')) this.delete(caller);
    return '';
  }
}
