import { strToU8, zipSync } from 'fflate';
import { BoxGeometry, BufferGeometry } from 'three';

import { LABEL_SEPARATOR } from '../../../../protocol/cadModels.ts';

export interface Block {
  name?: string;
  groups?: string[];
  size?: [number, number, number];
  at?: [number, number, number];
  color?: [number, number, number];
  opacity?: number;
  /** It is in the index, but its geometry is not in the archive. */
  isDropped?: boolean;
}

export const labelOf = (...groups: string[]) => ['#', ...groups].join(LABEL_SEPARATOR);

/** A mesh archive of cuboids, with its index under this name. */
export function archiveOf(indexName: string, blocks: Block[]) {
  const entries: Record<string, unknown> = {};
  const index = blocks.map((block, number) => {
    const { name = '', groups = [], color = [0.5, 0.5, 0.5], opacity = 0 } = block;
    const { size = [400, 400, 400], at = [0, 0, 0] } = block;
    const geometry = new BufferGeometry().copy(new BoxGeometry(...size).translate(...at));
    if (!block.isDropped) entries[`part${number}`] = geometry.toJSON();
    return [number, [`part${number}`, color, name, 0, 30, opacity, 0, 0, 0, 0, labelOf(...groups)]];
  });
  entries[indexName] = Object.fromEntries(index);
  const files = Object.entries(entries).map(([name, content], place) => [
    `${name}.json`,
    // Stored and deflated entries take turns.
    [strToU8(JSON.stringify(content)), { level: place % 2 ? 0 : 6 }],
  ]);
  return new Blob([zipSync(Object.fromEntries(files))]);
}
