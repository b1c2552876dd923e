// For Safari before 17.4: an element counts as visible if it has a box.
Element.prototype.checkVisibility ??= function (this: Element) {
  return this.getClientRects().length > 0;
};

export {};
