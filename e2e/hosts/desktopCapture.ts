import { inEveryFrame } from './standIn.ts';

/**
 * Documented behaviour of Electron's `desktopCapturer`: two screens and some windows, the program's own among them. Each
 * is captured as a moving picture of 1280 x 720.
 */
export const desktopCapture = inEveryFrame(() => {
  const sources = () => [
    { id: 'screen:0:0', name: 'Screen 1' },
    { id: 'screen:1:0', name: 'Screen 2' },
    { id: 'window:11:0', name: 'StatusIndicator' },
    { id: 'window:12:0', name: 'Wiring diagram of the press in hall 3' },
    { id: 'window:13:0', name: parent.document.title },
  ];

  function picture(width: number, height: number) {
    const canvas = Object.assign(document.createElement('canvas'), { width, height });
    const context = canvas.getContext('2d')!;
    const paint = () =>
      Object.assign(context, { fillStyle: `hsl(${Date.now() % 360} 40% 40%)` }).fillRect(0, 0, width, height);
    paint();
    return Object.assign(canvas, { paint });
  }

  const capture = navigator.mediaDevices?.getUserMedia.bind(navigator.mediaDevices);
  async function getUserMedia(constraints: {
    video?: MediaTrackConstraints & { mandatory?: Record<string, unknown> };
  }) {
    const { chromeMediaSource, chromeMediaSourceId } = constraints.video?.mandatory ?? {};
    if (chromeMediaSource !== 'desktop') return capture(constraints);
    if (!sources().some(({ id }) => id === chromeMediaSourceId))
      throw new DOMException('', 'NotReadableError');
    const canvas = picture(1280, 720);
    setInterval(canvas.paint, 100);
    return canvas.captureStream();
  }
  if (navigator.mediaDevices) Object.assign(navigator.mediaDevices, { getUserMedia });
  if (window !== top) return;

  window.desktopModules.electron.desktopCapturer = {
    getSources: async ({ types, fetchWindowIcons }: { types: string[]; fetchWindowIcons?: boolean }) =>
      sources()
        .filter(({ id }) => types.some((type) => id.startsWith(type)))
        .map((source) => ({
          ...source,
          thumbnail: picture(150, 84),
          appIcon: fetchWindowIcons && source.id.startsWith('window') ? picture(32, 32) : null,
        })),
  };
});
