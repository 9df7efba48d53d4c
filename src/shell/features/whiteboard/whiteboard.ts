import type {
  BoardStep,
  WhiteboardMessage,
  WhiteboardShape,
  ZoomSync,
} from '../../../protocol/whiteboard.ts';
import { fieldsOf } from '../../../shared/checks/fieldsOf.ts';
import { loadCode } from '../../../shared/loadCode.ts';
import { pause } from '../../../shared/pause.ts';
import { state } from '../../../shared/state.ts';
import type { Shell } from '../../core/shell.ts';
import { muteOwnPicture } from '../collaboration/ownPicture.ts';
import { addressToLoad } from '../collaboration/sharedAddress.ts';
import { LONGEST_CROSSING } from '../collaboration/viewers/syncService.ts';
import { applyStep, EMPTY_BOARD } from './board.ts';
import { readMessage } from './messages.ts';
import { emptyPicture, loadPicture } from './pictures.ts';
import type { Session } from './session.ts';

declare module '../../core/broadcasts.ts' {
  interface BroadcastMessages {
    /** Only a spectator of the conference's whiteboard may not draw. */
    'callControl:START:whiteboard:url': { address: string; multiple: boolean; isSpectator?: boolean };
    'whiteboard:saved': void;
  }
}

const INVITATION_DELAY = 1000;

const loadDialog = () => loadCode(() => import('./dialog/showBoard.ts'));

const isPictureData = (data: unknown): data is string =>
  typeof data === 'string' && data.startsWith('data:image/');

/**
 * The one whiteboard that the members of a call keep in step. A board takes their steps from its start, so that
 * nothing is lost while its picture and its dialog still load.
 */
