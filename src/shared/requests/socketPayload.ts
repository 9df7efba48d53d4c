/**
 * What goes out on the socket is a record; a plain value travels as `{ data }`. Records of the other frame have another
 * window's prototype, so only their kind tells them from lists and bytes.
 */
export function toRecord(payload: unknown): Record<string, unknown> {
  const isRecord = Object.prototype.toString.call(payload) === '[object Object]';
  return isRecord ? (payload as Record<string, unknown>) : { data: payload };
}
