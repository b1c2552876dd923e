/*
 * Checks how an element looks up attributes through a controller elsewhere in the page, found by
 * matching ids.
 */
import { expect, test, vi } from 'vitest';
import { fill, html } from '../markup.ts';
import { applyMixins } from '../mixins.ts';
import { AttributeParentMixin } from './attribute-parent.ts';

class InnerPart extends HTMLElement {}
customElements.define('inner-part', applyMixins(InnerPart, AttributeParentMixin));

test("an inner element reads its controller's prefixed attribute before its own", () => {
  fill(
    document.body,
    html`<div attribute-controller-id="a.b" board-size="8" flipped="true"></div>
      <inner-part attribute-parent-id="a.b" size="4" coords="none"></inner-part>`,
  );
  // The plain `div` has no such method, so it is given one that records how the child registers
  // itself.
  const addAttachmentProxy = vi.fn();
  Object.assign(document.body.firstElementChild as Element, { addAttachmentProxy });
  const child = document.body.lastElementChild as InnerPart & AttributeParentMixin;
  expect(child.getAttr('size')).toBe('4');
  child.setupAttributeParent('board');
  // `size` is found as `board-size`, `coords` falls back to the child's own, and the controller's
  // unprefixed `flipped` is ignored.
  expect(['size', 'coords', 'flipped'].map((name) => child.getAttr(name))).toEqual(['8', 'none', null]);
  expect(addAttachmentProxy.mock.calls).toEqual([[{ child, prefix: 'board' }]]);
});
