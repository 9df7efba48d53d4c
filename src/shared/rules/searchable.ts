/** A text as searches compare it: "muller" finds "Müller", also where that was written on a Mac, as two characters. */
export const searchable = (text: string): string =>
  text
    .normalize('NFD')
    .replace(/[\u0300-\u036f]/g, '')
    .toLowerCase();

/** Whether one of the texts that people read of a record holds this one. */
export const hasText = (texts: readonly (string | null | undefined)[], text: string): boolean =>
  texts.some((one) => searchable(one ?? '').includes(searchable(text)));
