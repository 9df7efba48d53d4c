import { Delta, type default as Quill, type Range } from 'quill';

import { isInKeptWords } from './keptBlock.ts';
import { shrinkPicture, type PictureLimits } from './shrinkPicture.ts';

/** Keeps the place of a selection for what comes in its stead: people go on while a picture is made smaller. */
function keepPlace(quill: Quill, range: Range) {
  if (range.length > 0) quill.deleteText(range, 'user');
  let place = range.index;
  const follow = (change: Delta) => {
    place = change.transformPosition(place, true);
  };
  quill.on('text-change', follow);
  return (content: Delta) => {
    quill.off('text-change', follow);
    const isAwaited = quill.getSelection()?.index === place;
    quill.updateContents(new Delta().retain(place).concat(content), 'user');
    if (isAwaited) quill.setSelection(place + content.length());
  };
}

/** What Quill does with files that are pasted, dropped or chosen. Without limits no picture comes in. */
export const insertPictures = (limits: PictureLimits | undefined, refuse: () => void) =>
  async function (this: { quill: Quill }, range: Range, files: File[]) {
    if (!limits) return refuse();
    const insert = keepPlace(this.quill, range);
    const results = await Promise.allSettled(files.map((file) => shrinkPicture(file, limits)));
    const content = new Delta();
    for (const result of results) {
      if (result.status === 'fulfilled') content.insert({ image: result.value });
      else refuse();
    }
    insert(content);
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

    const insert = keepPlace(quill, range);
    const looks = quill.getFormat(range.index);
    const results = await Promise.allSettled(
      pictures.map((picture) => (limits ? shrinkInPlace(picture, limits) : Promise.reject())),
    );
    const lost = pictures.filter((_, position) => results[position]!.status === 'rejected');
    for (const picture of lost) picture.remove();
    if (lost.length > 0 && (limits || isOnlyPicture)) refuse();
    insert(quill.clipboard.convert({ ...data, html: page.body.innerHTML }, looks));
  };
