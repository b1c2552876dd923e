import { MDCChip } from '@material/chips/chip/component';
import { MDCChipSet } from '@material/chips/chip-set/component';

/** @material/chips 14.0.0 never listens for the end of a chip's animation, so that removals do not complete. */
class Chip extends MDCChip {
  override initialSyncWithDOM(): void {
    super.initialSyncWithDOM();
    this.listen('animationend', (e: Event) => this.foundation.handleAnimationEnd(e as AnimationEvent));
    this.listen('transitionend', () => this.foundation.handleTransitionEnd());
  }
}

/** A set of chips that can be removed. It stands apart from `kit.ts`, which the app's start loads whole. */
export const chipSet = (el: Element) => new MDCChipSet(el, undefined, (chip: Element) => new Chip(chip));
