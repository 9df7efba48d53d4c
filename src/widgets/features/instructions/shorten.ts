/** From `length` characters on, a title is cut there and ends in dots. */
export const shorten = (title: string, length: number): string =>
  title.length < length ? title : `${title.slice(0, length)}...`;
