const DEEPEST = 64;
const MOST_VALUES = 50_000;
/** A long text may hold more values than that, such as the points of a drawing: its sender pays by its length. */
const BYTES_A_VALUE = 10;

const [QUOTE, BACKSLASH, COMMA, ...BRACKETS] = Buffer.from('"\\,[{]}');
const [OPEN_LIST, OPEN_RECORD, CLOSE_LIST, CLOSE_RECORD] = BRACKETS;

/** Asked before parsing: JSON costs by its values rather than its length, and deep nesting overflows the stack. */
export function isModestJson(bytes: Uint8Array): boolean {
  const most = Math.max(MOST_VALUES, bytes.length / BYTES_A_VALUE);
  let depth = 0;
  let values = 0;
  let isInText = false;
  for (let place = 0; place < bytes.length; place++) {
    const byte = bytes[place];
    if (byte === QUOTE) isInText = !isInText;
    else if (isInText) place += byte === BACKSLASH ? 1 : 0;
    else if (byte === CLOSE_LIST || byte === CLOSE_RECORD) depth = Math.max(depth - 1, 0);
    else if (byte === COMMA || byte === OPEN_LIST || byte === OPEN_RECORD) {
      if (byte !== COMMA) depth += 1;
      if (depth > DEEPEST || ++values > most) return false;
    }
  }
  return true;
}
