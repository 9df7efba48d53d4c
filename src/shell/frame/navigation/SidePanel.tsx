import { Suspense, useEffect, useRef, useState, type ReactNode } from 'react';

import { focusedControl } from '../../../ui/dialogs/focusedControl.ts';
import { useValue } from '../../../ui/hooks/useValue.ts';
import { LateContent, Loading } from '../../../ui/notices/LateContent.tsx';
import { Place } from '../../components/Place.tsx';
import type { Panel } from '../../core/overlays/panels.ts';
import { useShell } from '../../core/useShell.ts';

import './sidePanel.css';

interface SidePanelProps {
  panel: Panel;
  label: string;
  children: ReactNode;
}

/** Slides over the page. Escape and a press beside it close it. */
export function SidePanel({ panel, label, children }: SidePanelProps) {
  const { lateCode, panels } = useShell();
  if (useValue(panels.open) !== panel) return null;

  const fail = (error: unknown) => {
    panels.close();
    lateCode.fail(error);
  };
  return (
    <>
      <div className="side-panel-backdrop" onClick={panels.close} aria-hidden="true" />
      <Sheet label={label} onClose={panels.close}>
        <LateContent close={panels.close} onError={fail}>
          <Suspense fallback={<Loading close={panels.close} />}>{children}</Suspense>
        </LateContent>
      </Sheet>
    </>
  );
}

function Sheet({ label, onClose, children }: { label: string; onClose(): void; children: ReactNode }) {
  const sheet = useRef<HTMLDialogElement>(null);

  useEffect(() => {
    const closeWithEscape = (event: KeyboardEvent) => event.key === 'Escape' && onClose();
    const element = sheet.current;
    element?.addEventListener('keydown', closeWithEscape);
    return () => element?.removeEventListener('keydown', closeWithEscape);
  }, [onClose]);

  // The focus is noted now, because an embedded screen loses it as soon as it is covered.
  const [opener] = useState(focusedControl);
  useEffect(() => {
    sheet.current?.focus();
    const giveBack = () => {
      // The focus goes back only if it isn't somewhere else by now.
      if (document.activeElement === document.body) opener?.focus();
    };
    // After a failure the page is covered a moment longer than the panel stands.
    return () => queueMicrotask(giveBack);
  }, [opener]);

  return (
    <dialog ref={sheet} open className="side-panel" aria-modal="true" aria-label={label} tabIndex={-1}>
      {children}
      <Place name="lastLine" />
    </dialog>
  );
}
