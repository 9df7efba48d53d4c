import type { SyncData } from '../../../../protocol/viewers.ts';
import { onBackInCall } from '../../../core/call/backInCall.ts';
import type { Shell } from '../../../core/shell.ts';
import { sharedFileAddress, sourceOf, type Source } from '../sharedAddress.ts';
import { ageOf } from './rules.ts';
import type { Viewing } from './syncService.ts';

/** The prefix of the events between a viewer and its dialog. */
export type Topic = 'pdfViewer' | 'videosession';

declare module '../../../core/broadcasts.ts' {
  interface BroadcastMessages
    extends Record<`${Topic}:toggleSync`, void>, Record<`${Topic}:${'syncMode' | 'syncChanged'}`, boolean> {}
}

/** In ms. */
const syncTiming = { timeToFreeViewer: 200, timeToCheckSync: 500 };
/** In ms. A view that is so much older than the one here has waited for a line, and is ignored. */
const LONGEST_WAY = 2000;

/** The steps in which a document and a video differ. */
export interface Follower {
  /** Takes the data of a SYNC as the shared state; false when it is none. */
  take(data: unknown): boolean;
  showShared(): void;
  /** Reports the shared state, if there is one. */
  tell(delay?: number): void;
  onSwitchedOn?(): void;
}

export interface InStep {
  isSyncOn(): boolean;
  /** True while the viewer's own events come from showing the shared state. */
  isUpdating(): boolean;
  /** Looks for a move of this user. While the viewer still shows the shared state, it waits until that is done. */
  whenFree(look: () => void): void;
  /** Shows the shared state, if it is followed. */
  follow(): void;
  /** Has to be called when the person at this viewer has moved it. What they see is the shared state from now on. */
  moved(): void;
  /** Sends what `read` says once the viewer has come to rest. */
  report(read: () => SyncData, delay?: number): void;
}

export type StepNeeds = Pick<Shell, 'broadcasts' | 'line' | 'socket' | 'storage'>;

/** The source that the viewer loads; undefined when the sender named something that nobody may load. */
export function sourceFor(
  { auth, storage }: Pick<Shell, 'auth' | 'storage'>,
  { file, url, channel: { callID } }: Viewing,
): Source | undefined {
  const server = storage.data.credentials.hostname;
  const serviceToken = auth.isLoggedIn() ? null : auth.getServiceToken();
  if (url) return sourceOf(url, { server, callID, serviceToken });
  return file && { address: file.url || `${server}/api/files/get/${file._id}` };
}

/** Announces the sender's file, and keeps a viewer in step with the others until `signal` ends. */
export function keepInStep(
  needs: StepNeeds,
  { topic, file, channel }: Viewing & { topic: Topic },
  follower: Follower,
  signal: AbortSignal,
): InStep {
  const { broadcasts, storage } = needs;
  const { callID, heard } = channel;
  let isSyncOn = false;
  let maySend = false;
  let updating: ReturnType<typeof setTimeout> | undefined;
  let lookAgain: (() => void) | undefined;
  let pending: ReturnType<typeof setTimeout> | undefined;
  let lastSent = -Infinity;
  /** Whether this user made the last move of the shared state, and when it was made. */
  let lastMove = { isOwn: false, at: -Infinity };

  function switchSync(isOn: boolean) {
    clearTimeout(pending);
    isSyncOn = isOn && callID !== null;
    broadcasts.send(`${topic}:syncChanged`, isSyncOn);
  }

  function follow() {
    if (!isSyncOn) return;
    // A report that is about to be sent is outdated, and would only pull the others back.
    clearTimeout(pending);
    clearTimeout(updating);
    lookAgain = undefined;
    updating = setTimeout(() => {
      updating = undefined;
      lookAgain?.();
    }, syncTiming.timeToFreeViewer);
    follower.showShared();
  }

  function hear() {
    const { method, data, comesFirst } = heard.get() ?? {};
    if (method === 'INVITE') switchSync(true);
    const at = performance.now() - ageOf(data);
    if (method !== 'SYNC' || at < lastMove.at - LONGEST_WAY || !follower.take(data)) return;
    const hadMoved = lastMove.isOwn;
    lastMove = { isOwn: false, at };
    follow();
    // An answer to this user's move would take longer, so the two moves have crossed, and each side shows the other's
    // view. The one that comes first is sent again.
    const hasCrossed = hadMoved && performance.now() - lastSent < syncTiming.timeToCheckSync;
    if (isSyncOn && hasCrossed && comesFirst) follower.tell(0);
  }

  function toggleSync() {
    switchSync(!isSyncOn);
    follow();
    if (isSyncOn) follower.onSwitchedOn?.();
  }

  broadcasts.on(`${topic}:toggleSync`, toggleSync, { signal });
  broadcasts.on(`${topic}:syncMode`, () => (maySend = true), { signal });
  const stopHearing = heard.watch(hear);
  // A member who comes, or comes back, has missed the others' moves.
  for (const event of ['userJoined', 'userReconnected'] as const) {
    broadcasts.on(`callControl:${event}`, () => isSyncOn && follower.tell(), { signal });
  }
  // This user's last move may have gone into a dead line.
  onBackInCall(needs, () => isSyncOn && lastMove.isOwn && follower.tell(0), { signal });
  signal.addEventListener('abort', () => {
    stopHearing();
    clearTimeout(pending);
    clearTimeout(updating);
  });

  if (file && callID) {
    maySend = true;
    const url = sharedFileAddress(storage.data.credentials.hostname, callID, file);
    channel.send('INVITE', { url, fileID: file._id });
  }
  switchSync(true);
  hear();

  return {
    isSyncOn: () => isSyncOn,
    isUpdating: () => updating !== undefined,
    whenFree(look) {
      if (updating === undefined) look();
      else lookAgain = look;
    },
    follow,
    moved: () => void (lastMove = { isOwn: true, at: performance.now() }),
    report(read, delay = syncTiming.timeToCheckSync) {
      clearTimeout(pending);
      pending = setTimeout(() => {
        if (!maySend) return;
        lastSent = performance.now();
        channel.send('SYNC', read(), Math.round(lastSent - lastMove.at));
      }, delay);
    },
  };
}
