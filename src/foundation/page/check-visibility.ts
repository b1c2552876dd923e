// Safari has this only since 17.4. Where it is missing, an element shows when it has a box.
Element.prototype.checkVisibility ??= function (this: Element) {
  return this.getClientRects().length > 0;
};

export {};
