import { useRef, useState, type PointerEvent, type ReactNode } from 'react';

import { Icon } from '../../../../ui/icons/Icon.tsx';

/** In px. A shorter way is a press that slipped. */
const SWIPE_FROM = 10;

interface SwipeRowProps {
  /** The row was dragged over half its width: to the right for yes, to the left for no. */
  onSwipe(isAccepted: boolean): void;
  children: ReactNode;
}

export function SwipeRow({ onSwipe, children }: SwipeRowProps) {
  const start = useRef<number>(undefined);
  const [offset, setOffset] = useState(0);

  function drag({ clientX, currentTarget, pointerId, buttons }: PointerEvent) {
    if (start.current === undefined || buttons === 0) return;
    const distance = clientX - start.current;
    if (offset === 0 && Math.abs(distance) < SWIPE_FROM) return;
    // From here on the row gets the pointer's events, and the button where the swipe began isn't pressed.
    currentTarget.setPointerCapture(pointerId);
    setOffset(distance);
  }

  function springBack() {
    start.current = undefined;
    setOffset(0);
  }

  function release({ currentTarget }: PointerEvent) {
    if (Math.abs(offset) > currentTarget.clientWidth / 2) onSwipe(offset > 0);
    springBack();
  }

  return (
    <div
      className="swipe-row"
      onPointerDown={({ clientX }) => (start.current = clientX)}
      onPointerMove={drag}
      onPointerUp={release}
      onPointerCancel={springBack}
    >
      {offset !== 0 && (
        <div className={offset > 0 ? 'swipe-accept' : 'swipe-denie'}>
          {offset > 0 ? <Icon name="check" className="check" /> : <Icon name="close" className="denie" />}
        </div>
      )}
      <div
        className="swipe-row-content"
        style={offset ? { translate: offset, transition: 'none' } : undefined}
      >
        {children}
      </div>
    </div>
  );
}
