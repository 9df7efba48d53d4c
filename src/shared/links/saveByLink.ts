/** Hands a file to the browser's downloads. */
export function saveByLink(content: Blob, name: string): void {
  const href = URL.createObjectURL(content);
  const link = { href, download: name, target: '_blank', rel: 'noopener noreferrer' };
  Object.assign(document.createElement('a'), link).click();
  URL.revokeObjectURL(href);
}
