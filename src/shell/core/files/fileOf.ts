/** The phones' file plugin puts a `File` of its own over the window's, which no form takes. A form makes real ones. */
export function fileOf(content: Blob, name: string): File {
  const form = new FormData();
  form.append('file', content, name);
  return form.get('file') as File;
}
