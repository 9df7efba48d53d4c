import { useLayoutEffect, useRef, useState, type CSSProperties } from 'react';

import { useCleaned } from './useCleaned.ts';

import './storedSvg.css';

const loadCleaner = async () => (await import('./sanitizeStoredSvg.ts')).sanitizeStoredSvg;

/** The attributes of a stored drawing that say how it fills its place. */
const FRAME = ['viewBox', 'preserveAspectRatio', 'width', 'height'];

interface StoredSvgProps {
  /** The file's text. Nothing shows while it holds no drawing. */
  svg: string;
  className?: string;
  style?: CSSProperties;
}

/** The only way a drawing that somebody stored comes on screen. It is an ornament: its name stands beside it. */
export function StoredSvg({ svg, className = '', style }: StoredSvgProps) {
  const [drawing, setDrawing] = useState<SVGSVGElement | null>(null);
  const frame = useRef<SVGSVGElement>(null);
  useCleaned(svg, loadCleaner, (clean) => setDrawing(clean));

  useLayoutEffect(() => {
    if (!drawing) return;
    // In a group, what the stored root says about paint holds for its shapes, and nothing of it for the page.
    const group = document.createElementNS('http://www.w3.org/2000/svg', 'g');
    for (const { name, value } of drawing.attributes) {
      if (!FRAME.includes(name)) group.setAttribute(name, value);
    }
    group.append(...drawing.cloneNode(true).childNodes);
    frame.current!.replaceChildren(group);
  }, [drawing]);

  if (!drawing) return null;
  const size = Object.fromEntries(FRAME.map((name) => [name, drawing.getAttribute(name) ?? undefined]));
  return <svg ref={frame} {...size} className={`stored-svg ${className}`} style={style} aria-hidden />;
}
