import { useEffect, type ComponentProps, type ReactNode } from 'react';

import { FloatingActionBar } from '../../../../ui/bars/FloatingActionBar.tsx';
import { useSettling } from '../../../../ui/hooks/useSettling.ts';
import { useWindowSize } from '../../../../ui/hooks/useWindowSize.ts';
import { Icon } from '../../../../ui/icons/Icon.tsx';
import { useKit } from '../../../../ui/kit.ts';
import { useTexts } from '../../../app/useWidgets.ts';
import type { Fullscreen } from './useFullscreen.ts';

import './runPage.css';

const COMPACT_WIDTH = 1000;

interface RunPageProps {
  /** Changes with each step. */
  view: string;
  left: ReactNode;
  right: ReactNode;
  children: ReactNode;
}

/** A view of a run above its actions. */
export function RunPage({ view, left, right, children }: RunPageProps) {
  const { updateKeyFocus } = useKit();
  useEffect(updateKeyFocus);
  const { isSettling, onKeyDownCapture } = useSettling(view);
  return (
    <main className={`run-page ${isSettling ? 'is-settling' : ''}`} onKeyDownCapture={onKeyDownCapture}>
      <div className="run-sheet">{children}</div>
      <FloatingActionBar left={[left]} right={[right]} />
    </main>
  );
}

interface RunButtonProps extends ComponentProps<'button'> {
  text: string;
  icon?: string;
  isPrimary?: boolean;
  /** Only its icon stays in a small window; voice glasses press a button by its word. */
  isMinor?: boolean;
}

export function RunButton({ text, icon, isPrimary, isMinor, className = '', ...props }: RunButtonProps) {
  const { isVuzix, isHmt1 } = useKit();
  const isIcon = useWindowSize().width < COMPACT_WIDTH && isMinor && !isHmt1;
  return (
    <button
      type="button"
      {...props}
      className={`button ${isPrimary ? 'is-primary' : ''} ${isIcon ? 'is-icon' : ''} ${className}`}
      aria-label={text}
      title={isIcon ? text : undefined}
      autoFocus={isVuzix}
      vuzix-focus="true"
    >
      {icon && <Icon name={icon} />}
      {!isIcon && text}
    </button>
  );
}

export function FullscreenButton({ fullscreenEnabled, setFullscreen }: Fullscreen) {
  const t = useTexts();
  return (
    <RunButton
      isMinor
      icon={fullscreenEnabled ? 'fullscreen_exit' : 'fullscreen'}
      text={t('instructions.run.actions.fullscreen')}
      aria-pressed={fullscreenEnabled}
      onClick={() => setFullscreen(!fullscreenEnabled)}
    />
  );
}
