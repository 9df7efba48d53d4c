import { useEffect, useLayoutEffect, useRef, useState } from 'react';

import { useWidgets } from '../../app/useWidgets.ts';

/** What somebody has noted under `name` in the form of an editor, when a call or Back leads back to it. */
function useNote(name: string) {
  const { bookmarks, router } = useWidgets();
  const [left] = useState(() => {
    const { value } = { value: '', ...bookmarks.find(name)?.view };
    return router.isChosen() ? '' : value;
  });
  const [note] = useState(() => (value: string) => bookmarks.keep(name, { view: { value } }));
  return { left, note };
}

/** A part of a form that opens, such as a step. The one in which somebody was interrupted is open, and in sight. */
export function useFold<Part extends HTMLElement>(id: string) {
  const { left, note } = useNote('EDITOR part');
  const isBack = left === id;
  const [isOpen, setOpen] = useState(isBack);
  const part = useRef<Part>(null);
  useEffect(() => {
    if (isBack) part.current?.scrollIntoView({ block: 'nearest' });
  }, [isBack]);
  return {
    part,
    isOpen,
    toggle() {
      note(isOpen ? '' : id);
      setOpen(!isOpen);
    },
    /** Somebody goes on in this one, of several that are open. */
    onFocus: () => note(id),
  };
}

/** Whoever was interrupted goes on in the language in which they were writing. */
export function useFormLanguage(shown: string, codes: string[], choose: (code: string) => void): void {
  const { left, note } = useNote('EDITOR language');
  const wanted = useRef(left);
  useLayoutEffect(() => {
    if (!codes.includes(wanted.current)) return;
    if (wanted.current !== shown) choose(wanted.current);
    wanted.current = '';
  });
  useEffect(() => {
    note(shown);
  }, [note, shown]);
}
