import { useEffect, useState } from 'react';

import { useShell } from '../core/useShell.ts';

/** Whether a 3D viewer runs in the call, this member's or another's. */
export function useIsViewerOpen(): boolean {
  const { broadcasts, callControl } = useShell();
  const [isOpen, setOpen] = useState(callControl.getIsCadViewerOpen);
  useEffect(() => {
    const life = new AbortController();
    const look = () => setOpen(callControl.getIsCadViewerOpen());
    broadcasts.on('cadViewer:started', look, life);
    broadcasts.on('cadViewer:stopped', look, life);
    return () => life.abort();
  }, [broadcasts, callControl]);
  return isOpen;
}
