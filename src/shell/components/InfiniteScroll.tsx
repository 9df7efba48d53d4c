import { useEffect, useRef, useState, type ReactNode, type UIEvent } from 'react';

import { IconButton } from '../../ui/icons/IconButton.tsx';
import { Loader } from '../../ui/notices/Loader.tsx';
import { useTexts } from '../core/texts/useTexts.ts';

import './infiniteScroll.css';

interface InfiniteScrollProps {
  /** Asks for the next entries: once for each arrival at the end. */
  onMore(): void;
  hasMore: boolean;
  /** In ms: how long a spinner takes the place of the button that asks for more. */
  overlayTime?: number;
  children: ReactNode;
}

const NEAR = 10;
const FADE_TIME = 1000;

/** A long list that grows as one reads on. */
export function InfiniteScroll({ onMore, hasMore, overlayTime = 0, children }: InfiniteScrollProps) {
  const t = useTexts();
  const wasAtEnd = useRef(false);
  const [overlay, setOverlay] = useState<'' | 'fade-in' | 'fade-out'>('');

  useEffect(() => {
    if (!overlay) return;
    const isFading = overlay === 'fade-out';
    const next = () => setOverlay(isFading ? '' : 'fade-out');
    const timer = setTimeout(next, isFading ? FADE_TIME : overlayTime);
    return () => clearTimeout(timer);
  }, [overlay, overlayTime]);

  const ask = () => {
    if (overlayTime && !overlay) setOverlay('fade-in');
    onMore();
  };
  const follow = ({ currentTarget: list }: UIEvent<HTMLElement>) => {
    const isAtEnd = list.scrollTop + list.clientHeight >= list.scrollHeight - NEAR;
    if (isAtEnd && !wasAtEnd.current) ask();
    wasAtEnd.current = isAtEnd;
  };
  return (
    <div className="infinite-scroll" onScroll={follow}>
      {children}
      {hasMore && overlay && (
        <div className={`infinite-scroll-overlay ${overlay}`}>
          <Loader size="small" />
        </div>
      )}
      {hasMore && !overlay && (
        <IconButton icon="navigation:expand_more" label={t('general.label.more')} onClick={ask} />
      )}
    </div>
  );
}
