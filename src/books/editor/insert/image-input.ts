import { NodeSelection } from 'prosemirror-state';
import type { EditorView } from 'prosemirror-view';
import { afterTyping } from '../together/after-typing.ts';
import { nodeAt, type TrackedNodes } from '../tracked-nodes.ts';
import { IMAGE_INPUT, isUsableImage, startImageUpload, uploadFailed, uploadImage } from './image-upload.ts';

/** Inserts the files that the user chooses as pictures of a book. */
export function watchImageInput(editor: Element, view: EditorView, nodes: TrackedNodes): void {
  const input = editor.querySelector<HTMLInputElement>(IMAGE_INPUT);
  input?.addEventListener('change', () => {
    const [file] = input.files ?? [];
    if (file && isUsableImage(file)) {
      if (input.dataset.type === 'click') void replaceImage(view, nodes, file);
      else startImageUpload(view, view.state.schema, file);
    }
    view.focus();
  });
}

/** Replaces the selected picture once the service has the new one. The old one may have moved by then. */
async function replaceImage(view: EditorView, nodes: TrackedNodes, file: File): Promise<void> {
  const { selection } = view.state;
  if (!(selection instanceof NodeSelection)) return;
  const place = nodes.track(selection.from + Number(!selection.node.isLeaf)); // inside a selected block
  try {
    const src = await uploadImage(file);
    afterTyping(view, () => {
      const { doc, tr } = view.state;
      const image = nodeAt(doc, place, 'image');
      if (!image || place.position === undefined) return;
      view.dispatch(tr.replaceWith(place.position, place.position + image.nodeSize, image.type.create({ src })));
    });
  } catch (error) {
    uploadFailed(error as Error);
  }
}
