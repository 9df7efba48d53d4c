/** AES-256-CBC with a passphrase, in OpenSSL's salted format as Base64: what recordings are stored in. */
import { md5 } from './md5.ts';

const MARKER = 'Salted__';
const HEADER_LENGTH = 16;
const PIECE_LENGTH = 50_000;
/** A function takes only so many arguments. */
const CODES_AT_ONCE = 8192;

const utf8 = (text: string) => new TextEncoder().encode(text);

/** A text that has one character for each byte. */
function toBinaryText(bytes: Uint8Array): string {
  let text = '';
  for (let start = 0; start < bytes.length; start += CODES_AT_ONCE) {
    text += String.fromCharCode(...bytes.subarray(start, start + CODES_AT_ONCE));
  }
  return text;
}

function fromBinaryText(text: string): Uint8Array<ArrayBuffer> {
  const bytes = new Uint8Array(text.length);
  for (let place = 0; place < text.length; place++) bytes[place] = text.charCodeAt(place);
  return bytes;
}

/** Newer browsers do it themselves, in a fifth of the time. */
function fromBase64(text: string): Uint8Array<ArrayBuffer> {
  const builtIn: Uint8ArrayConstructor & { fromBase64?(text: string): Uint8Array<ArrayBuffer> } = Uint8Array;
  return builtIn.fromBase64?.(text) ?? fromBinaryText(atob(text));
}

/** OpenSSL's EVP_BytesToKey with MD5 and one iteration. */
async function derive(passphrase: string, salt: Uint8Array) {
  const secret = [...utf8(passphrase), ...salt];
  const bytes: number[] = [];
  while (bytes.length < 48) bytes.push(...md5(Uint8Array.from([...bytes.slice(-16), ...secret])));
  const raw = Uint8Array.from(bytes.slice(0, 32));
  return {
    algorithm: { name: 'AES-CBC', iv: Uint8Array.from(bytes.slice(32)) },
    key: await crypto.subtle.importKey('raw', raw, 'AES-CBC', false, ['encrypt', 'decrypt']),
  };
}

export async function encryptString(text: string, passphrase: string): Promise<string> {
  const salt = crypto.getRandomValues(new Uint8Array(8));
  const { algorithm, key } = await derive(passphrase, salt);
  const encrypted = new Uint8Array(await crypto.subtle.encrypt(algorithm, key, utf8(text)));
  return btoa(MARKER + toBinaryText(salt) + toBinaryText(encrypted));
}

/** With another passphrase it fails or, rarely, gives another text. */
export async function decryptString(ciphertext: string, passphrase: string): Promise<string> {
  const bytes = fromBase64(ciphertext);
  const marker = toBinaryText(bytes.subarray(0, MARKER.length));
  if (marker !== MARKER) throw new Error('The text is not in the salted format.');
  const { algorithm, key } = await derive(passphrase, bytes.subarray(MARKER.length, HEADER_LENGTH));
  const plain = await crypto.subtle.decrypt(algorithm, key, bytes.subarray(HEADER_LENGTH));
  return new TextDecoder('utf-8', { fatal: true }).decode(plain);
}

/** One text for each piece of the slice, in order; none for an empty slice. */
export async function encryptPieces(slice: Blob, passphrase: string): Promise<string[]> {
  const bytes = new Uint8Array(await slice.arrayBuffer());
  const pieces = Array.from({ length: Math.ceil(bytes.length / PIECE_LENGTH) }, (_, place) =>
    bytes.subarray(place * PIECE_LENGTH, (place + 1) * PIECE_LENGTH),
  );
  return Promise.all(pieces.map((piece) => encryptString(toBinaryText(piece), passphrase)));
}

/** The media of chunks that follow each other, as one piece. */
export async function decryptPieces(ciphertexts: string[], passphrase: string, type: string): Promise<Blob> {
  const decrypt = async (ciphertext: string) => fromBinaryText(await decryptString(ciphertext, passphrase));
  return new Blob(await Promise.all(ciphertexts.map(decrypt)), { type });
}
