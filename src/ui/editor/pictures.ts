import { Delta, type AttributeMap, type default as Quill, type Range } from 'quill';

import { isInKeptWords } from './keptBlock.ts';
import { shrinkPicture, type PictureLimits } from './shrinkPicture.ts';

interface LatePicture {
  place: number;
  /** Its text for screen readers, and its link. */
  looks?: AttributeMap;
  address: Promise<string>;
}

/**
 * Puts pictures into a text as soon as all are ready, and tells when one isn't there. People go on meanwhile, and so
 * their places move.
 */
async function insertLater(quill: Quill, pictures: LatePicture[], tellOfMissing: () => void) {
  let places = pictures.map(({ place }) => place);
  const follow = (change: Delta) => {
    places = places.map((place) => change.transformPosition(place, true));
  };
  quill.on('text-change', follow);
  const results = await Promise.allSettled(pictures.map(({ address }) => address));
  quill.off('text-change', follow);

  const content = new Delta();
  let end = 0;
  results.forEach((result, position) => {
    if (result.status === 'rejected') return;
    content.retain(places[position]! - end).insert({ image: result.value }, pictures[position]!.looks);
    end = places[position]!;
  });
  // A selection stays in the text while a button has the focus, and with it Quill would take the focus back.
  if (!quill.hasFocus() && quill.getSelection()) quill.blur();
  const caret = quill.getSelection();
  quill.updateContents(content, 'user');
  if (caret) quill.setSelection(content.transformPosition(caret.index), caret.length);
  if (results.some(({ status }) => status === 'rejected')) tellOfMissing();
}

/** What Quill does with files that are pasted, dropped or chosen. Without limits no picture comes in. */
export const insertPictures = (limits: PictureLimits | undefined, refuse: () => void) =>
  async function (this: { quill: Quill }, { index, length }: Range, files: File[]) {
    if (!limits) return refuse();
    if (length > 0) this.quill.deleteText(index, length, 'user');
    const pictures = files.map((file) => ({ place: index, address: shrinkPicture(file, limits) }));
    await insertLater(this.quill, pictures, refuse);
  };

async function fetchPicture(address: string, limits: PictureLimits): Promise<string> {
  const answer = await fetch(address, { signal: AbortSignal.timeout(10_000) });
  return shrinkPicture(await answer.blob(), limits);
}

/** Makes the pictures in pasted text small enough. They come as addresses or data, which the upload of files misses. */
export const takePastedPictures =
  (quill: Quill, limits: PictureLimits | undefined, refuse: () => void, tellOfMissing: () => void) =>
  async (event: ClipboardEvent) => {
    const files = [...(event.clipboardData?.files ?? [])];
    const html = event.clipboardData?.getData('text/html') ?? '';
    const text = event.clipboardData?.getData('text/plain') ?? '';
    const page = new DOMParser().parseFromString(html, 'text/html');
    if (page.images.length === 0 || isInKeptWords(event)) return;

    event.preventDefault();
    const range = quill.getSelection(true);
    const isOnlyPicture = !page.body.textContent.trim();
    if (isOnlyPicture && files.length > 0) return quill.uploader.upload(range, files);
    if (isOnlyPicture && !limits) return refuse();

    for (const picture of page.images) {
      picture.removeAttribute('width');
      picture.removeAttribute('height');
    }
    // The head says how a word processor writes its lists.
    const pasted = { html: page.documentElement.outerHTML, text };
    const words = new Delta();
    const pictures: LatePicture[] = [];
    for (const op of quill.clipboard.convert(pasted, quill.getFormat(range.index)).ops) {
      const source = typeof op.insert === 'object' && op.insert.image;
      if (typeof source !== 'string') words.push(op);
      else if (limits) {
        const place = range.index + words.length();
        pictures.push({ place, looks: op.attributes, address: fetchPicture(source, limits) });
      }
    }
    quill.updateContents(new Delta().retain(range.index).concat(words).delete(range.length), 'user');
    quill.setSelection(range.index + words.length());
    await insertLater(quill, pictures, tellOfMissing);
  };
