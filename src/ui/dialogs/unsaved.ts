import { createContext, use, useEffect } from 'react';

/** With this function the content of a window says whether something would be lost with it. */
export const SetUnsaved = createContext<(isUnsaved: boolean) => void>(() => {});

/** The window asks before it closes, and a call or another window only puts it aside, as long as this holds. */
export function useUnsaved(isUnsaved: boolean): void {
  const set = use(SetUnsaved);
  useEffect(() => {
    set(isUnsaved);
    return () => set(false);
  }, [set, isUnsaved]);
}
