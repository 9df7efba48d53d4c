/** In bytes, of which a phone stores 255: a number may follow for a name that is taken. */
const LONGEST_NAME = 240;

const bytesOf = (text: string) => new TextEncoder().encode(text).length;

/** Others choose a file's name. It must not lead out of its folder, and phones refuse some letters and long names. */
export function nameOnDevice(name: string): string {
  const plain = name
    .replace(/^.*[/\\]/s, '')
    .replace(/^\.*$/, 'download')
    .replaceAll(/[:*?"<>|]/g, '-');
  if (bytesOf(plain) <= LONGEST_NAME) return plain;
  const ending = /\.\w{1,10}$/.exec(plain)?.[0] ?? '';
  const letters = [...plain.slice(0, LONGEST_NAME)];
  while (bytesOf(letters.join('') + ending) > LONGEST_NAME) letters.pop();
  return letters.join('').trimEnd() + ending;
}
