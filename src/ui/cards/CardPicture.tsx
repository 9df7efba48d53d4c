import { useEffect, useRef } from 'react';

/** A photo of several MB must not hold up what people wait for, so it loads late, and stops when its card goes. */
export function CardPicture({ src, className }: { src: string | undefined; className: string }) {
  const picture = useRef<HTMLImageElement>(null);
  useEffect(() => {
    const image = picture.current!;
    if (src) image.src = src;
    return () => image.removeAttribute('src');
  }, [src]);
  return <img ref={picture} className={className} alt="" loading="lazy" fetchPriority="low" />;
}
