import type { CadInvitation } from '../../../../protocol/cadViewer.ts';
import type { CallMessage } from '../../../../protocol/calls.ts';
import { LONGEST_ABSENCE } from '../../../../protocol/conference.ts';
import { fieldsOf } from '../../../../shared/checks/fieldsOf.ts';
import type { Shell } from '../../../core/shell.ts';
import { readInvitation } from '../state/invitation.ts';
import { sendMessage, showViewer, type ShownViewer } from './showViewer.ts';

/** A late member hears no `ready`: the owner's model was loaded before. */
const LATE_JOIN_DELAY = 2000;
/** After this silence of an owner who is back in the call, their viewer counts as gone. */
const LONGEST_SILENCE = 15_000;

export type ViewerSession = ReturnType<typeof createSession>;

/** Follows who shows a model in the call, and whether this client watches it, has joined it or is its owner. */
export function createSession(shell: Shell, getNoTreeAllowed: () => boolean) {
  const { broadcasts, callControl, feature, logger, sessionControl, toast } = shell;
  /** Another member's viewer. Only its owner's word ends it or lets this client in. */
  let announced: (CadInvitation & { owner: string }) | undefined;
  /** The newest stands last. Those that were open when a call came are this client's alone, and back after the call. */
  let viewers: readonly ShownViewer[] = [];
  /**
   * The owner of the viewer in which each member is. Two viewers may be open at once, and their owners are in their
   * own.
   */
  const owners = new Map<string, string>();
  let lateJoin: ReturnType<typeof setTimeout> | undefined;
  /** Runs from the loss of the announced viewer's owner to their next word. */
  let absence: ReturnType<typeof setTimeout> | undefined;
  /** The call in which this client has started a viewer. */
  let hostedCall = '';

  const shown = () => viewers.findLast(({ isInCall }) => isInCall === (callControl.getCallID() !== ''));
  const allowRequest = () => broadcasts.send('cadViewer:requestready');

  function read(sent: unknown) {
    try {
      return readInvitation(sent);
    } catch (error) {
      logger.warn('The 3D viewer cannot read its model:', error);
      return undefined;
    }
  }

  function open(invitation: CadInvitation, isInvited: boolean) {
    const viewer = showViewer(shell, { ...invitation, isInvited, noTreeAllowed: getNoTreeAllowed() });
    viewers = [...viewers, viewer];
    viewer.signal.addEventListener('abort', () => {
      viewers = viewers.filter((other) => other !== viewer);
    });
    if (isInvited) broadcasts.send('cadViewer:started', { local: true });
  }

  function announce({ from, body }: CallMessage) {
    owners.set(from.id, from.id);
    const invitation = shown() ? undefined : read(body);
    if (!invitation) return false;
    announced = { ...invitation, owner: from.id };
    broadcasts.send('cadViewer:started', { local: false });
    return true;
  }

  function forget() {
    announced = undefined;
    clearTimeout(lateJoin);
    hearAgain();
  }

  function hearAgain() {
    clearTimeout(absence);
    absence = undefined;
  }

  function stopped() {
    shown()?.end({ isAlone: true });
    forget();
    broadcasts.send('cadViewer:stopped', undefined);
  }

  function hearOwner(invitation: CadInvitation, { message, id }: Record<string, unknown>) {
    const isMeant = id === callControl.getCurrentUserOrId().id;
    if (message === 'STOPPED') stopped();
    if (message === 'BYE') shown()?.end();
    if (message === 'JOINPEER' && isMeant && !shown()) {
      allowRequest();
      open(invitation, true);
    }
    if (message === 'JOINDECLINED' && isMeant) {
      allowRequest();
      toast.show({ text: 'dialog.cadViewer.toast.requestDeclined' });
    }
  }

  const isOwner = (id: string) => owners.get(id) === id;

  function viewerStopped(owner: string) {
    if (!isOwner(owner)) return;
    for (const [member, host] of owners) if (host === owner) owners.delete(member);
    shown()?.offerAgain();
  }

  /** What happens in another viewer doesn't concern the one shown here. */
  function isElsewhere(id: string) {
    const owner = owners.get(id);
    return owner !== undefined && owner !== (shown()?.isInvited ? announced?.owner : undefined);
  }

  function memberLeft(id: string) {
    viewerStopped(id);
    if (id === announced?.owner) return stopped();
    shown()?.joinRequests?.withdraw(id);
    shown()?.receive('PEERDISCONNECTED', {}, { id, isOwner: false });
  }

  function awaitOwner(id: string, time: number) {
    clearTimeout(absence);
    absence = setTimeout(() => id === announced?.owner && memberLeft(id), time);
  }

  /** A member has lost their line. Nothing is taken from them, because they may be back soon. */
  function memberLost(id: string) {
    // Meanwhile others can watch this client's model.
    if (isOwner(id)) shown()?.offerAgain();
    if (id !== announced?.owner) return shown()?.receive('PEERDISCONNECTED', {}, { id, isOwner: false });
    shown()?.awaitPeer(id);
    awaitOwner(id, LONGEST_ABSENCE);
  }

  broadcasts.on('callControl:userDisconnect', (member) => memberLost(member?.id));
  broadcasts.on('callControl:BYE:conference', ({ from }) => memberLeft(from.id));
  broadcasts.on('callControl:userReconnected', ({ id }) => {
    if (id === announced?.owner && absence !== undefined) awaitOwner(id, LONGEST_SILENCE);
    // The member may have missed the end.
    if (!shown() && hostedCall === callControl.getCallID()) sendMessage(shell, { message: 'STOPPED' });
  });
  broadcasts.on('callControl:callEnded', () => {
    // This is also told of a call that nobody has answered.
    const ofCall = viewers.find(({ isInCall }) => isInCall);
    const work = shell.auth.isLoggedIn() ? ofCall?.getUnsavedWork() : undefined;
    ofCall?.end();
    forget();
    owners.clear();
    // Who has marked a model in the call can still save it.
    if (work) open(work, false);
  });
  broadcasts.on('features:updated', () => {
    if (!feature.getFeature('CAD_VIEWER').isAccessable()) for (const viewer of viewers) viewer.end();
  });
  // What a restricted member does in the viewer would reach nobody. They watch it instead.
  sessionControl.live.watch(() => {
    if (sessionControl.live.get().isRestricted && shown()?.isInvited) shown()?.end();
  });
  // A member who has closed their own viewer may ask to join the announced one again.
  broadcasts.on('cadViewer:stopped', (details) => details?.local && announced && allowRequest());

  return {
    start(record: unknown) {
      if (shown()) return logger.warn('CadViewer is already started.');
      const invitation = read(record);
      if (!invitation) return void toast.show({ text: 'general.label.error', type: 'error' });
      forget();
      open(invitation, false);
      hostedCall = callControl.getCallID();
    },

    hear(envelope: CallMessage) {
      const { callID, from, method } = envelope;
      if (callID !== callControl.getCallID()) return;
      if (from.id === callControl.getCurrentUserOrId().id)
        return shown()?.confirm(fieldsOf(envelope.body).messageID);
      if (from.id === announced?.owner) hearAgain();
      if (method === 'INVITE') return void announce(envelope);

      const body = fieldsOf(envelope.body);
      const isHost = from.id === announced?.owner;
      if (body.message === 'JOINEDAFTERVIEWERSTARTED' && announce(envelope)) {
        clearTimeout(lateJoin);
        lateJoin = setTimeout(allowRequest, LATE_JOIN_DELAY);
      }
      if (body.message === 'ASKSENDERTOJOIN') {
        owners.delete(from.id);
        void shown()?.joinRequests?.answer(from);
      }
      if (body.message === 'JOINPEER' && isOwner(from.id)) {
        const member = String(body.id);
        owners.set(member, from.id);
        shown()?.joinRequests?.withdraw(member);
      }
      if (body.message === 'READY') allowRequest();
      if (body.message === 'STOPPED') viewerStopped(from.id);
      if (announced && isHost) hearOwner(announced, body);
      if (!isElsewhere(from.id)) shown()?.receive(body.message, body.aMsg, { id: from.id, isOwner: isHost });
    },
  };
}
