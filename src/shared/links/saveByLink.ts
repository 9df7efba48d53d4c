/** A browser reads a large file for a while after the click. */
const TIME_TO_READ = 60_000;

/** Hands a file to the browser's downloads. */
export function saveByLink(content: Blob, name: string): void {
  const href = URL.createObjectURL(content);
  const link = { href, download: name, target: '_blank', rel: 'noopener noreferrer' };
  Object.assign(document.createElement('a'), link).click();
  setTimeout(URL.revokeObjectURL, TIME_TO_READ, href);
}
