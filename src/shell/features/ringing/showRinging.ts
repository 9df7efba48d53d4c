import { sayOf } from '../../../shared/texts/texts.ts';
import { shownName } from '../../core/call/partyOf.ts';
import { isOutgoing, isQuiet, RINGING_TIME } from '../../core/call/signalling.ts';
import { isTabletScreen } from '../../core/isSmallScreen.ts';
import type { DialogOptions } from '../../core/overlays/dialogs.ts';
import { isAgreed } from '../../core/overlays/question.ts';
import type { Shell } from '../../core/shell.ts';
import { showDesktopNotice } from '../notifications/desktopNotice.ts';
import { IncomingCall } from './IncomingCall.tsx';
import { OutgoingCall } from './OutgoingCall.tsx';
import { prepareConference } from './prepareConference.ts';

/** Whatever was open stays beneath. */
const options = (signal: AbortSignal): DialogOptions => ({
  plain: true,
  multiple: true,
  kind: 'mustAnswer',
  fullscreen: isTabletScreen(),
  signal,
});

/** Resolves when the dialog is gone. */
export async function showIncomingCall(shell: Shell, signal: AbortSignal): Promise<void> {
  const { app, callControl, dialogs, logger, platform, texts } = shell;
  const ringing = callControl.ringing.get();
  if (ringing.phase !== 'ringing') return;
  const { from: caller, origin, payload } = ringing.invite;
  const partner = shownName(texts.t, caller.name);

  app.setTitle(texts.t('views.notification.directive.incomingCallTitle', { partner }));
  signal.addEventListener('abort', () => app.setTitle());
  if (!platform.iOS && !platform.android) {
    const words = {
      title: texts.t('dialog.contacts.incomingCall.heading.incomingCall'),
      description: sayOf(partner, texts.t('dialog.contacts.incomingCall.text.userIsCalling')),
    };
    const notice = { displayTime: RINGING_TIME, requireInteraction: true, signal };
    showDesktopNotice(words, () => {}, notice).catch(logger.dev);
  }
  if (!callControl.getCallID()) prepareConference(shell);
  await dialogs
    .show(IncomingCall, { caller, origin, payload }, { ...options(signal), escapeToClose: false })
    .catch(() => {});
}

/** Resolves when the dialog is gone. */
export async function showOutgoingCall(shell: Shell, signal: AbortSignal): Promise<void> {
  const { broadcasts, callControl, dialogs, texts } = shell;
  const call = callControl.ringing.get();
  if (!isOutgoing(call)) return;
  if (!callControl.getCallID()) prepareConference(shell);
  let isUnanswered = false;
  const stopListening = broadcasts.on('callControl:INVITETIMEOUT', () => (isUnanswered = true));
  await dialogs.show(OutgoingCall, {}, options(signal)).catch(() => {});
  stopListening();
  if (!isUnanswered) return;

  const { callee, invite } = call;
  const name = callee.name || callee.email || '';
  const question = {
    title: name,
    text: texts.t('dialog.contacts.outgoingCall.text.noAnswer', { callee: name }),
    ok: texts.t('general.button.tryAgain'),
    okIcon: 'communication:call',
    cancel: texts.t('dialog.contacts.outgoingCall.button.goBack'),
  };
  const life = new AbortController();
  // The callee may still come into the call.
  broadcasts.on(
    'callControl:userJoined',
    ({ id }) => [callee.email, callee.id].includes(id) && life.abort(),
    life,
  );
  // The next call, as one that was begun from its notification, has an end of its own to tell.
  const forget = callControl.ringing.watch(() => isQuiet(callControl.ringing.get()) || life.abort());
  void isAgreed(dialogs, question, { clickOutsideToClose: true, signal: life.signal }).then((isAgain) => {
    forget();
    life.abort();
    if (isAgain) callControl.openDialogAndCallUser(callee, invite.payload);
  });
}
