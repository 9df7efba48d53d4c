import { createHash } from 'node:crypto';

/** Named after its content, so that browsers keep it for good. */
export const fontFileName = (name: string, font: Buffer) =>
  `assets/${name}-${createHash('sha256').update(font).digest('hex').slice(0, 8)}.woff2`;

/** Pages that are shipped as files find a font from where they lie. */
export const rootFor = (page: string, base: string) =>
  base === './' ? '../'.repeat(page.split('/').length - 2) : base;
