import {
  use,
  useCallback,
  useEffect,
  useId,
  useLayoutEffect,
  useRef,
  useState,
  type ComponentProps,
  type KeyboardEvent,
  type MouseEvent,
} from 'react';
import { createPortal } from 'react-dom';

import { catchFocus } from '../hooks/usePageFocus.ts';
import { isComposing } from '../inputs/isComposing.ts';
import { useKit } from '../kit.ts';
import { hideBelow } from './hideBelow.ts';
import { LastLine } from './lastLine.ts';
import { SetModal } from './setModal.ts';
import { textId, TitleId } from './titleId.ts';
import { useFocusInside } from './useFocusInside.ts';
import { useOpener } from './useOpener.ts';

import './dialogWindow.css';

export type CloseReason = 'escapeKeyDown' | 'backdropClick';

interface DialogWindowProps extends Omit<ComponentProps<'div'>, 'onClose'> {
  fullScreen?: boolean;
  /** Hides the window while the page below is needed. Its content stays. */
  isAside?: boolean;
  /** Takes half of the screen, and leaves the other to the page, which stays in use. */
  isBeside?: boolean;
  /** The person wants to leave; the window stays as long as it is drawn. Without it only its buttons end it. */
  onClose?(reason: CloseReason): void;
}

const hasScrollbar = () => innerWidth > document.documentElement.clientWidth;

/** How many open windows keep the place of the page's scrollbar: they may close in any order. */
let keepers = 0;

/** A page that loses its scrollbar to a window would jump aside. */
function useScrollbarPlace() {
  const [isNeeded] = useState(hasScrollbar);
  useLayoutEffect(() => {
    if (!isNeeded) return undefined;
    const { style } = document.documentElement;
    keepers++;
    style.scrollbarGutter = 'stable';
    return () => {
      if (--keepers === 0) style.scrollbarGutter = '';
    };
  }, [isNeeded]);
}

/**
 * The window of every dialog, open as long as it is drawn.
 * It keeps the focus by itself: `showModal` would lay it above the toasts.
 */
export function DialogWindow({
  id = 'presentation-modal',
  className = '',
  fullScreen,
  isAside = false,
  isBeside = false,
  onClose,
  children,
  ...props
}: DialogWindowProps) {
  const { updateKeyFocus } = useKit();
  const titleId = useId();
  const paper = useRef<HTMLDialogElement>(null);
  // The opener is noted before the content is drawn, which may take the focus by itself.
  const opener = useOpener();
  const [isShared, setShared] = useState(false);
  const isModal = !isShared && !isAside && !isBeside;
  const sharesScreen = useRef(false);
  useEffect(() => (isModal ? hideBelow(paper.current!.parentElement!) : undefined), [isModal]);
  useFocusInside(paper, opener, sharesScreen);
  useScrollbarPlace();

  const shareScreen = useCallback((isModal: boolean) => {
    sharesScreen.current = !isModal;
    setShared(!isModal);
  }, []);

  useEffect(() => {
    updateKeyFocus();
    return () => {
      catchFocus();
      updateKeyFocus();
    };
  }, [updateKeyFocus]);

  // A window that is hidden loses the focus.
  useEffect(() => (isAside ? () => paper.current?.focus() : undefined), [isAside]);

  function pressKey(event: KeyboardEvent) {
    if (event.key !== 'Escape' || isComposing(event.nativeEvent)) return;
    event.stopPropagation();
    onClose?.('escapeKeyDown');
  }

  // A press beside the window must not take the focus out of it.
  const keepFocus = (event: MouseEvent) => event.preventDefault();

  return createPortal(
    <div
      id={isModal ? id : undefined}
      className={`dialog-window ${className}`}
      // Not a class: a tool that divides the screen by itself adds its own, which a new list of classes would take away.
      data-beside={isBeside || undefined}
      inert={isAside}
      role="presentation"
      onKeyDown={pressKey}
      {...props}
    >
      <div
        className="dialog-backdrop"
        role="presentation"
        onMouseDown={keepFocus}
        onClick={() => onClose?.('backdropClick')}
      />
      <dialog
        ref={paper}
        open
        className={fullScreen ? 'dialog-paper is-full-screen' : 'dialog-paper'}
        aria-modal={isModal}
        aria-labelledby={titleId}
        aria-describedby={textId(titleId)}
        tabIndex={-1}
      >
        <TitleId value={titleId}>
          <SetModal value={shareScreen}>{children}</SetModal>
        </TitleId>
        {isModal && use(LastLine)}
      </dialog>
    </div>,
    document.body,
  );
}
