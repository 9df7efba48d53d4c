import { useEffect, useRef, useState, type CSSProperties } from 'react';

import { useLostAnswer } from '../../../../ui/notices/useLostAnswer.ts';
import { StoredSvg } from '../../../../ui/stored/StoredSvg.tsx';
import { useService } from '../../../app/useWidgets.ts';
import { createIcons } from './icons.ts';

import './svgAvatar.css';

interface SvgAvatarProps {
  /** The id of an SVG file. */
  id: string;
  className?: string;
  style?: CSSProperties;
}

/** In a frame the margin counts only when the root is named. */
const NEAR_THE_VIEW = { root: document, rootMargin: '300px' };

/** The icon of a product or a category. It fills its place, and is fetched when that comes near the view. */
export function SvgAvatar({ id, ...look }: SvgAvatarProps) {
  const icons = useService(createIcons);
  const place = useRef<HTMLSpanElement>(null);
  const [icon, setIcon] = useState<{ id: string; svg: string }>();
  const loseIcon = useLostAnswer();

  useEffect(() => {
    let isCurrent = true;
    const observer = new IntersectionObserver(async (entries) => {
      if (!entries.some(({ isIntersecting }) => isIntersecting)) return;
      observer.disconnect();
      const svg = await icons.textOf(id);
      if (!isCurrent) return;
      setIcon({ id, svg });
      if (!svg) loseIcon();
    }, NEAR_THE_VIEW);
    observer.observe(place.current!);
    return () => {
      isCurrent = false;
      observer.disconnect();
    };
  }, [icons, id, loseIcon]);

  return (
    <span ref={place} className="products-avatar">
      {icon?.id === id && <StoredSvg svg={icon.svg} {...look} />}
    </span>
  );
}
