import type Quill from 'quill';
import type { Range } from 'quill';

import { isInKeptWords } from './keptBlock.ts';
import { shrinkPicture, type PictureLimits } from './shrinkPicture.ts';

/** Tells where a place of the text has moved to: people go on typing while a picture is made smaller. */
function followPlace(quill: Quill, start: number) {
  let place = start;
  const follow = (change: { transformPosition(index: number): number }) => {
    place = change.transformPosition(place);
  };
  quill.on('text-change', follow);
  return () => {
    quill.off('text-change', follow);
    return place;
  };
}

/** What Quill does with files that are pasted, dropped or chosen. Without limits no picture comes in. */
export const insertPictures = (limits: PictureLimits | undefined, refuse: () => void) =>
  async function (this: { quill: Quill }, range: Range, files: File[]) {
    if (!limits) return refuse();
    const { quill } = this;
    if (range.length > 0) quill.deleteText(range, 'user');
    const placeNow = followPlace(quill, range.index);
    const results = await Promise.allSettled(files.map((file) => shrinkPicture(file, limits)));
    let place = placeNow();
    for (const result of results) {
      if (result.status === 'fulfilled') quill.insertEmbed(place++, 'image', result.value, 'user');
      else refuse();
    }
    if (quill.hasFocus()) quill.setSelection(place, 'silent');
  };

async function shrinkInPlace(picture: HTMLImageElement, limits: PictureLimits): Promise<void> {
  const answer = await fetch(picture.getAttribute('src')!, { signal: AbortSignal.timeout(10_000) });
  picture.src = await shrinkPicture(await answer.blob(), limits);
  picture.removeAttribute('width');
  picture.removeAttribute('height');
}

/** Makes the pictures in pasted text small enough. They come as addresses or data, which the upload of files misses. */
export const takePastedPictures =
  (quill: Quill, limits: PictureLimits | undefined, refuse: () => void) => async (event: ClipboardEvent) => {
    const { files, ...data } = {
      files: [...(event.clipboardData?.files ?? [])],
      html: event.clipboardData?.getData('text/html') ?? '',
      text: event.clipboardData?.getData('text/plain') ?? '',
    };
    const page = new DOMParser().parseFromString(data.html, 'text/html');
    const pictures = [...page.images];
    if (pictures.length === 0 || isInKeptWords(event)) return;

    event.preventDefault();
    const range = quill.getSelection(true);
    const isOnlyPicture = !page.body.textContent.trim();
    if (isOnlyPicture && files.length > 0) return quill.uploader.upload(range, files);

    const placeNow = followPlace(quill, range.index);
    const results = await Promise.allSettled(
      pictures.map((picture) => (limits ? shrinkInPlace(picture, limits) : Promise.reject())),
    );
    const lost = pictures.filter((_, position) => results[position]!.status === 'rejected');
    for (const picture of lost) picture.remove();
    if (lost.length > 0 && (limits || isOnlyPicture)) refuse();
    const place = { index: placeNow(), length: range.length };
    quill.clipboard.onPaste(place, { text: data.text, html: page.body.innerHTML });
  };
