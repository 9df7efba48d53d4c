import type { ToShell } from '../../../protocol/contract.ts';
import { fieldsOf } from '../../../shared/checks/fieldsOf.ts';
import { closeLists } from '../../../ui/dialogs/leaveDialog.ts';
import { isCallSmall, isSmallScreen } from '../../core/isSmallScreen.ts';
import type { DialogOptions } from '../../core/overlays/dialogs.ts';
import type { Shell } from '../../core/shell.ts';
import { PermissionRequest } from '../remoteSettings/PermissionRequest.tsx';
import { createRemoteSettings } from '../remoteSettings/remoteSettings.ts';

declare module '../../core/broadcasts.ts' {
  interface BroadcastMessages {
    /** Another member asks for a snapshot of this client's picture. */
    'conference:openSnapshotDialog': { sendTimer?: number; onCancel?(): void };
    /** On an iPhone a video in step needs the sound for itself; tells whether it is followed. */
    'conference:audio:reconnect': boolean;
    'cadViewer:started': { local?: boolean } | undefined;
    'cadViewer:stopped': { local?: boolean } | undefined;
    'cadViewer:requestready': void;
  }
}

const AUDIO_WARNING_TIME = 2000;

/** Any member may choose the name: it must not lead out of the call's snapshots. */
const isFileName = (name: unknown): name is string =>
  typeof name === 'string' && /^[^./\\%][^/\\%]*$/.test(name);

/** What opens above a call: panels, whiteboard, snapshot, viewers and the question for remote access. */
export function hostTools(shell: Shell, signal: AbortSignal) {
  const { broadcasts, callControl, dialogs, feature, logger, panels, platform, sound, storage, toast } =
    shell;
  const remoteSettings = shell.service(createRemoteSettings);
  const on: typeof broadcasts.on = (name, listener) => broadcasts.on(name, listener, { signal });
  const announce = (body: string) => callControl.sendBroadcastCallMessage('conference', 'MESSAGE', body);
  let cadViewerRequestPending = false;
  /** The owner's model still loads: a wish to join is kept until it stands. */
  let cadViewerLoading: { isJoinWished: boolean } | undefined;
  let audioDecoupled = false;
  /** Whether another member's question for the own devices is open. */
  let isAsked = false;

  function openSnapshotDialog(request: { sendTimer?: number; onCancel?(): void }) {
    callControl.closeAllSidenavs();
    broadcasts.send('conference:openSnapshotDialog', request);
  }

  function coupleAudio() {
    if (audioDecoupled) callControl.connectToAudioCall();
    audioDecoupled = false;
  }

  function askToJoinCadViewer() {
    const { id } = callControl.getCurrentUserOrId();
    callControl.sendLastingCallMessage('cadViewer', 'MESSAGE', {
      message: 'ASKSENDERTOJOIN',
      id,
      noId: false,
    });
    cadViewerRequestPending = true;
  }

  signal.addEventListener('abort', () => dialogs.asking.set(undefined));
  on('callControl:conferenceVisible', () => callControl.resumeVideo().catch(logger.error));
  on('remoteSettings:remoteSnapshot', () =>
    openSnapshotDialog({ sendTimer: 0, onCancel: remoteSettings.cancelRemoteSnapshot }),
  );
  on('callControl:MESSAGE:conference', ({ body }) => {
    if (fieldsOf(body).action !== 'REMOTESNAPSHOT' || callControl.getRole() !== 'sender') return;
    announce('triggeredSnapshot');
    openSnapshotDialog({});
  });
  on('remoteSettings:showPermissionRequest', (permissionRequest) => {
    broadcasts.send('sidenavConference:close');
    if (isAsked || (platform.vuzix && dialogs.isOpen())) return;
    isAsked = true;
    const options: DialogOptions = {
      multiple: true,
      kind: 'mustAnswer',
      escapeToClose: false,
      fullscreen: isSmallScreen(),
      signal,
    };
    dialogs
      .show(PermissionRequest, { permissionRequest }, options)
      .catch(() => {})
      .finally(() => (isAsked = false));
  });

  on('cadViewer:started', () => {
    callControl.setIsCadViewerOpen(true);
    cadViewerLoading ??= { isJoinWished: false };
    announce('senderVideoConnecting');
  });
  on('cadViewer:stopped', (details) => {
    if (details?.local) return;
    cadViewerRequestPending = false;
    cadViewerLoading = undefined;
    callControl.stopCAD();
    toast.show({ text: 'dialog.cadViewer.toast.viewerStopped', icon: 'module:cad_viewer' });
  });
  on('cadViewer:requestready', () => {
    cadViewerRequestPending = false;
    if (cadViewerLoading?.isJoinWished) askToJoinCadViewer();
    cadViewerLoading = undefined;
  });

  on('conference:audio:reconnect', () => {
    toast.show({ text: 'views.conference.toast.audioWarning', type: 'warn', delay: AUDIO_WARNING_TIME });
    // A member who had already left the call's sound isn't brought back into it.
    audioDecoupled ||= callControl.isAudioConnected();
    callControl.disconnectFromAudioCall();
  });
  on('VIDEO:DIALOG:SUCCESS', coupleAudio);
  on('VIDEO:DIALOG:REJECT', coupleAudio);

  return {
    openFeature({ feature: name }: Record<string, unknown>) {
      if (name === 'sidenav') panels.toggle('navigation');
      if (name === 'notifications') panels.toggle('notifications');
      if (name === 'contacts') feature.open('INVITE', { room: callControl.getCallID() }, true);
    },

    joinFeature({ feature: name, mode, open, data }: Record<string, unknown>) {
      feature.setFeatureMode(String(mode));
      if (name !== 'whiteboard') return;
      if (open === false)
        return dialogs.open
          .get()
          .findLast(({ options }) => options.kind === 'sharedTool')
          ?.cancel();
      const { image } = fieldsOf(data);
      if (!isFileName(image)) return;
      const folder = `${storage.data.credentials.hostname}/api/snapshots/${callControl.getCallID()}`;
      const address = `${folder}/${encodeURIComponent(image)}`;
      const isSpectator = feature.getFeatureMode() === 'spectator';
      broadcasts.send('callControl:START:whiteboard:url', { address, multiple: false, isSpectator });
    },

    /**
     * Whatever hides the conference makes room for it. Where a dialog still covers it, the question is named; guests who
     * wait are named beside the call's buttons there.
     */
    showQuestion({ title, canWait, isAside }: ToShell['conference:question']) {
      if (canWait || !isAside)
        dialogs.asking.set(title === undefined ? undefined : canWait ? 'request' : 'question');
      if (title === undefined) return;
      // The phone may lie on a bench when a guest asks to come in.
      if (canWait || isAside) sound.play('notification');
      if (!isAside) {
        panels.close();
        // A video that fills the screen lies above everything.
        if (document.fullscreenElement) document.exitFullscreen().catch(logger.error);
        if (isCallSmall(platform) && !canWait) closeLists(document);
      }
      if (!canWait && !isAside && dialogs.sight().isPageCovered) toast.show({ text: title, type: 'info' });
    },

    joinCadViewer() {
      if (!feature.getFeature('CAD_VIEWER').isAccessable()) {
        toast.show({ text: 'dialog.cadViewer.toast.joinNotAllowed' });
        return;
      }
      if (cadViewerLoading) cadViewerLoading.isJoinWished = !cadViewerRequestPending;
      else if (!cadViewerRequestPending) askToJoinCadViewer();
      toast.show({ text: 'dialog.cadViewer.toast.requestToJoin' });
    },
  };
}
