import type { Party } from '../../../protocol/connection.ts';
import { fieldsOf } from '../../../shared/checks/fieldsOf.ts';
import { loadCode } from '../../../shared/loadCode.ts';
import { pause } from '../../../shared/pause.ts';
import { askBeforeReload } from '../../core/askBeforeReload.ts';
import type { Shell } from '../../core/shell.ts';
import { codeWithLine } from '../../core/update/codeWithLine.ts';
import { createOpenTool, goesFirst, hasCrossed, LONGEST_CROSSING } from '../collaboration/openTools.ts';
import { muteOwnPicture } from '../collaboration/ownPicture.ts';
import { sourceOf } from '../collaboration/sharedAddress.ts';
import { hear, NOTHING_AGREED, type Agreement } from './agreement.ts';
import { createHandOver } from './handOver.ts';
import { readMessage } from './messages.ts';
import { emptyPicture } from './pictures.ts';
import { agree, createSession, type BoardLine, type Opening, type Session } from './session.ts';

declare module '../../core/broadcasts.ts' {
  interface BroadcastMessages {
    /** Only a spectator of the conference's whiteboard may not draw. */
    'callControl:START:whiteboard:url': { address: string; multiple: boolean; isSpectator?: boolean };
    'whiteboard:saved': void;
  }
}

const INVITATION_DELAY = 1000;
const NOTHING_KNOWN = { steps: 0, trace: 0 };

const loadDialog = () => loadCode(() => import('./dialog/showBoard.ts'));

const isPictureData = (data: string) => data.startsWith('data:image/');

/**
 * The name of a board by its picture. Members reach the same picture under different hosts and with tokens of their
 * own.
 */
