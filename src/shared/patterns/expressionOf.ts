/** What is typed into a search is an expression. It also finds what is written just so, as "filter (HP 180)" is. */
export function expressionOf(text: string): RegExp {
  const literal = text.replace(/[\\^$.*+?()[\]{}|]/g, String.raw`\$&`);
  try {
    return new RegExp(`${new RegExp(text).source}|${literal}`, 'i');
  } catch {
    return new RegExp(literal, 'i');
  }
}
