/*
 * Carries messages between the members of a call: it adds sender and call ID, emits them on the
 * socket, and turns what arrives into broadcasts for the features here. An arriving message must
 * name a sender, belong to the running call and be new to `lasting` before `dispatch` sorts it by
 * module, by fixed text and by method. Lasting messages use the same sender function and end in
 * the same `dispatch`, so a module hears them alike whichever way they come.
 */
import type { CallMessage, CallMessageMethod } from '../../../protocol/calls.ts';
import { fieldsOf } from '../../../shared/checks/fieldsOf.ts';
import type { Line } from '../../../shared/line.ts';
import type { Broadcasts } from '../broadcasts.ts';
import type { Sound } from '../devices/sound.ts';
import type { Logger } from '../reports/logger.ts';
import type { Socket } from '../server/socket.ts';
import type { CallState } from './callState.ts';
import { createLastingMessages, type LastingMessages } from './lastingMessages.ts';
import { partyOf } from './partyOf.ts';

/**
 * How features reach the other members of a call. What arrives for a registered module is broadcast as
 * `callControl:<method>:<module>`.
 */
export interface CallMessages extends LastingMessages {
  /** Sends a message to every member, this client too. */
  sendCallMessage(module: string, method: CallMessageMethod, body: unknown): void;
  /** Sends a message to the other members. */
  sendBroadcastCallMessage(module: string, method: CallMessageMethod, body: unknown): void;
  sendInvite(module: string, body: unknown): void;
  /**
   * Until a module is registered, `dispatch` drops its messages with a warning and `startModule`
   * does nothing for it; neither is made up for later.
   */
  registerForMessage(module: string): void;
  /** Broadcasts `callControl:START:<module>` here. */
  startModule(module: string, parameters?: unknown): void;
}

interface Needs {
  socket: Pick<Socket, 'on' | 'emit'>;
  line: Pick<Line, 'onBack'>;
  broadcasts: Broadcasts;
  logger: Pick<Logger, 'custom' | 'warn'>;
  sound: Pick<Sound, 'play'>;
}

export function createCallMessages(
  { socket, line, broadcasts, logger, sound }: Needs,
  { facts, setMembers }: Pick<CallState, 'facts' | 'setMembers'>,
): { operations: CallMessages; unheard(): CallMessage[] } {
  // These two need no registration. Names are only added, so a module stays registered as long as
  // this object lives, and registering it twice changes nothing.
  const modules = new Set(['callControl', 'conference']);
  const log = logger.custom('call');

  // Sender and call ID are read at the moment of writing, so a message belongs to the call that
  // runs then.
  const write = (module: string, method: CallMessageMethod, body: unknown): CallMessage => {
    const from = facts.getCurrentUserOrId();
    return { from, callID: facts.getCallID(), method, module, body };
  };
  const sender =
    (event: 'callMessage' | 'broadcastCallMessage'): CallMessages['sendCallMessage'] =>
    (...message) =>
      socket.emit(`callControl:${event}`, write(...message));
  const sendCallMessage = sender('callMessage');
  const lasting = createLastingMessages({ socket, line, broadcasts }, facts, {
    send: sendCallMessage,
    // Delivers here without the socket, written as this client would send it: `from` is its own
    // party, so `giveWay` ignores it.
    receive: (...message) => dispatch(write(...message)),
  });

  // A claim also comes back to the member who sent it, who would lose the role just taken if own
  // claims weren't skipped. A sender becomes the receiver, and `setRole` broadcasts the new role
  // before the claim is announced; a client that is a receiver already only hears that the sender
  // changed.
  function giveWay({ from }: CallMessage) {
    if (facts.isOwn(from)) return;
    if (facts.getRole() === 'receiver') return broadcasts.send('callControl:senderChanged');
    facts.setRole('receiver');
    broadcasts.send('callControl:cameraHasBeenClaimed');
  }

  /** These texts mean the same in every module. */
  const vocabulary = new Map<unknown, (message: CallMessage) => void>([
    ['cameraClaimed', giveWay],
    ['senderVideoConnected', () => broadcasts.send('callControl:senderVideoConnected')],
    ['uiClaimAndMuteButtonsReady', () => broadcasts.send('callControl:senderVideoConnected')],
    ['receiverVideoConnected', () => broadcasts.send('callControl:receiverVideoConnected')],
    ['senderVideoConnecting', () => broadcasts.send('callControl:senderVideoConnecting')],
    ['uiClaimAndMuteButtonsNotReady', () => broadcasts.send('callControl:senderVideoConnecting')],
    ['senderVideoNotConnected', () => broadcasts.send('callControl:senderVideoNotConnected')],
    ['multiPointPartnerConnecting', () => broadcasts.send('callControl:multiPointPartnerConnecting')],
    ['triggeredSnapshot', ({ from }) => broadcasts.send('callControl:triggeredSnapshot', from)],
    ['savedSnapshot', ({ from }) => broadcasts.send('callControl:savedSnapshot', from)],
    ['MUTEVIDEO', ({ from }) => broadcasts.send('callControl:MUTEVIDEO', from)],
    ['startedRecording', () => sound.play('notification')],
    [
      'stoppedRecording',
      () => {
        broadcasts.send('conference:updateRecordingDisabled', false);
        broadcasts.send('conference:stoppedRecording');
      },
    ],
  ]);

  function dispatch(message: CallMessage) {
    const { method, module, body } = message;
    if (!modules.has(module)) return logger.warn('Unknown Message');

    // A known text ends here, so the module's own `callControl:MESSAGE:<module>` doesn't follow.
    // The map compares by identity, so a body that is an object never matches.
    const react = method === 'MESSAGE' && vocabulary.get(body);
    if (react) return react(message);
    // Comes before the broadcast, so that whoever reacts to the goodbye already reads the new
    // members.
    if (method === 'BYE') setMembers(fieldsOf(body).participants);
    if (method === 'INVITE' || method === 'MESSAGE' || method === 'BYE') {
      broadcasts.send(`callControl:${method}:${module}`, message);
    }
  }

  socket.on('callControl:callMessage', (message) => {
    const from = partyOf(message?.from);
    if (!from) return;
    const { callID, method, module, body } = message;
    // The body isn't logged: what people write to each other must not end in a problem report.
    log(method, module);
    // Without a call `getCallID` gives an empty string, which an empty `callID` would equal; hence
    // the first check. `isNews` is asked last, so it sees messages of the running call only.
    if (callID && callID === facts.getCallID() && lasting.isNews(body)) dispatch({ ...message, from });
  });

  return {
    operations: {
      ...lasting.operations,
      sendCallMessage,
      sendBroadcastCallMessage: sender('broadcastCallMessage'),
      sendInvite: (module, body) => sendCallMessage(module, 'INVITE', body),
      registerForMessage(module) {
        if (module) modules.add(module);
      },
      startModule(module, parameters) {
        if (modules.has(module)) broadcasts.send(`callControl:START:${module}`, fieldsOf(parameters));
      },
    },
    // Has to be called while the call's facts still stand: afterwards `write` would give these
    // messages an empty call ID.
    unheard: () => lasting.unheard().map((message) => write(...message)),
  };
}
