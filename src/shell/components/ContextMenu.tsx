import { useEffect, useLayoutEffect, useRef, useState } from 'react';
import { createPortal } from 'react-dom';

import { useTexts } from '../core/texts/useTexts.ts';
import { useShell } from '../core/useShell.ts';
import { placeMenu } from './placeMenu.ts';

import './contextMenu.css';

interface Request {
  x: number;
  y: number;
  selected: string;
  /** The field that takes the text, when there is some. */
  field: HTMLInputElement | HTMLTextAreaElement | null;
}

const hasValue = (target: EventTarget | null) =>
  target instanceof HTMLInputElement || target instanceof HTMLTextAreaElement ? target : null;

/** Copy and paste, where the program around the page has no menu of its own. */
export default function ContextMenu() {
  const { logger } = useShell();
  const t = useTexts();
  const menu = useRef<HTMLDivElement>(null);
  const [request, setRequest] = useState<Request | null>(null);

  useEffect(() => {
    const life = new AbortController();
    const hide = () => setRequest(null);
    const hideByKey = (event: KeyboardEvent) => {
      if (event.key !== 'Escape' || !menu.current) return;
      // A dialog below the menu stays open.
      event.stopPropagation();
      hide();
    };
    const open = async (event: MouseEvent) => {
      event.preventDefault();
      const { clientX: x, clientY: y, target } = event;
      const selected = getSelection()?.toString() ?? '';
      const text = await navigator.clipboard.readText().catch(() => '');
      if (!life.signal.aborted) setRequest({ x, y, selected, field: text ? hasValue(target) : null });
    };
    document.addEventListener('contextmenu', (event) => void open(event), life);
    document.addEventListener('click', hide, life);
    window.addEventListener('keydown', hideByKey, { signal: life.signal, capture: true });
    window.addEventListener('resize', hide, life);
    return () => life.abort();
  }, []);

  useLayoutEffect(() => {
    const element = menu.current;
    if (!request || !element) return;
    const { offsetWidth: width, offsetHeight: height } = element;
    const { left, top } = placeMenu(request, { width, height }, document.body.getBoundingClientRect());
    Object.assign(element.style, { left: `${left}px`, top: `${top}px` });
  }, [request]);

  if (!request) return null;
  const { field, selected } = request;

  const copy = () => navigator.clipboard.writeText(selected).catch(logger.error);
  const paste = async () => {
    const text = await navigator.clipboard.readText().catch(() => '');
    if (!field || !text) return;
    field.focus();
    // As if somebody typed it: in place of what is selected, and Undo takes it back.
    document.execCommand('insertText', false, text);
  };
  // An open dialog hides from screen readers all that stood in the page before it.
  return createPortal(
    <div ref={menu} className="context-menu is-visible" role="menu">
      <button type="button" role="menuitem" disabled={!selected} onClick={() => void copy()}>
        {t('general.button.copy')}
      </button>
      <button type="button" role="menuitem" disabled={!field} onClick={() => void paste()}>
        {t('general.button.paste')}
      </button>
    </div>,
    document.body,
  );
}
