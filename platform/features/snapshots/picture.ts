/** The kinds of pictures, with the bytes with which each begins, in hex. */
const KINDS = [
  { contentType: 'image/jpeg', extension: 'jpg', start: 'ffd8ff' },
  { contentType: 'image/png', extension: 'png', start: '89504e470d0a1a0a' },
];

/** The picture in a data address, if it really is the JPEG or PNG that it claims to be. */
export function pictureIn(data: string) {
  const kind = KINDS.find(({ contentType }) => data.startsWith(`data:${contentType};base64,`));
  if (!kind) return undefined;
  const content = Buffer.from(data.slice(data.indexOf(',') + 1), 'base64');
  return content.toString('hex', 0, 8).startsWith(kind.start) ? { ...kind, content } : undefined;
}
