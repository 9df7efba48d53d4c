const BLOCKS = /<\/?(?:p|div|br|hr|li|ul|ol|h[1-6]|blockquote|pre|table|tr|td|th)\b/gi;

/** The words of a stored text. A parsed document runs no script and loads no picture. */
export function textForSpeech(html: string): string {
  const { body } = new DOMParser().parseFromString(html.replace(BLOCKS, ' $&'), 'text/html');
  for (const unseen of body.querySelectorAll('script, style')) unseen.remove();
  return body.textContent.replace(/\s+/g, ' ').trim();
}
