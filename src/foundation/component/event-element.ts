import { EventAggregator } from '../events.ts';
import { applyMixins } from '../mixins.ts';
import { ComponentBase, type Config } from './base.ts';

// `applyMixins` adds the methods of `EventAggregator`, and the interfaces tell the compiler of them.

/** An element with events of its own. `Events` maps each event's name to its data. */
export abstract class EventElement<Events extends object> extends HTMLElement implements EventAggregator<Events> {
  constructor() {
    super();
    this.initAggregator();
  }
}
export interface EventElement<Events extends object> extends EventAggregator<Events> {}
applyMixins(EventElement, EventAggregator);

/** A component with events of its own. */
export abstract class EventComponent<Events extends object, Conf extends object = Config>
  extends ComponentBase<Conf>
  implements EventAggregator<Events>
{
  constructor() {
    super();
    this.initAggregator();
  }
}
export interface EventComponent<Events extends object, Conf extends object = Config>
  extends ComponentBase<Conf>,
    EventAggregator<Events> {}
applyMixins(EventComponent, EventAggregator);
