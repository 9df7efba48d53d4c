let awake: AudioContext | undefined;

/**
 * Has to be called in the press that begins a recording: Safari keeps all sound still that no press has started, unless
 * the page hears or sees something itself. The member who records may be muted.
 */
export function wakeSound(): void {
  awake ??= new AudioContext();
  void awake.resume();
}

/** The call's voices in one track, which stays the same when people come or go. Without any voice it is silent. */
export function createAudioMix() {
  const context = awake ?? new AudioContext();
  awake = undefined;
  const destination = context.createMediaStreamDestination();
  // With nothing connected the track delivers no sound at all, and a recorder waits for it.
  const silence = new ConstantSourceNode(context, { offset: 0 });
  silence.connect(destination);
  silence.start();
  let sources: MediaStreamAudioSourceNode[] = [];

  return {
    stream: destination.stream,
    setSources(streams: MediaStream[]): void {
      const wanted = streams.filter((stream) => stream.getAudioTracks().length > 0);
      const stays = (source: MediaStreamAudioSourceNode) => wanted.includes(source.mediaStream);
      for (const source of sources) if (!stays(source)) source.disconnect();
      sources = wanted.map(
        (stream) =>
          sources.find(({ mediaStream }) => mediaStream === stream) ??
          context.createMediaStreamSource(stream),
      );
      for (const source of sources) source.connect(destination);
    },
    close: (): void => void context.close(),
  };
}
