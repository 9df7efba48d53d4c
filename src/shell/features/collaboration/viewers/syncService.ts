import type { ComponentType } from 'react';

import type { SyncData, SyncEvent, SyncMarks, SyncMessage } from '../../../../protocol/viewers.ts';
import { fieldsOf } from '../../../../shared/checks/fieldsOf.ts';
import { state, type Readable } from '../../../../shared/state.ts';
import { uuid } from '../../../../shared/uuid.ts';
import { lazyPart } from '../../../../ui/lazyPart.tsx';
import { onBackInCall } from '../../../core/call/backInCall.ts';
import type { DialogOptions, DialogProps } from '../../../core/overlays/dialogs.ts';
import type { Shell } from '../../../core/shell.ts';
import { createOpenTool, goesFirst, hasCrossed, LONGEST_CROSSING, type OpenTool } from '../openTools.ts';
import { ageOf } from './rules.ts';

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
  filename?: string;
  contentType?: string;
}

/** The connection of a viewer with the viewers of the other members. */
export interface Channel {
  /** Null outside a call. */
  callID: string | null;
  /**
   * The latest INVITE or SYNC of the others since the dialog opened, which may come before the viewer has loaded. When
   * two members move at the same moment, both know whose move `comesFirst`.
   */
  heard: Readable<{ method: 'INVITE' | 'SYNC'; data: unknown; comesFirst: boolean } | undefined>;
  /** `age` is the time since the view came about, in ms. */
  send(method: 'INVITE' | 'SYNC', data: SyncData, age?: number): void;
}

/** A file that is open in a viewer. The sender has the `file`, the others get its `url` as the sender wrote it. */
export interface Viewing {
  file?: SharedFile;
  url?: string;
  channel: Channel;
}

interface ViewerKind {
  name: 'PDF' | 'VIDEO';
  event: SyncEvent;
  dialog: ComponentType<DialogProps<Viewing>>;
}

const PDF: ViewerKind = {
  name: 'PDF',
  event: 'pdfviewer:syncMessage',
  dialog: lazyPart(() => import('./PdfViewerDialog.tsx')),
};

const VIDEO: ViewerKind = {
  name: 'VIDEO',
  event: 'videosession:syncMessage',
  dialog: lazyPart(() => import('./VideoSessionPlayerDialog.tsx')),
};

/**
 * So many of the latest goodbyes are sent again after a reconnection: they may have gone into a line that was dead
 * before anybody noticed.
 */
const MOST_UNSURE = 5;

type Needs = Pick<
  Shell,
  'broadcasts' | 'callControl' | 'dialogs' | 'feature' | 'line' | 'logger' | 'service' | 'socket' | 'toast'
>;

