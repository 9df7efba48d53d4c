/** Larger pictures take longer to read and show no more codes. */
const WIDEST_PICTURE = 800;

const nextFrame = () => new Promise((resolve) => requestAnimationFrame(resolve));

/** Shows the camera that looks away from the person, until it sees a QR code or `signal` ends it. */
export async function readCode(video: HTMLVideoElement, signal: AbortSignal): Promise<string> {
  const [{ default: decodeQR }, stream] = await Promise.all([
    import('qr/decode.js'),
    navigator.mediaDevices.getUserMedia({ audio: false, video: { facingMode: 'environment' } }),
  ]);
  try {
    signal.throwIfAborted();
    video.srcObject = stream;
    await video.play();
    const canvas = document.createElement('canvas');
    const context = canvas.getContext('2d', { willReadFrequently: true })!;
    for (;;) {
      await nextFrame();
      signal.throwIfAborted();
      const { videoWidth, videoHeight } = video;
      if (videoWidth === 0) continue;
      const scale = Math.min(1, WIDEST_PICTURE / videoWidth);
      canvas.width = videoWidth * scale;
      canvas.height = videoHeight * scale;
      context.drawImage(video, 0, 0, canvas.width, canvas.height);
      try {
        return decodeQR(context.getImageData(0, 0, canvas.width, canvas.height));
      } catch {
        // This picture shows no code.
      }
    }
  } finally {
    for (const track of stream.getTracks()) track.stop();
  }
}
