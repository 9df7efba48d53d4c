import {
  useCallback,
  useEffect,
  useId,
  useRef,
  useState,
  type KeyboardEvent,
  type MouseEvent,
  type ReactNode,
} from 'react';
import { createPortal } from 'react-dom';

import { catchFocus } from '../hooks/usePageFocus.ts';
import { isComposing } from '../inputs/isComposing.ts';
import { useKit } from '../kit.ts';
import { SetModal } from './setModal.ts';
import { TitleId } from './titleId.ts';
import { useFocusInside } from './useFocusInside.ts';
import { useOpener } from './useOpener.ts';

import './dialogPaper.css';
import './plainWindow.css';

export type CloseReason = 'escapeKeyDown' | 'backdropClick';

export interface WindowProps {
  fullScreen?: boolean;
  /** Another window lies above it, and has the focus. */
  isCovered?: boolean;
  /** It makes room for the page below, and comes back as it was. */
  isAside?: boolean;
  /** The person wants to leave; the window stays as long as it is drawn. */
  onClose(reason: CloseReason): void;
  children: ReactNode;
}

/**
 * Looks and behaves like `DialogWindow`, without the weight of MUI.
 * It keeps the focus by itself: `showModal` would lay it above the toasts.
 */
export function PlainWindow({ fullScreen, isAside = false, onClose, children }: WindowProps) {
  const { updateKeyFocus } = useKit();
  const titleId = useId();
  const paper = useRef<HTMLDialogElement>(null);
  // Before the content is drawn, which may take the focus by itself.
  const opener = useOpener();
  const [isModal, setModal] = useState(true);
  const isBeside = useRef(false);
  useFocusInside(paper, opener, isBeside);

  const shareScreen = useCallback((isModal: boolean) => {
    isBeside.current = !isModal;
    setModal(isModal);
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
    onClose('escapeKeyDown');
  }

  // A press beside the window must not take the focus out of it.
  const keepFocus = (event: MouseEvent) => event.preventDefault();

  return createPortal(
    <div
      id={isModal && !isAside ? 'presentation-modal' : undefined}
      className="plain-window"
      inert={isAside}
      role="presentation"
      onKeyDown={pressKey}
    >
      <div
        className="plain-window-backdrop"
        role="presentation"
        onMouseDown={keepFocus}
        onClick={() => onClose('backdropClick')}
      />
      <dialog
        ref={paper}
        open
        className={fullScreen ? 'dialog-paper is-full-screen' : 'dialog-paper'}
        aria-modal={isModal && !isAside}
        aria-labelledby={titleId}
        tabIndex={-1}
      >
        <TitleId value={titleId}>
          <SetModal value={shareScreen}>{children}</SetModal>
        </TitleId>
      </dialog>
    </div>,
    document.body,
  );
}
