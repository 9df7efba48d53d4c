import type { CadInvitation, CadMessage } from '../../../../protocol/cadViewer.ts';
import { lazyPart } from '../../../../ui/lazyPart.tsx';
import { askBeforeReload } from '../../../core/askBeforeReload.ts';
import { onBackInCall } from '../../../core/call/backInCall.ts';
import type { DialogOptions } from '../../../core/overlays/dialogs.ts';
import type { Shell } from '../../../core/shell.ts';
import { isHeavy, lightQuality } from '../state/invitation.ts';
import { createJoinRequests } from './joinRequests.ts';
import { openViewer } from './openViewer.ts';
import { takeStage } from './stage.ts';

/** The watchers see the picture go before the canvas is torn down. */
const CLOSE_DELAY = 500;

const CadViewerDialog = lazyPart(() => import('../screen/CadViewerDialog.tsx'));

export const sendMessage = ({ callControl }: Pick<Shell, 'callControl'>, body: CadMessage) =>
  callControl.sendLastingCallMessage('cadViewer', 'MESSAGE', body);

export type ShownViewer = ReturnType<typeof showViewer>;

interface Occasion extends CadInvitation {
  isInvited: boolean;
  noTreeAllowed: boolean;
}

/** Opens this client's viewer. However it ends, its dialog goes, the others are told and the video is given back. */
export function showViewer(shell: Shell, { model, startParams, isInvited, noTreeAllowed }: Occasion) {
  const { broadcasts, callControl, dialogs, platform } = shell;
  const life = new AbortController();
  const { signal } = life;
  const callID = callControl.getCallID();
  const isInCall = callID !== '';
  const isMobile = platform.iOS || platform.android || platform.vuzix;
  const stage = isInCall ? takeStage(shell, { isInvited, signal }) : undefined;
  const send = (body: CadMessage) => void sendMessage(shell, body);
  const isHosting = isInCall && !isInvited;
  /** The others know of it. */
  let isPresented = isInvited;
  let closing: ReturnType<typeof setTimeout> | undefined;

  /** Shows the viewer when there is something to see. Until then somebody else may have the stage. */
  function present() {
    if (isPresented) return;
    isPresented = true;
    if (isHosting) {
      callControl.startCAD();
      callControl.sendLastingCallMessage('cadViewer', 'INVITE', { model, startParams });
    }
    // In a call that has begun meanwhile it is no viewer of the call.
    if (isHosting || !callControl.getCallID()) broadcasts.send('cadViewer:started', { local: true });
  }

  const running = openViewer(shell, {
    model: isInvited && isMobile ? { ...model, quality: lightQuality(model) } : model,
    startParams,
    signal,
    isInvited,
    isInCall,
    isMobile,
    isUltraLow: isMobile && isHeavy(model),
    noTreeAllowed,
    onCanvas(canvas) {
      present();
      stage?.show(canvas);
    },
    onAlone: () => end({ isAlone: true }),
    close() {
      stage?.mute();
      closing ??= setTimeout(end, CLOSE_DELAY);
    },
  });

  const brief = () =>
    isPresented &&
    send({
      message: 'JOINEDAFTERVIEWERSTARTED',
      model: running.viewer.getModel(),
      startParams: running.getCommands(),
    });

  function end({ isAlone = false } = {}) {
    if (signal.aborted) return;
    clearTimeout(closing);
    const isCallOn = isInCall && isPresented && callControl.getCallID() === callID;
    if (isCallOn && isHosting) {
      running.send({ command: 'destroy' });
      broadcasts.send('cadViewer:stopped', undefined);
      send({ message: 'STOPPED' });
    }
    if (isCallOn) stage?.leave();
    if (isCallOn && !isAlone) running.sayGone();
    life.abort();
    broadcasts.send('cadViewer:stopped', { local: true });
  }

  function rejoin() {
    if (isHosting) brief();
    running.rejoin();
  }

  if (isHosting) {
    for (const news of ['multiPointPartnerConnecting', 'userJoined', 'userReconnected'] as const) {
      broadcasts.on(`callControl:${news}`, brief, { signal });
    }
  }
  askBeforeReload(platform, running.viewer.hasUnsavedWork, signal);
  onBackInCall(shell, rejoin, { signal });

  callControl.closeAllSidenavs();
  const options: DialogOptions = {
    fullscreen: true,
    multiple: true,
    kind: 'ownWork',
    escapeToClose: false,
    clickOutsideToClose: false,
    signal,
  };
  const onDialogEnd = () => end();
  dialogs.show(CadViewerDialog, running.viewer, options).then(onDialogEnd, onDialogEnd);

  return {
    signal,
    isInvited,
    isInCall,
    receive: running.receive,
    confirm: running.confirm,
    getUnsavedWork: running.getUnsavedWork,
    awaitPeer: running.awaitPeer,
    end,
    /** Offers this viewer again after another member's, which had taken its place for those who watch. */
    offerAgain() {
      if (!isHosting || !isPresented) return;
      brief();
      stage?.showAgain();
    },
    /** Only the owner answers them. */
    joinRequests: isHosting
      ? createJoinRequests(shell, { signal, modelId: model.id, send, brief })
      : undefined,
  };
}
