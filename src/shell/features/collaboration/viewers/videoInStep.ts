import type { VideoPlaybackState } from '../../../../protocol/viewers.ts';
import { followPresses } from '../../../../shared/presses.ts';
import type { Shell } from '../../../core/shell.ts';
import { keepInStep, type StepNeeds } from './inStep.ts';
import { isNewPlayback, latenessOf, readPlayback } from './rules.ts';
import type { Viewing } from './syncService.ts';

/** In seconds. Without a place to start from, phones show no picture before playing. */
export const FIRST_FRAME = 0.1;

type Needs = StepNeeds & Pick<Shell, 'logger' | 'platform'>;

/** Keeps play, pause and position of a video in step. */
export function keepVideoInStep(
  needs: Needs,
  viewing: Viewing,
  video: HTMLVideoElement,
  signal: AbortSignal,
) {
  const { broadcasts, logger, platform } = needs;
  let local: VideoPlaybackState = { timestamp: FIRST_FRAME, state: 'pause' };
  let shared: VideoPlaybackState | undefined;
  let lastRemoteUpdate = 0;

  // A video that broke off stands where it did.
  const hasLoaded = () => video.readyState >= HTMLMediaElement.HAVE_METADATA && !video.error;

  const read = (isPlaying = !video.paused): VideoPlaybackState => ({
    timestamp: video.currentTime,
    state: isPlaying ? 'play' : 'pause',
  });

  function share(playback: VideoPlaybackState, lateness = 0) {
    shared = playback;
    lastRemoteUpdate = performance.now() - lateness;
  }

  function take(data: unknown) {
    const playback = readPlayback(data);
    if (playback) share(playback, latenessOf(data));
    return playback !== undefined;
  }

  /** Another member began it. Safari then plays it only in silence, until the next press. */
  async function begin() {
    try {
      await video.play();
    } catch (error) {
      logger.warn(error);
      if (!(error instanceof DOMException) || error.name !== 'NotAllowedError' || video.muted) return;
      video.muted = true;
      const pressed = new AbortController();
      const unmute = () => {
        pressed.abort();
        // The press may be on the player's own button for the sound, which turns it round first.
        setTimeout(() => (video.muted = false));
      };
      followPresses(window, unmute, pressed.signal);
      video.play().catch(logger.warn);
    }
  }

  /** Where the others are by now. The video here may stand behind them, on a slow line or in a hidden page. */
  function sharedNow({ timestamp, state } = shared ?? local): VideoPlaybackState {
    if (state === 'pause') return { timestamp, state };
    const now = timestamp + (performance.now() - lastRemoteUpdate) / 1000;
    // Played at its end, it would begin anew.
    return now >= video.duration ? { timestamp: video.duration, state: 'pause' } : { timestamp: now, state };
  }

  function showShared() {
    if (!shared || !hasLoaded()) return;
    const now = sharedNow();
    const isPlaying = now.state === 'play';
    // Who is there already doesn't see it jump.
    if (isNewPlayback(read(), now)) video.currentTime = now.timestamp;
    // On a slow line the video reports this move late, and it must not pass for the person's own.
    local = read(isPlaying);
    if (isPlaying) void begin();
    else video.pause();
  }

  // The position is read as the message leaves, or the others would run half a second behind.
  const report = () => step.report(() => ({ ...local, timestamp: video.currentTime }));

  function checkLocalChange(isPlaying?: boolean) {
    if (step.isUpdating()) return;
    const now = read(isPlaying);
    const isNew = isNewPlayback(local, now);
    local = now;
    if (!isNew || !step.isSyncOn()) return;
    share(now);
    // The end is nobody's wish to stop: on a slower line the others still see the rest.
    if (video.ended) return;
    step.moved();
    report();
  }

  // A video that still loads doesn't know where it ends.
  const tell = (delay?: number) => void (shared && hasLoaded() && step.report(() => sharedNow(), delay));
  const follower = { take, showShared, tell, onSwitchedOn: tell };
  const step = keepInStep(needs, { ...viewing, topic: 'videosession' }, follower, signal);
  const on = (event: keyof HTMLVideoElementEventMap, listener: () => void) =>
    video.addEventListener(event, listener, { signal });

  on('loadedmetadata', () => shared && step.follow());
  on('timeupdate', () => {
    if (!video.seeking && !video.paused) local = { ...local, timestamp: video.currentTime };
  });
  on('seeking', () => checkLocalChange());
  // A browser that refuses to play raises neither event, and so doesn't stop the video for the others. Nor does one that
  // stops it behind another window: whoever comes back sees what the others see.
  for (const event of ['pause', 'play'] as const)
    on(event, () => document.hidden || step.whenFree(checkLocalChange));
  document.addEventListener('visibilitychange', () => document.hidden || step.follow(), { signal });
  if (platform.iOS || platform.android) {
    for (const event of ['play', 'playing'] as const) on(event, () => checkLocalChange(true));
  }
  if (platform.iOSApp) {
    on('volumechange', () => broadcasts.send('conference:audio:reconnect', step.isSyncOn()));
    video.muted = true;
  }
}
