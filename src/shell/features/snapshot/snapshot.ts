import { state } from '../../../shared/state.ts';
import { CLAIM_REFUSAL } from '../../core/call/claims.ts';
import type { Shell } from '../../core/shell.ts';
import { muteOwnPicture } from '../collaboration/ownPicture.ts';
import { snapshotAddress } from '../collaboration/sharedAddress.ts';
import { createStoreOnce } from '../collaboration/storeOnce.ts';
import { uploaderId } from '../collaboration/uploaderId.ts';
import { takeSnapshot } from './takeSnapshot.ts';

type Needs = Pick<
  Shell,
  | 'auth'
  | 'callControl'
  | 'http'
  | 'line'
  | 'logger'
  | 'ofSignIn'
  | 'platform'
  | 'sessionControl'
  | 'socket'
  | 'storage'
  | 'toast'
>;

type Progress = 'waiting' | 'noPicture' | 'sending' | 'failed';

/** A still of the call's video, and what can be done with it. `onDone` ends its dialog. */
export function createSnapshot(shell: Needs, onDone: () => void) {
  const { auth, callControl, http, logger, platform, socket, storage, toast } = shell;
  const shown = state<{ picture: string; progress: Progress }>({ picture: '', progress: 'waiting' });
  const report = (progress: Progress) => shown.set({ ...shown.get(), progress });
  let life = new AbortController();
  const storeOnce = createStoreOnce(shell);

  async function upload() {
    const body = {
      callID: callControl.getCallID(),
      socketID: socket.id,
      id: uploaderId(auth),
      data: shown.get().picture,
    };
    const { filename } = await http.call('POST /api/snapshots', { body, signal: life.signal });
    return snapshotAddress(storage.data.credentials.hostname, body.callID, filename);
  }

  async function attempt(failure: string, task: () => Promise<void>) {
    report('sending');
    try {
      await task();
    } catch (error) {
      // Call control has told of a refused claim.
      if (error === CLAIM_REFUSAL) return report('waiting');
      logger.error(failure, error);
      report('failed');
    }
  }

  async function share() {
    life.signal.throwIfAborted();
    const giveBack = muteOwnPicture(shell);
    if (giveBack) callControl.setAutomaticMute(true);
    let invitation: string;
    try {
      invitation = await upload();
    } catch (error) {
      giveBack?.();
      throw error;
    }
    onDone();
    callControl.startModule('whiteboard', { data: shown.get().picture, invitation });
  }

  /** Opens the whiteboard on it, for every member. */
  const transfer = () =>
    attempt('could not sendSnapshot', () => callControl.claimRequest('whiteboard', share));

  return {
    shown,

    /** Returns the way to drop the picture, and with it what is still under way. */
    take({ transfersAtOnce }: { transfersAtOnce: boolean }) {
      const { signal } = (life = new AbortController());
      takeSnapshot(platform).then(
        (picture) => {
          if (signal.aborted) return;
          shown.set({ picture, progress: 'waiting' });
          if (transfersAtOnce) void transfer();
        },
        (error) => {
          logger.error(error);
          report('noPicture');
        },
      );
      return () => life.abort();
    },

    save: () =>
      attempt('Could not save snapshot', async () => {
        await storeOnce({ callID: callControl.getCallID(), data: shown.get().picture }, upload, life.signal);
        callControl.sendBroadcastCallMessage('conference', 'MESSAGE', 'savedSnapshot');
        toast.show({ text: 'dialog.snapshot.notification.saved', type: 'success' });
        onDone();
      }),

    transfer,
  };
}
