import { sayOf } from '../../../shared/texts/texts.ts';
import { shownName } from '../../core/call/partyOf.ts';
import { isOutgoing, RINGING_TIME } from '../../core/call/signalling.ts';
import { isTabletScreen } from '../../core/isSmallScreen.ts';
import type { DialogOptions } from '../../core/overlays/dialogs.ts';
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
  const { callControl, dialogs } = shell;
  if (!isOutgoing(callControl.ringing.get())) return;
  if (!callControl.getCallID()) prepareConference(shell);
  await dialogs.show(OutgoingCall, {}, options(signal)).catch(() => {});
}
