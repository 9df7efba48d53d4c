import { fieldsOf } from '../../../../shared/checks/fieldsOf.ts';
import { isNumber } from '../../../../shared/checks/isNumber.ts';
import type { Broadcasts } from '../../../core/broadcasts.ts';

const MARKER_LIFE = 1500;

/** Marks the spots that other members point at, over the model. */
export function showPointers(broadcasts: Broadcasts, container: HTMLElement, signal: AbortSignal) {
  /** `radius` is a share of the window's height. */
  function mark(className: string, [x, y]: unknown[], radius: number, look: Partial<CSSStyleDeclaration>) {
    if (!isNumber(x) || !isNumber(y)) return;
    const whole = x > 1 || y > 1 ? 100 : 1;
    const marker = Object.assign(document.createElement('div'), { className });
    Object.assign(marker.style, look, {
      top: `${(innerHeight * y) / whole - radius * innerHeight}px`,
      left: `${(innerWidth * x) / whole - radius * innerHeight}px`,
    });
    container.append(marker);
    setTimeout(() => marker.remove(), MARKER_LIFE);
  }

  broadcasts.on(
    'pointer:point',
    ({ percentX, percentY, color }) => {
      if (!color) return;
      const backgroundColor = `rgba(${color.r}, ${color.g}, ${color.b}, ${color.a})`;
      mark('pulsatingPointer', [percentX, percentY], 0.075, { backgroundColor });
    },
    { signal },
  );
  broadcasts.on(
    'conference:point',
    (content) => {
      const { x, y, color } = fieldsOf(fieldsOf(content).pointer);
      if (typeof color === 'string')
        mark('reactPulsatingPointer', [x, y], 0.06, { border: `8px solid ${color}` });
    },
    { signal },
  );
}
