import { useCallback, useState, type ReactNode } from 'react';

import './charts.css';

/** Where there is no layout to measure, charts are drawn this wide. */
const USUAL_WIDTH = 600;

export interface Tip {
  /** Where it points at, in px of the drawing. */
  x: number;
  y: number;
  content: ReactNode;
}

interface ChartBoxProps {
  /** Shown beside what is pointed at or has the focus; that itself carries the same words for those who can't see it. */
  tip(width: number): Tip | undefined;
  onLeave(): void;
  children(width: number): ReactNode;
}

/** Measures the room that a chart has, and shows its tool tip. */
export function ChartBox({ tip, onLeave, children }: ChartBoxProps) {
  const [width, setWidth] = useState(0);
  const measure = useCallback((box: HTMLDivElement) => {
    const look = () => setWidth(box.clientWidth || USUAL_WIDTH);
    const observer = new ResizeObserver(look);
    look();
    observer.observe(box);
    return () => observer.disconnect();
  }, []);
  const shown = width > 0 ? tip(width) : undefined;
  return (
    <div
      ref={measure}
      className="chart"
      role="presentation"
      onPointerLeave={onLeave}
      onBlur={onLeave}
      onKeyDown={({ key }) => key === 'Escape' && onLeave()}
    >
      {width > 0 && children(width)}
      {shown && (
        <div
          className="chart-tip"
          aria-hidden="true"
          style={{ left: shown.x, top: shown.y, translate: `${(-100 * shown.x) / width}% calc(-100% - 8px)` }}
        >
          {shown.content}
        </div>
      )}
    </div>
  );
}
