/** What is typed into a search is an expression; one that can't be read as such is taken literally. */
export function expressionOf(text: string): RegExp {
  try {
    return new RegExp(text, 'i');
  } catch {
    return new RegExp(text.replace(/[\\^$.*+?()[\]{}|]/g, String.raw`\$&`), 'i');
  }
}
