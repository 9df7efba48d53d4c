/** Plays a stream louder than an element could, until `signal` ends. */
export function connectToSpeaker(stream: MediaStream, gain: number, signal: AbortSignal): void {
  // Chromium hands a call's sound to an audio context only while some element plays it.
  const element: HTMLAudioElement = Object.assign(new Audio(), {
    muted: true,
    autoplay: true,
    srcObject: stream,
  });
  let context = build();

  function build(): AudioContext {
    const built = new AudioContext();
    const louder = built.createGain();
    louder.gain.value = gain;
    built.createMediaStreamSource(stream).connect(louder).connect(built.destination);
    // The phone suspends it when the AR view takes the sound over, and never resumes it.
    built.addEventListener('statechange', function rebuild() {
      if (built.state !== 'suspended') return;
      built.removeEventListener('statechange', rebuild);
      void built.close();
      context = build();
    });
    return built;
  }

  signal.addEventListener('abort', () => {
    element.srcObject = null;
    void context.close();
  });
}
