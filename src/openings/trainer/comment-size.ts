import { ResizeHandles } from '../../foundation/input/resize-handles.ts';
import { listen, onEnd } from '../../foundation/lifetime.ts';
import type { StoredOptions } from './options.ts';

/** Lets the user change the height of the author's comments if they are long. */
export function makeCommentsResizable(holder: HTMLElement, options: StoredOptions, life: AbortSignal): void {
  const innerElement = holder.firstElementChild as HTMLElement;
  const resizer = new ResizeHandles(holder, {
    handles: ['b'],
    keepAspectRatio: false,
    resetMax: true,
    minimumHeight: 56,
    innerElement,
  });
  const applySize = () => {
    const height = options.ourCommentsSize?.height;
    if (height) holder.style.setProperty('--ov-ot-comment-height', `${height}px`);
  };
  applySize();
  listen(
    resizer,
    'resized',
    (size) => {
      options.ourCommentsSize = size;
      options.save();
      for (const { style } of [holder, innerElement]) {
        for (const side of ['width', 'height', 'max-width', 'max-height']) style.removeProperty(side);
      }
      applySize();
    },
    life,
  );
  const showHandle = () =>
    holder.classList.toggle('ov-ot-long-comment', innerElement.scrollHeight > innerElement.clientHeight);
  // In the next frame: the handle takes room from the comment, and an observer must not change what it observes.
  const observer = new ResizeObserver(() => requestAnimationFrame(showHandle));
  observer.observe(innerElement);
  onEnd(life, () => {
    observer.disconnect();
    resizer.destroy();
  });
}
