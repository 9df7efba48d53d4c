import type { BoardStep, WhiteboardShape } from '../../../protocol/whiteboard.ts';

type Shapes = readonly WhiteboardShape[];

/** In ms. A line can be dead for so long before anybody notices. */
const LONGEST_DOUBT = 60_000;

export type OwnWork = ReturnType<typeof rememberOwnWork>;

/** What was drawn and undone here lately. When the line is lost, the others may not have heard of it. */
export function rememberOwnWork(now = Date.now) {
  const touched = new Map<WhiteboardShape, { isThere: boolean; at: number }>();

  return {
    note(before: Shapes, after: Shapes) {
      const [had, has] = [new Set(before), new Set(after)];
      for (const shape of new Set([...before, ...after])) {
        if (had.has(shape) === has.has(shape)) continue;
        touched.delete(shape);
        touched.set(shape, { isThere: has.has(shape), at: now() });
      }
    },
    lineLost() {
      for (const [shape, { at }] of touched) if (at < now() - LONGEST_DOUBT) touched.delete(shape);
    },
    /** The steps that make it good. They change nothing for whoever knows of it; what others undid since stays undone. */
    repeat: (shapes: Shapes): BoardStep[] =>
      [...touched].flatMap(([shape, { isThere }]): BoardStep[] => {
        if (shapes.includes(shape) !== isThere) return [];
        const draw: BoardStep = { message: 'DRAW', shape };
        return isThere ? [draw] : [draw, { message: 'UNDO' }];
      }),
  };
}
