type AnyFunction = (...args: unknown[]) => unknown;
type AnyClass = abstract new (...args: never[]) => object;

/**
 * Copies the methods of `mixins` into `target`. If the target has a method of the same name, a call runs both, the
 * target's first, and returns nothing. So never mix `EventAggregator` into a class with a `fire` of its own.
 */
export function applyMixins<Target extends AnyClass>(target: Target, ...mixins: AnyClass[]): Target {
  for (const mixin of mixins) {
    copyMembers(mixin, target);
    copyMembers(mixin.prototype, target.prototype);
  }
  return target;
}

function copyMembers(from: object, to: object): void {
  for (const [name, member] of Object.entries(Object.getOwnPropertyDescriptors(from))) {
    if (name === 'constructor' || !member.writable) continue;
    const own: unknown = Reflect.get(to, name);
    if (typeof own !== 'function') Object.defineProperty(to, name, member);
    else if (typeof member.value === 'function')
      Object.defineProperty(to, name, { ...member, value: both(own as AnyFunction, member.value) });
  }
}

function both(first: AnyFunction, second: AnyFunction) {
  return function (this: unknown, ...args: unknown[]): void {
    first.apply(this, args);
    second.apply(this, args);
  };
}
