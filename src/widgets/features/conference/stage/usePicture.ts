import { useEffect, useState, type RefObject } from 'react';

import { useWidgets } from '../../../app/useWidgets.ts';
import { pictureBox, type Box } from './pictureGeometry.ts';

/**
 * The iOS app's video element. Its picture has a size only some time after `loadedmetadata`, and `render` tells when.
 */
type NativeVideo = HTMLVideoElement & { render?: Pick<EventTarget, `${'add' | 'remove'}EventListener`> };

/** The iOS app draws the picture itself, where this element stands in the shell's page. */
const nativeVideo = () => parent.document.querySelector<NativeVideo>('#iosrtc-video');

/**
 * The area of the native picture in the coordinates of this frame. If the element has no size, the picture has the
 * whole window.
 */
function areaOf(native: HTMLVideoElement): Box | undefined {
  const { left, top, width, height } = native.getBoundingClientRect();
  const frame = frameElement?.getBoundingClientRect() ?? { left: 0, top: 0 };
  return width && height ? { left: left - frame.left, top: top - frame.top, width, height } : undefined;
}

/** Where the picture lies on the stage before any zoom; nothing while there is none. */
export function usePicture(outputVideo: RefObject<HTMLVideoElement | null>): Box | undefined {
  const { platformService } = useWidgets();
  const [picture, setPicture] = useState<Box>();

  useEffect(() => {
    const own = outputVideo.current;
    if (!own) return;
    // In a browser on iOS that element is there too, and stays empty.
    const native = platformService.isIOSApp() ? nativeVideo() : null;
    const shown = native ?? own;
    let view: NativeVideo['render'];
    const follow = (next: typeof view) => {
      if (next === view) return;
      view?.removeEventListener('videoresize', measure);
      next?.addEventListener('videoresize', measure);
      view = next;
    };
    const measure = () => {
      // Another stream may have brought another `render`.
      follow(native?.render);
      const stage = { left: 0, top: 0, width: own.clientWidth, height: own.clientHeight };
      setPicture(pictureBox((native && areaOf(native)) ?? stage, shown.videoWidth / shown.videoHeight));
    };
    const life = new AbortController();
    for (const change of ['resize', 'loadedmetadata', 'emptied'])
      shown.addEventListener(change, measure, life);
    for (const change of ['resize', 'orientationchange']) addEventListener(change, measure, life);
    measure();
    return () => {
      life.abort();
      follow(undefined);
    };
  }, [outputVideo, platformService]);

  return picture;
}
