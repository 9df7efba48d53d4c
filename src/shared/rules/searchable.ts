/** A text as searches compare it: "muller" finds "Müller", also where that was written on a Mac, as two characters. */
export const searchable = (text: string): string =>
  text
    .normalize('NFD')
    .replace(/[\u0300-\u036f]/g, '')
    .toLowerCase();
