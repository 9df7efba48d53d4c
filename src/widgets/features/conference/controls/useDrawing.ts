import { useEffect, useState } from 'react';

import { drawings, findDrawing, type Drawing } from '../../../../ui/icons/findDrawing.ts';

/** The drawings that have come, so that an icon which returns doesn't blink. */
const loaded = new Map<string, Drawing>();

/** A drawing, `null` when there is none to be had, `undefined` while it loads. */
export function useDrawing(file = ''): Drawing | null | undefined {
  const [answer, setAnswer] = useState<{ file: string; drawing: Drawing | null }>();
  const isDrawn = file in drawings;
  useEffect(() => {
    if (!isDrawn || loaded.has(file)) return;
    let isWanted = true;
    void findDrawing(file).then((drawing) => {
      if (drawing) loaded.set(file, drawing);
      if (isWanted) setAnswer({ file, drawing: drawing ?? null });
    });
    return () => {
      isWanted = false;
    };
  }, [file, isDrawn]);
  if (!isDrawn) return null;
  return answer?.file === file ? answer.drawing : loaded.get(file);
}
