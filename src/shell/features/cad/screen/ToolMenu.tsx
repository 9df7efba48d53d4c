import { useEffect, useRef, useState, type KeyboardEvent, type ReactNode } from 'react';

import { ToolButton, type ToolButtonProps } from './ToolButton.tsx';

/** A button with a few choices below it. Any choice closes them. */
export function ToolMenu({ children, ...button }: ToolButtonProps & { children: ReactNode }) {
  const [isOpen, setOpen] = useState(false);
  const whole = useRef<HTMLDivElement>(null);

  useEffect(() => {
    if (!isOpen) return undefined;
    const life = new AbortController();
    const leave = ({ target }: Event) => {
      if (!(target instanceof Node && whole.current?.contains(target))) setOpen(false);
    };
    document.addEventListener('pointerdown', leave, life);
    document.addEventListener('focusin', leave, life);
    return () => life.abort();
  }, [isOpen]);

  function close() {
    setOpen(false);
    whole.current?.querySelector('button')?.focus();
  }

  const pressKey = ({ key }: KeyboardEvent) => key === 'Escape' && close();

  return (
    <div ref={whole} className="cad-menu" role="presentation" onKeyDown={pressKey}>
      <ToolButton {...button} aria-expanded={isOpen} onClick={() => setOpen(!isOpen)} />
      {isOpen && (
        <div className="cad-menu-choices cad-surface" role="presentation" onClick={close}>
          {children}
        </div>
      )}
    </div>
  );
}
