/*
 * Checks parts of a request's body and rebuilds them from the known fields alone, so that nothing
 * else a client sent is passed on. What doesn't hold is thrown by `demand`; `areUnique` only
 * answers, and leaves the refusal to its caller.
 */
import type { MediaFile } from '../../src/protocol/files.ts';
import type { LocalizedText } from '../../src/protocol/instructions.ts';
import { LANGUAGE_CODES } from '../../src/shared/texts/texts.ts';
import { fieldsOf } from './fieldsOf.ts';
import { invalidBody } from './request.ts';
import type { Shaped } from './shape.ts';

/** A file as the editors' records name it. */
export const FILE = {
  id: 'text',
  thumbnailId: 'text',
  fileType: 'text',
  name: 'text',
  width: 'number',
  height: 'number',
} as const;

/** Ends the request with 400 unless it holds. */
export function demand(condition: unknown): asserts condition {
  if (!condition) throw invalidBody();
}

export const areUnique = (values: string[]) => new Set(values).size === values.length;

/** Returns the text in the languages that the client knows. */
export function checkedText(sent: unknown): LocalizedText {
  const text: LocalizedText = {};
  for (const code of LANGUAGE_CODES) {
    // A null counts as a language that wasn't sent; an empty string is kept.
    const words = fieldsOf(sent)[code] ?? undefined;
    demand(words === undefined || typeof words === 'string');
    if (words !== undefined) text[code] = words;
  }
  return text;
}

export function checkedFile({
  id,
  thumbnailId,
  fileType,
  name,
  width,
  height,
}: Shaped<typeof FILE>): MediaFile {
  demand(id && fileType);
  // A size counts only as a pair: a width of 800 with no height, or with 0, leaves both out.
  const size = width && height ? { width, height } : {};
  return { id, ...(thumbnailId && { thumbnailId }), fileType, name: name ?? '', ...size };
}