const nameOf = (picture: string) =>
  isPictureData(picture) ? `data:${picture.length}` : picture.replace(/[?#].*/s, '').replace(/.*\//s, '');

/**
 * The one whiteboard that the members of a call keep in step. A board takes their steps from its start, so that
 * nothing is lost while its picture and its dialog still load.
 */
export function createWhiteboard(shell: Shell) {
  const {
    app,
    auth,
    broadcasts,
    callControl,
    feature,
    logger,
    platform,
    sessionControl,
    socket,
    storage,
    toast,
  } = shell;
  const openTool = shell.service(createOpenTool);
  /** The open board. It stays while the line is lost, and then asks for what the others have drawn meanwhile. */
  let board: Session | undefined;
  /**
   * The last board that this member started for all, and when. `invitation` is the id of its invitation, until the
   * server has sent that back.
   */
  let own: { session: Session; startedAt: number; invitation?: string } | undefined;
  /** The last board that was closed for all, here or by another member. */
  let closed: { name: string; isOwn: boolean } | undefined;
  /** The boards for which the question whether to save them is open. */
  const unsaved = new Set<Session>();
  let hasMuted = false;

  const me = callControl.getCurrentUserOrId;

  const line: BoardLine = {
    send: (body) => callControl.sendLastingCallMessage('whiteboard', 'MESSAGE', body),
    tell(body) {
      // It would leave with the next line, and take the others to where this member looked meanwhile.
      if (body.message === 'ZOOM' && !shell.line.isUp.get()) return;
      callControl.sendBroadcastCallMessage('whiteboard', 'MESSAGE', body);
    },
  };

  const handOver = createHandOver(shell, {
    find: () => board,
    isClosed: (name) => closed?.name === name,
    ...line,
  });

  function fail(error: unknown) {
    logger.error(error);
    toast.show({ text: 'general.label.error', type: 'error' });
  }

  function mute() {
    const isMuted = muteOwnPicture(shell) !== undefined;
    hasMuted ||= isMuted;
    return isMuted;
  }

  /** Whether this member is asked to save the board. Who has never seen the picture has nothing to save. */
  const isAsked = ({ board, isShown, loaded }: Session) =>
    isShown && loaded !== undefined && auth.isLoggedIn() && board.get().hasNewShapes;

  function offerToSave(session: Session) {
    if (!isAsked(session)) return;
    unsaved.add(session);
    const own = shell.ofSignIn();
    loadDialog()
      .then((dialog) => (own.life.aborted ? undefined : dialog.offerToSave(own, session)))
      .catch(fail)
      .finally(() => unsaved.delete(session));
  }

  /** Whether a drawing may be lost when the page closes. During a call, the call itself asks before that. */
  const mayLoseDrawing = () =>
    callControl.getCallID() === '' &&
    [board, ...unsaved].some((session) => session !== undefined && isAsked(session));
  askBeforeReload(platform, mayLoseDrawing);

  function end(session: Session | undefined, why: 'closed' | 'callEnded') {
    if (!session || session.life.signal.aborted) return;
    session.life.abort();
    if (openTool.get()?.key === session.name) openTool.set(undefined);
    if (session.isShown) {
      broadcasts.send(
        why === 'callEnded' ? 'WHITEBOARD:DIALOG:SUCCESS' : 'WHITEBOARD:DIALOG:REJECT',
        undefined,
      );
    }
    offerToSave(session);
    // When another board takes its place, the camera stays off for that one.
    if (session !== board) return;
    board = undefined;
    broadcasts.send('callControl:conferenceVisible', hasMuted);
    hasMuted = false;
  }

  /** Begins a board in place of the open one. */
  function begin(opening: Opening, agreement = NOTHING_AGREED): Session {
    const last = board;
    const session = createSession(
      {
        ...opening,
        callID: callControl.getCallID(),
        closeWhiteboard() {
          feature.broadcastFeatureClose('whiteboard');
          line.send({ message: 'BYE', board: session.name });
          closed = { name: session.name, isOwn: true };
          end(session, 'closed');
        },
      },
      agreement,
      line,
    );
    session.picture.catch(logger.error);
    const { name, openedBy } = opening;
    board = session;
    if (closed?.name === session.name) closed = undefined;
    if (callControl.getCallID()) openTool.set({ key: name, from: openedBy?.id ?? '', at: performance.now() });
    end(last, 'closed');
    return session;
  }

  const isOpen = (name: string) => board?.name === name;

  /**
   * Begins a board that this member starts for all. The conference keeps the snapshot with which the last one began,
   * and would open it again for members who come back. So that one is closed there.
   */
  function beginOwn(opening: Opening) {
    if (isOpen(opening.name)) return undefined;
    const hasLast = board !== undefined;
    const instead = openTool.get()?.key ?? '';
    const session = begin({ ...opening, openedBy: me() });
    const data = callControl.getCallID() && opening.invitation;
    const invitation = data
      ? callControl.sendLastingCallMessage('whiteboard', 'INVITE', { data, instead })
      : undefined;
    own = { session, startedAt: performance.now(), invitation };
    if (hasLast) feature.broadcastFeatureClose('whiteboard');
    return session;
  }

  async function open(session: Session, delay = 0) {
    try {
      // The dialog waits for the line, and so does the invitation: the opener then has the board when the others do.
      const dialog = codeWithLine(shell, loadDialog, Infinity);
      const [{ showBoard }] = await Promise.all([dialog, delay && pause(delay)]);
      if (session.life.signal.aborted) return;
      session.isShown = true;
      const isClosedForAll = await showBoard(shell, session);
      if (isClosedForAll) session.closeWhiteboard();
    } catch (error) {
      fail(error);
    }
    end(session, 'closed');
  }

  /** Opens a board on a picture that another member named. Does nothing when that may not be loaded. */
  function follow(invitation: string, from: Party, agreement?: Agreement, delay?: number) {
    const { credentials, serviceToken } = storage.data;
    const own = { server: credentials.hostname, callID: callControl.getCallID(), serviceToken };
    const source = isPictureData(invitation) ? { address: invitation } : sourceOf(invitation, own);
    if (!source) return;
    const session = begin({ name: nameOf(invitation), ...source, invitation, openedBy: from }, agreement);
    line.tell({ message: 'READY' });
    mute();
    void open(session, delay);
  }

  const ageOfOwn = () => (own && own.session === board ? performance.now() - own.startedAt : Infinity);
  /** Whether messages that come now were sent before the others knew of this member's board. */
  const isCrossing = () => own?.invitation !== undefined && ageOfOwn() < LONGEST_CROSSING;

  callControl.registerForMessage('whiteboard');

  /**
   * Whether an invitation replaces the open tool. All members get all invitations in the same order, so each can tell
   * whether the opener knew of the tool that is open here.
   */
  function takesPlace(name: string, { id }: Party, instead: unknown) {
    const open = openTool.get();
    if (!open || [name, instead].includes(open.key)) return true;
    // With older clients the later of two boards stays for everybody.
    if (typeof instead !== 'string') return !isCrossing();
    const next = { key: name, from: id, at: performance.now() };
    const isBoard = board?.name === open.key;
    return isBoard || hasCrossed(next, open) ? goesFirst(next, open) : true;
  }

  broadcasts.on('callControl:INVITE:whiteboard', ({ body, from }) => {
    const { data, messageID, instead } = fieldsOf(body);
    if (typeof data !== 'string') return;
    const id = typeof messageID === 'string' ? messageID : undefined;
    const name = nameOf(data);
    const isBack = id !== undefined && id === own?.invitation;
    if (!isBack && !takesPlace(name, from, instead)) return;
    if (own?.invitation) {
      if (!isBack) callControl.withdrawCallMessage(own.invitation);
      own.invitation = undefined;
      if (isBack) return handOver.hearQuestion(id, from, NOTHING_KNOWN);
    }
    if (!id || board?.name !== name) follow(data, from, undefined, INVITATION_DELAY);
    if (id) handOver.hearQuestion(id, from, { board: name, ...NOTHING_KNOWN });
  });

  broadcasts.on('callControl:START:whiteboard', (record) => {
    logger.dev('Starting whiteboard.');
    const { data, invitation = data } = fieldsOf(record);
    if (typeof data !== 'string' || typeof invitation !== 'string') return;
    const session = beginOwn({ name: nameOf(invitation), address: data, invitation });
    if (session) void open(session);
  });

  broadcasts.on('callControl:START:whiteboard:empty', (start) => {
    logger.dev('Starting empty whiteboard.');
    const data = emptyPicture();
    const session = beginOwn({
      name: nameOf(data),
      address: data,
      invitation: data,
      multiple: start?.multiple,
    });
    if (!session) return;
    if (mute()) callControl.setAutomaticMute(true);
    line.tell({ message: 'READY' });
    void open(session);
  });

  broadcasts.on('callControl:START:whiteboard:url', async ({ address, multiple, isSpectator }) => {
    logger.dev('Starting whiteboard from url.');
    const isListed = isSpectator !== undefined;
    // A board that this member opened for themselves is none of the others'.
    const name = isListed ? nameOf(address) : address;
    if (isOpen(name)) return;
    // The conference doesn't know yet that the board was closed.
    if (isListed && name === closed?.name) {
      if (closed.isOwn) feature.broadcastFeatureClose('whiteboard');
      return;
    }
    const session = begin({ name, address, multiple, isSpectator });
    if (isListed) handOver.ask();
    try {
      await session.picture;
    } catch {
      // The others go on with a board of the call, so its dialog offers another try.
      if (!isListed) {
        toast.show({ text: 'dialog.whiteboard.text.pictureNotLoaded', type: 'error' });
        return end(session, 'closed');
      }
    }
    line.tell({ message: 'READY' });
    await open(session);
  });

  broadcasts.on('callControl:MESSAGE:whiteboard', ({ body, from }) => {
    const sent = readMessage(body);
    if (!sent || isCrossing()) return;
    const { messageID: id } = sent;
    if (sent.message === 'RELOAD') return id && handOver.hearQuestion(id, from, sent);
    if (sent.message === 'BOARD') {
      const agreement = handOver.hearAnswer(sent, from);
      if (agreement && sent.data) follow(sent.data, from, agreement);
      return;
    }
    if (sent.board !== undefined && board && sent.board !== board.name) return;
    if (sent.message === 'ZOOM') board?.receivedZoom.set(sent.syncObj);
    else if (sent.message !== 'BYE') {
      if (board) agree(board, hear(board.agreement.get(), { id, step: sent }));
      else handOver.hearStep({ id, step: sent });
    } else if (!callControl.isOwn(from)) {
      const name = sent.board ?? board?.name;
      if (name) closed = { name, isOwn: false };
      if (board?.isShown) toast.show({ text: 'dialog.whiteboard.text.closedForAll' });
      end(board, 'closed');
    }
  });

  broadcasts.on('syncfeature:invited', () => {
    // The others close an older board themselves, and may have opened the next: a BYE would close that.
    if (ageOfOwn() > LONGEST_CROSSING) return end(board, 'closed');
    // Two members opened a board and a file at the same moment: the board goes for all, or only some would have it.
    board?.closeWhiteboard();
  });

  broadcasts.on('callControl:userReconnected', () => line.tell({ message: 'RELOAD' }));
  for (const ending of ['callControl:callEnded', 'AUTH:RESET'] as const)
    broadcasts.on(ending, () => {
      end(board, 'callEnded');
      handOver.end();
      openTool.set(undefined);
      closed = undefined;
    });
  app.onEvent('disconnect', handOver.leaveToOthers);

  let isJoined = false;
  sessionControl.live.watch(() => {
    const wasJoined = isJoined;
    ({ isJoined } = sessionControl.live.get());
    if (isJoined && !wasJoined) handOver.ask();
  });
  // This member is back, and asks for what they have missed.
  socket.on('callControl:callJoined', () => isJoined && handOver.ask());
}
