import { useLayoutEffect, useRef } from 'react';

import { useValue } from '../../../ui/hooks/useValue.ts';
import { Icon } from '../../../ui/icons/Icon.tsx';
import { placeToast } from '../../../ui/notices/placeToast.ts';
import { News } from '../../components/News.tsx';
import type { ShownToast } from '../../core/overlays/toast.ts';
import { useTexts } from '../../core/texts/useTexts.ts';
import { useShell } from '../../core/useShell.ts';

import '../../../ui/notices/notice.css';
import './toast.css';

const looks = { info: 'is-info', warn: 'is-warning', error: 'is-error', success: 'is-success' };

/** Where the current toast stands. */
export function ToastHost() {
  const { toast } = useShell();
  const t = useTexts();
  const shown = useValue(toast.current);
  return (
    <News aria-live={shown?.type === 'error' ? 'assertive' : 'polite'}>
      {shown && <Message key={shown.id} toast={shown} text={t(shown.text)} onPress={toast.fadeOut} />}
    </News>
  );
}

function Message({ toast, text, onPress }: { toast: ShownToast; text: string; onPress(): void }) {
  const element = useRef<HTMLButtonElement>(null);
  const { vertical, horizontal } = toast.position ?? { vertical: 'bottom', horizontal: 'center' };
  // A new page below has other buttons, so the toast doesn't wait for the next look at them.
  useValue(useShell().router.current);
  useLayoutEffect(() => placeToast(element.current!, { edge: vertical, anchor: toast.anchor }));

  const classes = [
    'notice toast appears',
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
