import { useEffect, useRef } from 'react';

/** Quiet speech shall already move the bar. */
const GAIN = 6;

/** A bar that moves with the voice. */
export function MicrophoneLevel({ stream }: { stream: MediaStream }) {
  const bar = useRef<HTMLDivElement>(null);

  useEffect(() => {
    const context = new AudioContext();
    const analyser = context.createAnalyser();
    context.createMediaStreamSource(stream).connect(analyser);
    const samples = new Float32Array(analyser.fftSize);
    let frame = requestAnimationFrame(function draw() {
      analyser.getFloatTimeDomainData(samples);
      const loudness = Math.sqrt(samples.reduce((sum, sample) => sum + sample * sample, 0) / samples.length);
      if (bar.current) bar.current.style.scale = `${Math.min(1, loudness * GAIN)} 1`;
      frame = requestAnimationFrame(draw);
    });
    // Some browsers keep sound still until something has been pressed.
    const wake = () => void context.resume();
    window.addEventListener('click', wake, { once: true });
    return () => {
      window.removeEventListener('click', wake);
      cancelAnimationFrame(frame);
      void context.close();
    };
  }, [stream]);

  return (
    <div className="microphone-level" aria-hidden>
      <div ref={bar} />
    </div>
  );
}
