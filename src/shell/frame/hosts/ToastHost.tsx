import { useLayoutEffect, useRef } from 'react';

import { Icon } from '../../../ui/Icon.tsx';
import { useValue } from '../../../ui/useValue.ts';
import type { ShownToast } from '../../core/overlays/toast.ts';
import { useShell } from '../../core/useShell.ts';
import { useTexts } from '../../core/useTexts.ts';

import './toast.css';

const looks = { info: 'is-info', warn: 'is-warning', error: 'is-error', success: 'is-success' };

/** Where the current toast stands. It is always in the page, so that screen readers hear each new message. */
export function ToastHost() {
  const { toast } = useShell();
  const t = useTexts();
  const shown = useValue(toast.current);
  return (
    <output aria-live={shown?.type === 'error' ? 'assertive' : 'polite'}>
      {shown && <Message key={shown.id} toast={shown} text={t(shown.text)} onPress={toast.fadeOut} />}
    </output>
  );
}

function Message({ toast, text, onPress }: { toast: ShownToast; text: string; onPress(): void }) {
  const element = useRef<HTMLButtonElement>(null);
  const { vertical, horizontal } = toast.position ?? { vertical: 'bottom', horizontal: 'center' };

  // The anchor's lower edge takes the place of the window's.
  useLayoutEffect(() => {
    const anchor = toast.anchor && vertical === 'bottom' ? document.querySelector(toast.anchor) : null;
    if (!anchor || !element.current) return;
    const own = Number.parseFloat(getComputedStyle(element.current).bottom) || 0;
    element.current.style.bottom = `${window.innerHeight - anchor.getBoundingClientRect().bottom + own}px`;
  }, [toast.anchor, vertical]);

  const classes = [
    'toast',
    `position-${vertical}-${horizontal}`,
    toast.type && looks[toast.type],
    toast.isFading && 'fade-out',
  ];
  return (
    <button ref={element} type="button" className={classes.filter(Boolean).join(' ')} onClick={onPress}>
      {toast.icon && <Icon name={toast.icon} />}
      <span>{text}</span>
    </button>
  );
}
