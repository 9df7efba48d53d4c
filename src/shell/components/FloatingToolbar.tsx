import { useLayoutEffect, useRef, type ReactNode } from 'react';

import { wayOut } from '../../ui/dialogs/leaveDialog.ts';
import { IconButton } from '../../ui/icons/IconButton.tsx';
import { useTexts } from '../core/texts/useTexts.ts';

import './floatingToolbar.css';

interface FloatingToolbarProps {
  closeAction?(): void;
  noClose?: boolean;
  children: ReactNode;
}

/** A tool's buttons over its picture, with the way out as the last of them. */
export function FloatingToolbar({ closeAction, noClose = false, children }: FloatingToolbarProps) {
  const t = useTexts();
  if (!closeAction && !noClose) {
    throw new Error(
      'You must define "close-action" if you have not set the "no-close" attribute. Otherwise, use the "no-close" attribute to remove the close button.',
    );
  }
  return (
    <div className="floating-toolbar">
      {children}
      {!noClose && (
        <IconButton
          icon="navigation:close"
          label={t('general.button.close')}
          onClick={() => closeAction?.()}
          {...wayOut}
        />
      )}
    </div>
  );
}

interface FloatingToolbarMenuProps {
  isVisible: boolean;
  /** A selector of the button to line up with. */
  anchor?: string;
  children: ReactNode;
}

/** Further buttons above a `FloatingToolbar`, inside which it stands. */
export function FloatingToolbarMenu({ isVisible, anchor, children }: FloatingToolbarMenuProps) {
  const menu = useRef<HTMLDivElement>(null);

  useLayoutEffect(() => {
    const box = menu.current;
    const button = anchor && document.querySelector<HTMLElement>(anchor);
    if (!isVisible || !box || !button) return;
    Object.assign(box.style, { left: `${button.offsetLeft}px`, right: 'auto' });
    const beyond = box.getBoundingClientRect().right - window.innerWidth;
    if (beyond > 0) box.style.left = `${button.offsetLeft - beyond}px`;
  }, [isVisible, anchor]);

  return (
    isVisible && (
      <div ref={menu} className="floating-toolbar-menu">
        {children}
      </div>
    )
  );
}
