import type { Node, Schema } from 'prosemirror-model';
import { NodeSelection, Plugin, TextSelection } from 'prosemirror-state';
import { Decoration, DecorationSet, type EditorView } from 'prosemirror-view';
import { translate } from '../../../foundation/i18n/translate.ts';
import { Logger } from '../../../foundation/logger.ts';
import { type HttpError, postJson, TIMED_OUT } from '../../../foundation/net/http.ts';
import { keepLoading } from '../../../foundation/util/keep-loading.ts';
import { snackbar } from '../../../ui/notices/snackbar.ts';
import { failureText } from '../../refusals.ts';
import { afterTyping } from '../together/after-typing.ts';
import { goTo } from './go-to.ts';
import { insertWhole } from './insert-whole.ts';

/** The metadata of transactions that add or remove a placeholder for a picture. */
type PlaceholderNews = { add: { id: number; pos: number; to: number } } | { remove: { id: number } };

interface UploadReply {
  ok?: boolean;
  imageUrl: string;
  errorResult?: string;
}

const log = new Logger('book-image');
const PAUSE_MS = 1500;
const MAX_BYTES = 9 * 1024 * 1024;
/** The status without a connection, and those of proxies whose service doesn't answer. */
const NO_SERVICE = [0, 502, 503, 504];
export const IMAGE_INPUT = '.ov-editor-image-upload';

/** Shows placeholders while pictures are sent. A tap on a picture lets the user choose another one. */
export const ImagePlaceholderPlugin = new Plugin<DecorationSet>({
  state: {
    init: () => DecorationSet.empty,
    apply(transaction, places) {
      const { doc, mapping } = transaction;
      const news = transaction.getMeta(ImagePlaceholderPlugin) as PlaceholderNews | undefined;
      if (!news) return places.map(mapping, doc);
      if ('add' in news) {
        const { id, pos, to } = news.add;
        const replaced = to > pos ? [Decoration.inline(pos, to, {}, { id })] : [];
        return places.map(mapping, doc).add(doc, [placeholder(pos, id), ...replaced]);
      }
      const own = places.find(undefined, undefined, ({ id }) => id === news.remove.id);
      const place = own[0]?.from ?? 0;
      // Pictures that were chosen later for the same place follow this one.
      const next = places.find(place, place, ({ id }) => id > news.remove.id).filter(({ from, to }) => from === to);
      const others = places.remove([...own, ...next]).map(mapping, doc);
      const following = next.map(({ spec }) => placeholder(mapping.map(place), spec.id));
      return others.add(doc, following);
    },
  },
  props: {
    decorations(state) {
      return this.getState(state);
    },
    handleClickOn(view, _, node, place) {
      if (node.type.name !== 'image') return false;
      view.dispatch(view.state.tr.setSelection(NodeSelection.create(view.state.doc, place)));
      chooseImage('click');
      return false;
    },
  },
});

/** What the author types at a placeholder goes behind it. */
const placeholder = (place: number, id: number) => Decoration.widget(place, draw, { id, side: -1 });

function draw(): HTMLElement {
  const picture = document.createElement('img');
  picture.src = `${globalThis._ovImgPath ?? ''}/images/add_image.vers1.svg`;
  picture.alt = '';
  return picture;
}

/** Opens the file chooser, for the tapped picture or for a new one. */
export function chooseImage(purpose: 'click' | 'insert'): void {
  const input = document.querySelector<HTMLInputElement>(`book-editor ${IMAGE_INPUT}`);
  if (!input) return;
  input.dataset.type = purpose;
  input.value = '';
  input.click();
}

/** Whether a file can be used as a picture. If not, a notice tells why. */
export function isUsableImage({ type, size }: File): boolean {
  const complaint = !type.includes('image')
    ? translate('File not an image')
    : size >= MAX_BYTES && translate('Image too large');
  if (complaint) snackbar.showLongToast(complaint);
  return !complaint;
}

let lastId = 0;

/**
 * Replaces the selection by a picture. The selected content stays until the service has the picture. The author can write
 * meanwhile.
 */
export function startImageUpload(view: EditorView, schema: Schema, file: File): void {
  const id = ++lastId;
  const upload = uploadImage(file);
  const { tr, selection } = view.state;
  view.dispatch(tr.setMeta(ImagePlaceholderPlugin, { add: { id, pos: selection.from, to: selection.to } }));
  const remove = () => view.state.tr.setMeta(ImagePlaceholderPlugin, { remove: { id } });
  const insert = (image: Node) => {
    const places = ImagePlaceholderPlugin.getState(view.state)?.find(undefined, undefined, (spec) => spec.id === id);
    if (!places?.length) return;
    const [from, to] = [Math.min(...places.map((each) => each.from)), Math.max(...places.map((each) => each.to))];
    const { doc, selection: cursor } = view.state;
    const replaced = doc.nodeAt(from);
    const isNode = replaced && !replaced.isText && replaced.nodeSize === to - from;
    const tr = remove();
    if (isNode) tr.setSelection(NodeSelection.create(doc, from));
    else if (from < to) tr.setSelection(TextSelection.between(doc.resolve(from), doc.resolve(to)));
    else goTo(tr, from);
    insertWhole(tr, image);
    const writesElsewhere = cursor.from !== from || cursor.to !== to;
    view.dispatch(writesElsewhere ? tr.setSelection(cursor.map(tr.doc, tr.mapping)) : tr);
  };
  upload.then(
    (src) => {
      const image = schema.nodes.image?.create({ src });
      if (image) afterTyping(view, () => insert(image));
    },
    (error) => {
      uploadFailed(error);
      afterTyping(view, () => view.dispatch(remove()));
    },
  );
}

export function uploadFailed(error: Error): void {
  log.error(error, 'error on img upload');
  snackbar.showLongToast(failureText(error, translate('The picture could not be sent.')));
}

let sentNow = 0;

/** Whether pictures are on their way to the service. They would be lost with the page. */
export const isSendingImages = () => sentNow > 0;

/** Sends a picture to the service. Resolves to its address. */
export async function uploadImage(file: File): Promise<string> {
  sentNow++;
  try {
    await new Promise((done) => setTimeout(done, PAUSE_MS));
    const { ok, imageUrl, errorResult } = await send({ imageDataUrl: await readAsUrl(file) });
    if (!ok) throw new Error(errorResult);
    return imageUrl;
  } finally {
    sentNow--;
  }
}

/**
 * Sends a picture. Sends it again when the connection was lost or the service restarts, but not on a line that is too
 * slow.
 */
async function send(picture: object): Promise<UploadReply> {
  const attempt = () =>
    postJson<UploadReply>('/api/upload-image', picture).catch((error: HttpError) => {
      if (error.body !== TIMED_OUT && NO_SERVICE.includes(error.status)) throw error;
      return error;
    });
  const reply = await keepLoading(attempt);
  if (!reply || reply instanceof Error) throw reply;
  return reply;
}

function readAsUrl(file: File): Promise<string> {
  return new Promise((resolve, reject) => {
    const reader = new FileReader();
    reader.addEventListener('load', () => resolve(String(reader.result)));
    reader.addEventListener('error', () => reject(reader.error));
    reader.readAsDataURL(file);
  });
}
