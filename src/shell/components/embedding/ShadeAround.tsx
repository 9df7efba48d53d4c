import { useEffect, useState } from 'react';
import { createPortal } from 'react-dom';

import './shadeAround.css';

const BACKDROPS = [
  '.dialog-window > .dialog-backdrop',
  '.viewer-modal > .MuiBackdrop-root',
  '.date-field-popup > .MuiBackdrop-root',
]
  .map((backdrop) => `body > ${backdrop}`)
  .join();

const topmostBackdrop = ({ contentDocument }: HTMLIFrameElement) =>
  contentDocument &&
  [...contentDocument.querySelectorAll<HTMLElement>(BACKDROPS)].findLast(
    (backdrop) => getComputedStyle(backdrop).display !== 'none',
  );

/** The window without the place of the frame. */
function aroundFrame(frame: HTMLIFrameElement): string {
  const { left, top, right, bottom } = frame.getBoundingClientRect();
  const corners = [left, top, right, top, right, bottom, left, bottom, left, top].map((edge) => `${edge}px`);
  const hole = corners.flatMap((x, place) => (place % 2 === 0 ? `${x} ${corners[place + 1]}` : []));
  return `polygon(evenodd, 0 0, 100% 0, 100% 100%, 0 100%, 0 0, ${hole.join(', ')})`;
}

/** A dialog that opens in the frame darkens the page around it, too. A press there is a press beside the dialog. */
export function ShadeAround({ frame }: { frame: HTMLIFrameElement }) {
  const [look, setLook] = useState<{ background: string; clipPath: string }>();
  useEffect(() => {
    const update = () => {
      const backdrop = topmostBackdrop(frame);
      const ground = backdrop && getComputedStyle(backdrop).backgroundColor;
      setLook(ground ? { background: ground, clipPath: aroundFrame(frame) } : undefined);
    };
    const observer = new MutationObserver(update);
    const sizes = new ResizeObserver(update);
    // The embedded app may load its page anew.
    const watch = () => {
      observer.disconnect();
      if (frame.contentDocument) observer.observe(frame.contentDocument.body, { childList: true });
      update();
    };
    frame.addEventListener('load', watch);
    sizes.observe(frame);
    watch();
    return () => {
      observer.disconnect();
      frame.removeEventListener('load', watch);
      sizes.disconnect();
    };
  }, [frame]);
  if (!look) return null;
  return createPortal(
    <div
      className="shade-around"
      role="presentation"
      style={look}
      // The focus stays in the dialog.
      onMouseDown={(event) => event.preventDefault()}
      onClick={() => topmostBackdrop(frame)?.click()}
    />,
    document.body,
  );
}