export function createWhiteboard(shell: Shell) {
  const { app, auth, broadcasts, callControl, feature, logger, storage, toast } = shell;
  let current: Session | undefined;
  /** Closed because the line was lost: who comes back to it finds what was drawn. */
  let interrupted: Session | undefined;
  /** The last board that this member started for all, and when. */
  let own: { session: Session; startedAt: number } | undefined;
  let hasMuted = false;
  /** The next board doesn't cover the question whether to save the last. */
  let saveOffer: Promise<void> | undefined;

  const send = (body: WhiteboardMessage) =>
    callControl.sendBroadcastCallMessage('whiteboard', 'MESSAGE', body);
  const apply = ({ board }: Session, step: BoardStep) => board.set(applyStep(board.get(), step));

  function fail(error: unknown) {
    logger.error(error);
    toast.show({ text: 'general.label.error', type: 'error' });
  }

  function mute() {
    const isMuted = muteOwnPicture(shell) !== undefined;
    hasMuted ||= isMuted;
    return isMuted;
  }

  function end(session: Session | undefined, why: 'closed' | 'disconnected' | 'callEnded') {
    if (!session || session.life.signal.aborted) return;
    session.life.abort();
    if (session.isShown) {
      broadcasts.send(
        why === 'callEnded' ? 'WHITEBOARD:DIALOG:SUCCESS' : 'WHITEBOARD:DIALOG:REJECT',
        undefined,
      );
      if (why === 'closed' && auth.isLoggedIn() && session.board.get().hasNewShapes) {
        saveOffer = loadDialog()
          .then(({ offerToSave }) => offerToSave(shell, session))
          .catch(fail);
      }
    }
    // A board that gives way to the next leaves the camera off for it.
    if (session !== current) return;
    current = undefined;
    interrupted = why === 'disconnected' ? session : undefined;
    broadcasts.send('callControl:conferenceVisible', hasMuted);
    hasMuted = false;
  }

  /** For everybody, also who has lost the line: what is drawn from now on belongs to another board. */
  function endForAll(why: 'closed' | 'callEnded') {
    interrupted = undefined;
    end(current, why);
  }

  /** Answers nothing when the board on this picture is open already. */
  function begin(address: string, isSpectator = false): Session | undefined {
    const last = current;
    if (last?.address === address) return undefined;
    const picture = loadPicture(address);
    picture.catch(logger.error);

    const take = (step: BoardStep) => {
      apply(session, step);
      send(step);
    };
    const session: Session = {
      address,
      picture,
      isSpectator,
      isShown: false,
      life: new AbortController(),
      board: state(EMPTY_BOARD),
      receivedZoom: state<ZoomSync | undefined>(undefined),
      sendDrawing: (shape: WhiteboardShape) => take({ message: 'DRAW', shape }),
      undoDrawing: () => take({ message: 'UNDO' }),
      redoDrawing: () => take({ message: 'REDO' }),
      clearWhiteboard: () => take({ message: 'CLEAR' }),
      syncZoom: (syncObj) => send({ message: 'ZOOM', syncObj }),
      closeWhiteboard() {
        feature.broadcastFeatureClose('whiteboard');
        send({ message: 'BYE' });
        end(session, 'closed');
      },
    };
    current = session;
    interrupted = undefined;
    end(last, 'closed');
    return session;
  }

  /**
   * A board that this member starts for all. The conference keeps the snapshot that the last one began with, and would
   * open it again for whoever comes back.
   */
  function beginOwn(address: string) {
    const hasLast = current !== undefined;
    const session = begin(address);
    if (!session) return undefined;
    own = { session, startedAt: performance.now() };
    if (hasLast) feature.broadcastFeatureClose('whiteboard');
    return session;
  }

  async function open(session: Session, multiple = false, delay = 0) {
    try {
      const [{ showBoard }] = await Promise.all([loadDialog(), saveOffer, delay && pause(delay)]);
      if (session.life.signal.aborted) return;
      session.isShown = true;
      await showBoard(shell, session, multiple);
    } catch (error) {
      fail(error);
    }
    end(session, 'closed');
  }

  callControl.registerForMessage('whiteboard');

  broadcasts.on('callControl:INVITE:whiteboard', ({ body }) => {
    const { data } = fieldsOf(body);
    const { credentials, serviceToken } = storage.data;
    const address = isPictureData(data) ? data : addressToLoad(data, credentials.hostname, serviceToken);
    const session = address && begin(address);
    if (!session) return;
    send({ message: 'READY' });
    mute();
    void open(session, false, INVITATION_DELAY);
  });

  broadcasts.on('callControl:START:whiteboard', (record) => {
    logger.dev('Starting whiteboard.');
    const session = typeof record?.data === 'string' && beginOwn(record.data);
    if (session) void open(session);
  });

  broadcasts.on('callControl:START:whiteboard:empty', (start) => {
    logger.dev('Starting empty whiteboard.');
    const data = emptyPicture();
    const session = beginOwn(data);
    if (!session) return;
    if (mute()) callControl.setAutomaticMute(true);
    send({ message: 'READY' });
    void open(session, start?.multiple);
    if (callControl.getCallID()) callControl.sendBroadcastCallMessage('whiteboard', 'INVITE', { data });
  });

  broadcasts.on('callControl:START:whiteboard:url', async ({ address, multiple, isSpectator }) => {
    logger.dev('Starting whiteboard from url.');
    const last = interrupted;
    const session = begin(address, isSpectator);
    if (!session) return;
    if (last?.address === address) session.board.set(last.board.get());
    try {
      await session.picture;
    } catch {
      toast.show({ text: 'dialog.whiteboard.text.pictureNotLoaded', type: 'error' });
      return end(session, 'closed');
    }
    send({ message: 'READY' });
    await open(session, multiple);
  });

  broadcasts.on('callControl:MESSAGE:whiteboard', ({ body }) => {
    const sent = readMessage(body);
    // What was drawn while the line was lost comes before the board opens again.
    const session = current ?? interrupted;
    if (!sent || !session) return;
    if (sent.message === 'BYE') endForAll('closed');
    else if (sent.message === 'ZOOM') session.receivedZoom.set(sent.syncObj);
    else apply(session, sent);
  });

  broadcasts.on('syncfeature:invited', () => {
    const age = own && own.session === current ? performance.now() - own.startedAt : Infinity;
    // The others close an older board themselves, and may have opened the next: a BYE would close that.
    if (!current || age > LONGEST_CROSSING) return end(current, 'closed');
    // Two members opened a board and a file at the same moment: the board goes for all, or only some would have it.
    current.closeWhiteboard();
  });

  broadcasts.on('callControl:userReconnected', () => send({ message: 'RELOAD' }));
  broadcasts.on('callControl:callEnded', () => endForAll('callEnded'));
  app.onEvent('disconnect', () => end(current, 'disconnected'));
}
