import type { ComponentType } from 'react';

import type { SyncData, SyncEvent, SyncMessage } from '../../../../protocol/viewers.ts';
import { fieldsOf } from '../../../../shared/checks/fieldsOf.ts';
import { state, type Readable } from '../../../../shared/state.ts';
import { lazyPart } from '../../../../ui/lazyPart.tsx';
import type { DialogProps } from '../../../core/overlays/dialogs.ts';
import type { Shell } from '../../../core/shell.ts';

declare module '../../../core/broadcasts.ts' {
  interface BroadcastMessages {
    'syncfeature:started': 'PDF' | 'VIDEO' | 'WHITEBOARD';
    /** Another member's file takes the place of what is open. */
    'syncfeature:invited': void;
  }
}

export interface SharedFile {
  _id: string;
  url?: string;
  contentType?: string;
}

/** A viewer's line to the other members. */
export interface Channel {
  /** Null outside a call. */
  callID: string | null;
  /**
   * Their latest INVITE or SYNC since the dialog opened: it may come before the viewer has loaded.
   * Of two who move at the same moment, both know whose move `comesFirst`.
   */
  heard: Readable<{ method: 'INVITE' | 'SYNC'; data: unknown; comesFirst: boolean } | undefined>;
  send(method: 'INVITE' | 'SYNC', data: SyncData): void;
}

/** The sender has the `file`, the others get its `url` as the sender wrote it. */
export interface Viewing {
  file?: SharedFile;
  url?: string;
  channel: Channel;
}

interface ViewerKind {
  name: 'PDF' | 'VIDEO';
  event: SyncEvent;
  dialog: ComponentType<DialogProps<Viewing>>;
  /** The BYE that follows a received one still names the call. */
  answersBye: boolean;
}

const PDF: ViewerKind = {
  name: 'PDF',
  event: 'pdfviewer:syncMessage',
  dialog: lazyPart(() => import('./PdfViewerDialog.tsx')),
  answersBye: false,
};

const VIDEO: ViewerKind = {
  name: 'VIDEO',
  event: 'videosession:syncMessage',
  dialog: lazyPart(() => import('./VideoSessionPlayerDialog.tsx')),
  answersBye: true,
};

/** In ms. What another member opens so soon after a tool may have crossed with it. */
export const LONGEST_CROSSING = 3000;

/** The file of either kind to which the call's members were invited last, while it is open here. */
const createInvitation = () =>
  state<{ heard: Channel['heard']; from: string; at: number } | undefined>(undefined);

type Needs = Pick<Shell, 'broadcasts' | 'callControl' | 'dialogs' | 'logger' | 'service' | 'socket'>;

/** Opens a kind of viewer when a member shares a file, and closes it when one of them does. */
function createSyncService(shell: Needs, kind: ViewerKind) {
  const { broadcasts, callControl, dialogs, logger, socket } = shell;
  const { name, event } = kind;
  const invitation = shell.service(createInvitation);
  let shown: ReturnType<typeof show> | undefined;

  function show(source: Omit<Viewing, 'channel'>, callID: string | null, sender?: string) {
    const life = new AbortController();
    const heard = state<ReturnType<Channel['heard']['get']>>(undefined);
    const invited = (from: string) => invitation.set({ heard, from, at: performance.now() });
    if (sender !== undefined) invited(sender);
    const send = (method: SyncMessage['method'], data?: SyncData) => {
      const from = callControl.getCurrentUserOrId();
      if (method === 'INVITE') invited(from.id);
      socket.emit(event, { method, callID, ...(data && { data: { device: 'web', ...data } }), from });
    };
    const forget = () => {
      if (shown?.heard === heard) shown = undefined;
      if (invitation.get()?.heard === heard) invitation.set(undefined);
    };

    const locals = { ...source, channel: { callID, heard, send } };
    const options = { fullscreen: true, isShared: true, plain: true, signal: life.signal };
    dialogs.show(kind.dialog, locals, options).then(
      () => {
        forget();
        broadcasts.send(`${name}:DIALOG:SUCCESS`);
      },
      () => {
        forget();
        broadcasts.send(`${name}:DIALOG:REJECT`);
        send('BYE');
      },
    );
    // The dialog that had to give way tells of its end first.
    queueMicrotask(() => broadcasts.send('syncfeature:started', name));

    return {
      heard,
      close(tellsOthers: boolean) {
        if (!tellsOthers) callID = null;
        forget();
        life.abort();
      },
    };
  }

  /**
   * Files that two members open at the same moment would close each other, or be turned as if they were one:
   * everybody keeps the file of the same member.
   */
  function takesPlace(sender: string) {
    const open = invitation.get();
    // The others don't know yet of a file that still loads.
    if (!open) return true;
    const hasCrossed = open.from !== sender && performance.now() - open.at < LONGEST_CROSSING;
    return hasCrossed ? sender < open.from : !shown;
  }

  function listen() {
    socket.on(event, (message) => {
      const { method, callID, data, from } = fieldsOf(message);
      if (!callID || callID !== callControl.getCallID()) return;
      if (method === 'BYE') return shown?.close(kind.answersBye);
      if (method !== 'INVITE' && method !== 'SYNC') {
        return logger.error(`Unknown ${name.toLowerCase()} sync message`);
      }
      const { url } = fieldsOf(data);
      const sender = String(fieldsOf(from).id);
      const comesFirst = sender < callControl.getCurrentUserOrId().id;
      if (method === 'INVITE' && url && typeof url === 'string' && takesPlace(sender)) {
        broadcasts.send('syncfeature:invited');
        // A BYE would close the new one for the others, too.
        shown?.close(false);
        shown = show({ url }, callID, sender);
      } else shown?.heard.set({ method, data, comesFirst });
    });
    broadcasts.on('callControl:callEnded', () => shown?.close(false));
  }

  listen();

  return {
    /** Opens the file here and, in a call, for all its members. */
    sync(file: SharedFile, callID = callControl.getCallID()) {
      shown = show({ file }, callID || null);
    },
  };
}

export const createPdfviewerService = (shell: Needs) => createSyncService(shell, PDF);

export const createVideoSessionPlayerService = (shell: Needs) => createSyncService(shell, VIDEO);
