import { useEffect, useRef, useState, type PointerEvent } from 'react';

const REVEALED = 56;

/** Moves an element aside by finger, as far as the button behind it is wide. Less than that and it returns. */
export function useSwipe(isActive: boolean) {
  const element = useRef<HTMLDivElement>(null);
  const start = useRef<number | null>(null);
  const [offset, setOffset] = useState(0);
  const [isRevealed, setRevealed] = useState(false);

  const settle = (isOpen: boolean) => {
    start.current = null;
    setRevealed(isOpen);
    setOffset(isOpen ? REVEALED : 0);
  };

  useEffect(() => {
    if (!isRevealed) return;
    const closeFromOutside = ({ target }: Event) => {
      if (element.current?.parentElement?.contains(target as Node)) return;
      setRevealed(false);
      setOffset(0);
    };
    document.addEventListener('pointerdown', closeFromOutside);
    return () => document.removeEventListener('pointerdown', closeFromOutside);
  }, [isRevealed]);

  const release = () => {
    if (start.current !== null) settle(offset >= REVEALED);
  };
  const handlers = {
    onPointerDown({ clientX }: PointerEvent) {
      if (isRevealed) settle(false);
      else start.current = clientX;
    },
    onPointerMove({ clientX }: PointerEvent) {
      if (start.current === null) return;
      setOffset(Math.min(REVEALED, Math.max(0, start.current - clientX)));
    },
    onPointerUp: release,
    onPointerLeave: release,
    onPointerCancel: release,
  };
  return { element, offset, isRevealed, handlers: isActive ? handlers : {} };
}
