import type { PointerData } from '../../../../protocol/pointer.ts';
import type { Shell } from '../../../core/shell.ts';
import { canvasPoint } from '../zoom/canvasPoint.ts';
import { createPointer } from './pointerService.ts';
import { bitmapFor, drawRing, pixelOf, type CallVideos, type Ring } from './rules.ts';

/** A ring shows for so many frames. */
const FRAMES = 35;
const RETRY = 500;

/** Draws everybody's points as rings on a canvas over the call's picture, and sends this member's. */
export function showRings(
  shell: Pick<Shell, 'broadcasts' | 'callControl' | 'service'>,
  canvas: HTMLCanvasElement,
  videos: CallVideos,
  signal: AbortSignal,
) {
  const { broadcasts, callControl } = shell;
  const pointer = shell.service(createPointer);
  const context = canvas.getContext('2d');
  let rings: (Omit<Ring, 'radius'> & { age: number })[] = [];
  let retry: ReturnType<typeof setTimeout> | undefined;
  let frame = 0;

  function resize() {
    clearTimeout(retry);
    const video = callControl.getRole() === 'sender' ? videos.local : videos.remote;
    if (!video?.videoWidth || !video.clientWidth) {
      retry = setTimeout(resize, RETRY);
      return;
    }
    const { videoWidth, videoHeight, clientWidth, clientHeight } = video;
    const bitmap = bitmapFor(
      { width: videoWidth, height: videoHeight },
      { width: clientWidth, height: clientHeight },
      { width: innerWidth, height: innerHeight },
    );
    const isWide = videoHeight / innerHeight < videoWidth / innerWidth;
    Object.assign(canvas, bitmap);
    canvas.style.width = isWide ? `${innerWidth}px` : 'auto';
    canvas.style.height = isWide ? 'auto' : `${innerHeight}px`;
  }

  function animate() {
    if (!context) return;
    const growth = Math.max(canvas.width, canvas.height) / 500;
    context.clearRect(0, 0, canvas.width, canvas.height);
    for (const ring of rings) {
      ring.age += 1;
      drawRing(context, { ...ring, radius: ring.age * growth }, FRAMES * growth);
    }
    rings = rings.filter(({ age }) => age < FRAMES);
    if (rings.length > 0) frame = requestAnimationFrame(animate);
  }

  function addRing({ percentX, percentY, color }: PointerData) {
    if (!canvas.width || !canvas.height) return;
    if (rings.length === 0) frame = requestAnimationFrame(animate);
    rings.push({ x: pixelOf(percentX, canvas.width), y: pixelOf(percentY, canvas.height), color, age: 0 });
  }

  function point(event: PointerEvent) {
    const { x, y } = canvasPoint(canvas, event, { width: 1, height: 1 });
    // A finger may be lifted beside the picture.
    if (![x, y].every((share) => share >= 0 && share <= 1)) return;
    const pointerData = { percentX: x, percentY: y, color: pointer.getPointerColor() };
    addRing(pointerData);
    pointer.sendPoint(pointerData);
  }

  const observer = new MutationObserver(resize);
  for (const video of [videos.local, videos.remote]) {
    if (!video) continue;
    observer.observe(video, { attributes: true, characterData: true });
    video.addEventListener('resize', resize, { signal });
  }
  for (const event of ['resize', 'orientationchange']) window.addEventListener(event, resize, { signal });
  broadcasts.on('sessionControl:videoConnected', resize, { signal });
  broadcasts.on('callControl:changeRole', resize, { signal });
  broadcasts.on('pointer:point', addRing, { signal });
  canvas.addEventListener('pointerup', point, { signal });
  signal.addEventListener('abort', () => {
    observer.disconnect();
    clearTimeout(retry);
    cancelAnimationFrame(frame);
  });
  resize();
}