/** Opens a kind of viewer when a member shares a file, and closes it when one of them does. */
function createSyncService(shell: Needs, kind: ViewerKind) {
  const { broadcasts, callControl, dialogs, feature, logger, socket, toast } = shell;
  const { name, event } = kind;
  const openTool = shell.service(createOpenTool);
  let shown: ReturnType<typeof show> | undefined;
  /** The keys of the files that somebody has closed. */
  const over = new Set<string>();
  let goodbyes: string[] = [];

  function tell(method: SyncMessage['method'], callID: string | null, data: Partial<SyncData> & SyncMarks) {
    const from = callControl.getCurrentUserOrId();
    socket.emit(event, { method, callID, data: { device: 'web', ...data }, from });
  }

  function sayGoodbye(callID: string | null, viewing: string) {
    tell('BYE', callID, { viewing });
    if (!callID) return;
    over.add(viewing);
    goodbyes = [...goodbyes, viewing].slice(-MOST_UNSURE);
  }

  function show(
    source: Omit<Viewing, 'channel'>,
    callID: string | null,
    opening?: OpenTool,
    instead?: string,
  ) {
    const life = new AbortController();
    const heard = state<ReturnType<Channel['heard']['get']>>(undefined);
    const viewing = opening ? opening.key : uuid();
    const me = callControl.getCurrentUserOrId().id;
    let invited = opening && { data: { url: source.url } as SyncData, at: opening.at, from: opening.from };
    if (opening) openTool.set(opening);

    const send: Channel['send'] = (method, data, age) => {
      tell(method, callID, { ...data, viewing, instead, age });
      if (method !== 'INVITE') return;
      invited = { data, at: performance.now(), from: me };
      openTool.set({ key: viewing, from: me, at: invited.at });
    };
    const forget = () => {
      if (shown?.heard === heard) shown = undefined;
      if (openTool.get()?.key === viewing) openTool.set(undefined);
    };

    const locals = { ...source, channel: { callID, heard, send } };
    const options: DialogOptions = {
      fullscreen: true,
      kind: 'sharedTool',
      // It closes for everybody, and who is in the page field only wants to leave that.
      escapeToClose: false,
      plain: true,
      signal: life.signal,
    };
    dialogs.show(kind.dialog, locals, options).then(
      () => {
        forget();
        broadcasts.send(`${name}:DIALOG:SUCCESS`);
      },
      () => {
        forget();
        broadcasts.send(`${name}:DIALOG:REJECT`);
        sayGoodbye(callID, viewing);
      },
    );
    // The dialog that had to give way reports its end first.
    queueMicrotask(() => broadcasts.send('syncfeature:started', name));

    return {
      heard,
      viewing,
      /** Its opener does so, and for a newcomer everybody, once the opener has left. */
      inviteAgain(newcomer?: string) {
        if (!invited) return;
        const { data, at, from } = invited;
        const others = callControl.members.get().filter(({ id }) => id !== newcomer);
        const hasLeft = newcomer !== undefined && !others.some(({ id }) => id === from);
        if (from !== me && !hasLeft) return;
        tell('INVITE', callID, { ...data, viewing, instead, age: Math.round(performance.now() - at) });
      },
      /** Closes the viewer without telling the others. */
      close() {
        callID = null;
        forget();
        life.abort();
      },
    };
  }

  /**
   * Whether an invitation replaces the open file. If two members open files at the same moment, everybody must keep the
   * same one.
   */
  function takesPlace(opening: OpenTool, instead: unknown) {
    const open = openTool.get();
    // The others don't know yet of a file that still loads.
    if (!open || open.key === instead) return true;
    return hasCrossed(opening, open) ? goesFirst(opening, open) : !shown;
  }

  /**
   * Whether an invitation comes too late, after it has waited for a line: its file was closed meanwhile, or another has
   * replaced it.
   */
  function isOutdated({ at, key }: OpenTool) {
    return over.has(key) || at < (openTool.get()?.at ?? at) - LONGEST_CROSSING;
  }

  function listen() {
    socket.on(event, (message) => {
      const { method, callID, data, from } = fieldsOf(message);
      if (!callID || callID !== callControl.getCallID()) return;
      const { url, viewing, instead } = fieldsOf(data);
      const named = typeof viewing === 'string' && viewing !== '' ? viewing : undefined;
      if (method === 'BYE') {
        if (named) over.add(named);
        // The goodbye may come late, when the next file is open.
        if (!shown || (named && named !== shown.viewing)) return;
        shown.close();
        const hide = toast.show({ text: 'dialog.sharedFile.closedForAll' });
        // Whoever opens the next file in its place closes it first.
        const stop = openTool.watch(() => {
          stop();
          hide();
        });
        return;
      }
      if (method !== 'INVITE' && method !== 'SYNC') {
        return logger.error(`Unknown ${name.toLowerCase()} sync message`);
      }
      const sender = String(fieldsOf(from).id);
      const comesFirst = sender < callControl.getCurrentUserOrId().id;
      if (method === 'INVITE' && url && typeof url === 'string') {
        if (named && named === shown?.viewing) return;
        // An older client names no viewing, and repeats no invitation.
        if (!named) over.delete(url);
        const opening = { from: sender, at: performance.now() - ageOf(data), key: named ?? url };
        if (isOutdated(opening)) return sayGoodbye(callID, opening.key);
        if (takesPlace(opening, instead)) {
          broadcasts.send('syncfeature:invited');
          // It closes silently: a BYE would close the new file for the others, too.
          shown?.close();
          shown = show({ url }, callID, opening);
          return;
        }
      }
      shown?.heard.set({ method, data, comesFirst });
    });
    broadcasts.on('callControl:callEnded', () => {
      shown?.close();
      over.clear();
      goodbyes = [];
    });
    // Whoever joins later finds the file open. The others have it already.
    broadcasts.on('callControl:userJoined', ({ id }) => shown?.inviteAgain(id));
    // Messages that were sent over a line that had died unnoticed have reached nobody.
    onBackInCall(shell, () => {
      const callID = callControl.getCallID();
      if (!callID) return;
      for (const viewing of goodbyes) tell('BYE', callID, { viewing });
      shown?.inviteAgain();
    });
  }

  listen();

  return {
    /** Opens the file here and, in a call, for all its members. */
    sync(file: SharedFile, callID = callControl.getCallID()) {
      const instead = openTool.get()?.key;
      // The conference would list the board that the file replaces on, and open it for whoever joins later.
      if (callID && instead) feature.broadcastFeatureClose('whiteboard');
      // Older clients open the next file only after this goodbye.
      if (callID && shown) sayGoodbye(callID, shown.viewing);
      shown?.close();
      shown = show({ file }, callID || null, undefined, instead);
    },
  };
}

export const createPdfviewerService = (shell: Needs) => createSyncService(shell, PDF);

export const createVideoSessionPlayerService = (shell: Needs) => createSyncService(shell, VIDEO);
