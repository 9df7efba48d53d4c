import type { Object3D } from 'three';

import type { Assembly } from '../assembly.ts';
import { dispose } from '../dispose.ts';

/** The drawings of strokes or of labels: one on its part for each record, for as long as the record is listed. */
export function createMarks<
  Mark extends { id: number; parentMeshId: number },
  Drawing extends { group: Object3D },
>({ partTable }: Pick<Assembly, 'partTable'>, draw: (record: Mark) => Drawing) {
  const drawings = new Map<number, Drawing>();

  function match(records: readonly Mark[]): (Drawing & { record: Mark })[] {
    const listed = new Set(records.map(({ id }) => id));
    for (const [id, { group }] of drawings) {
      if (listed.has(id)) continue;
      dispose(group);
      drawings.delete(id);
    }
    return records.flatMap((record) => {
      const part = partTable.get(record.parentMeshId);
      if (!part) return [];
      const drawing = drawings.get(record.id) ?? draw(record);
      if (!drawing.group.parent) part.mesh.add(drawing.group);
      drawings.set(record.id, drawing);
      return { ...drawing, record };
    });
  }

  return { match };
}
