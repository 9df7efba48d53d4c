import { useMouseSensor, useTouchSensor, type SensorAPI } from '@hello-pangea/dnd';
import { useMemo } from 'react';

/**
 * A row follows the finger up and down only as far as its list goes, also while the page scrolls: let go below, it takes the
 * last place. The library would put it back.
 */
const withinList = (api: SensorAPI): SensorAPI => ({
  ...api,
  tryGetLock(id, ...more) {
    const lock = api.tryGetLock(id, ...more);
    return (
      lock && {
        ...lock,
        fluidLift(start) {
          const row = document.querySelector(`[data-rfd-draggable-id="${CSS.escape(id)}"]`)!;
          const list = row.parentElement!;
          const { top, bottom } = row.getBoundingClientRect();
          const drag = lock.fluidLift(start);
          const life = new AbortController();
          let finger = start;
          const follow = () => {
            const edges = list.getBoundingClientRect();
            const highest = edges.top + start.y - top;
            const lowest = edges.bottom + start.y - bottom;
            drag.move({ x: finger.x, y: Math.max(highest, Math.min(finger.y, lowest)) });
          };
          addEventListener('scroll', follow, { capture: true, signal: life.signal });
          return {
            ...drag,
            move(point) {
              finger = point;
              follow();
            },
            drop(options) {
              life.abort();
              drag.drop(options);
            },
            cancel(options) {
              life.abort();
              drag.cancel(options);
            },
          };
        },
      }
    );
  },
});

export const useMouseWithinList = (api: SensorAPI) => useMouseSensor(useMemo(() => withinList(api), [api]));
export const useTouchWithinList = (api: SensorAPI) => useTouchSensor(useMemo(() => withinList(api), [api]));
