import type { Point } from '../../../../protocol/whiteboard.ts';
import type { Shell } from '../../../core/shell.ts';
import { createPointer } from '../pointer/pointerService.ts';
import type { CallVideos } from '../pointer/rules.ts';
import { createMagnifier } from './magnifier.ts';
import { letterbox, videoSettings } from './rules.ts';

const RETRY = 500;

type Needs = Pick<Shell, 'broadcasts' | 'callControl' | 'platform' | 'service'>;

/** Copies the call's picture into a canvas over it, frame by frame, where it can be zoomed and pointed at. */
export function zoomVideo(shell: Needs, canvas: HTMLCanvasElement, videos: CallVideos, signal: AbortSignal) {
  const { broadcasts, callControl, platform } = shell;
  const pointer = shell.service(createPointer);
  const magnifier = createMagnifier(canvas, point, signal);
  let drawn: HTMLVideoElement | null = null;
  let loop: { timer: ReturnType<typeof setInterval>; pause: number } | undefined;

  function point({ x, y }: Point) {
    const pointerData = { percentX: x, percentY: y, color: pointer.getPointerColor() };
    magnifier.addRing(pointerData);
    pointer.sendPoint(pointerData);
  }

  function settingsOf(video: HTMLVideoElement) {
    const [track] = video.srcObject instanceof MediaStream ? video.srcObject.getVideoTracks() : [];
    const isHeld = video === videos.local && (platform.isPhoneApp || platform.android);
    const isLandscape = isHeld ? Math.abs(window.orientation) === 90 : undefined;
    const shown = { width: video.videoWidth, height: video.videoHeight };
    return track && videoSettings(track.getSettings(), shown, isLandscape);
  }

  function place(video: HTMLVideoElement) {
    const box = video.getBoundingClientRect();
    const { left, top, width, height } = letterbox(canvas, box);
    const placed = { left: box.left + scrollX + left, top: box.top + scrollY + top, width, height };
    for (const [side, value] of Object.entries(placed))
      canvas.style.setProperty(side, `${Math.round(value)}px`);
  }

  function tickEvery(pause: number) {
    if (loop?.pause === pause) return;
    clearInterval(loop?.timer);
    loop = { timer: setInterval(tick, pause), pause };
  }

  /** Draws one frame. Role, track, resolution and orientation may all have changed since the last one. */
  function tick() {
    const video = callControl.getRole() === 'sender' ? videos.local : videos.remote;
    const { width = 0, height = 0, frameRate = 0 } = (video && settingsOf(video)) ?? {};
    if (video !== drawn || width !== canvas.width || height !== canvas.height) {
      drawn = video;
      Object.assign(canvas, { width, height });
      magnifier.reset();
    }
    const hasPicture = video !== null && width > 0 && height > 0;
    canvas.hidden = !hasPicture;
    tickEvery(hasPicture ? 1000 / frameRate : RETRY);
    if (!hasPicture || video.paused || video.ended) return;
    place(video);
    magnifier.draw(video);
  }

  broadcasts.on('pointer:point', magnifier.addRing, { signal });
  broadcasts.on('callControl:changeRole', tick, { signal });
  broadcasts.on('callControl:INVITE:whiteboard', magnifier.reset, { signal });
  broadcasts.on('callControl:START:whiteboard', magnifier.reset, { signal });
  signal.addEventListener('abort', () => clearInterval(loop?.timer));
  tick();
}
