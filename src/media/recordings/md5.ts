/**
 * Computes MD5 in one synchronous call. The input is padded to whole 64-byte blocks, and each
 * block goes through 64 steps that start from the digest of the block before, so their order
 * matters.
 */
const SHIFTS = [7, 12, 17, 22, 5, 9, 14, 20, 4, 11, 16, 23, 6, 10, 15, 21];
const SINES = Array.from({ length: 64 }, (_, step) => Math.floor(Math.abs(Math.sin(step + 1)) * 2 ** 32));

type Words = [number, number, number, number];

function padded(bytes: Uint8Array): DataView {
  // Room for the 0x80 byte and the 8-byte length in bits: 55 bytes give one block, 56 give two.
  const blocks = new Uint8Array(Math.ceil((bytes.length + 9) / 64) * 64);
  blocks.set(bytes);
  blocks[bytes.length] = 0x80;
  const view = new DataView(blocks.buffer);
  view.setBigUint64(blocks.length - 8, BigInt(bytes.length * 8), true);
  return view;
}

/** What a step adds, and which word of the block it reads. */
function mix(step: number, [, b, c, d]: Words): [number, number] {
  if (step < 16) return [(b & c) | (~b & d), step];
  if (step < 32) return [(d & b) | (~d & c), 5 * step + 1];
  if (step < 48) return [b ^ c ^ d, 3 * step + 5];
  return [c ^ (b | ~d), 7 * step];
}

/** RFC 1321. The stored format derives its keys with it, and browsers don't offer it. */
export function md5(bytes: Uint8Array): Uint8Array {
  const blocks = padded(bytes);
  let digest: Words = [0x67452301, 0xefcdab89, 0x98badcfe, 0x10325476];
  for (let start = 0; start < blocks.byteLength; start += 64) {
    let words = digest;
    for (const [step, sine] of SINES.entries()) {
      const [a, b, c, d] = words;
      const [mixed, word] = mix(step, words);
      // `word` may pass 15 and wraps around: step 20 gives 101, which reads word 5.
      const sum = (a + mixed + sine + blocks.getUint32(start + (word % 16) * 4, true)) | 0;
      // Each 16 steps share a row of four shifts: step 21 takes entry 5, which is 9.
      const shift = SHIFTS[(step >> 4) * 4 + (step % 4)]!;
      words = [d, (b + ((sum << shift) | (sum >>> (32 - shift)))) | 0, b, c];
    }
    // These sums may exceed 32 bits; the bit operators and `setUint32` drop the excess.
    digest = [digest[0] + words[0], digest[1] + words[1], digest[2] + words[2], digest[3] + words[3]];
  }
  const result = new DataView(new ArrayBuffer(16));
  for (const [place, word] of digest.entries()) result.setUint32(place * 4, word, true);
  return new Uint8Array(result.buffer);
}
