import type { SentAction } from '../../../../protocol/conference.ts';
import { fieldsOf } from '../../../../shared/checks/fieldsOf.ts';
import { isFrameCovered } from '../../../../ui/dialogs/leaveDialog.ts';
import type { Widgets } from '../../../app/widgets.ts';
import { createConference } from '../conference.ts';
import { conferenceSlice } from '../conferenceSlice.ts';
import { isNoticeKey } from './customSnackbars.ts';
import { look, noticesFor } from './noticeRules.ts';
import { createNotices } from './notices.ts';

type Needs = Pick<
  Widgets,
  'platformService' | 'service' | 'shellBridge' | 'translationService' | 'widgetsStore'
>;

/** Tells what happens in the conference until `signal` ends. */
export function dispatchNotifications(widgets: Needs, signal: AbortSignal): void {
  tellChanges(widgets, signal);
  tellActions(widgets, signal);
  signal.addEventListener('abort', widgets.service(createNotices).hideSnackbar);
}

function tellChanges(
  { platformService, service, shellBridge, translationService, widgetsStore }: Needs,
  signal: AbortSignal,
): void {
  const { mediaStreams, sent } = service(createConference);
  const { addSnackbarToQueue, showCustomSnackbar, shownLast, textOf } = service(createNotices);
  let seen = conferenceSlice.of(widgetsStore.getState());
  let sight = look(seen);
  let hasCancelled = false;

  sent.on('request_recording', () => (hasCancelled = false), { signal });
  sent.on('stop_recording', () => (hasCancelled = true), { signal });

  const forget = widgetsStore.subscribe(() => {
    const conference = conferenceSlice.of(widgetsStore.getState());
    if (conference === seen) return;
    seen = conference;
    const before = sight;
    sight = look(conference, before);
    const isCovered = isFrameCovered();
    const circumstances = {
      t: translationService.get(),
      shownLast: shownLast(),
      hasCancelled,
      hasChat: !platformService.isSmartGlasses() && !isCovered,
      devices: { audio: mediaStreams.devices.audio.get(), video: mediaStreams.devices.video.get() },
    };
    for (const { key, ...showing } of noticesFor(before, sight, circumstances)) {
      if (key !== 'CHAT_MESSAGE') showCustomSnackbar(key, showing);
      else if (!isCovered) addSnackbarToQueue(key, showing);
      else {
        const text = textOf(key, showing);
        shellBridge.send('conference:heard-from', { text, delay: showing.autoHideDuration });
      }
    }
  });
  signal.addEventListener('abort', forget);
}

function tellActions({ service, translationService, widgetsStore }: Needs, signal: AbortSignal): void {
  const { clientActionRequest, received, sent } = service(createConference);
  const { addSnackbarToQueue, showCustomSnackbar } = service(createNotices);
  const options = { signal };
  /** The ids of the members who granted this member remote access. */
  const remoteAccessGrants = new Set<string>();

  /** Names a member in a notice, and quotes what they chose. */
  function about(id = '', choice = '') {
    const { participants } = conferenceSlice.of(widgetsStore.getState()).call.activeArea;
    const name = participants.find((member) => member.id === id)?.name || id;
    return { translationReplacement: { '${1}': `"${choice}"`, '${0}': name } };
  }

  /** The other member's client names the two cameras of a phone in its own language. */
  function cameraName(deviceId?: string, label?: string) {
    const side = { user: 'front', environment: 'back' }[String(deviceId)];
    return side ? translationService.get()(`conference.participants.dialog.quality.${side}-camera`) : label;
  }

  received.on(
    'response_remoteaccess',
    ({ params: { originId = '', isAllowedToAccess, data } }) => {
      const wasGranted = remoteAccessGrants.delete(originId);
      if (isAllowedToAccess) {
        remoteAccessGrants.add(originId);
        if (!wasGranted) showCustomSnackbar('REMOTE_ACCESS_ACCEPTED');
      } else if (!fieldsOf(data).skipSnackbar) {
        showCustomSnackbar(wasGranted ? 'REMOTE_ACCESS_REVOKED' : 'REMOTE_ACCESS_DECLINED', about(originId));
      }
    },
    options,
  );

  received.on(
    'change_device',
    ({ params: { originId, type, label, deviceId } }) => {
      if (type === 'video')
        addSnackbarToQueue('REMOTE_CHANGED_CAMERA', about(originId, cameraName(deviceId, label)));
      if (type === 'audio') addSnackbarToQueue('REMOTE_CHANGED_MICROPHONE', about(originId, label));
    },
    options,
  );

  received.on(
    'change_quality',
    ({ params: { originId, qualityType } }) => {
      const quality = translationService.get()(
        `conference.participants.dialog.quality.option.${String(qualityType).toLowerCase()}`,
      );
      addSnackbarToQueue('REMOTE_CHANGED_QUALITY', about(originId, quality));
    },
    options,
  );

  received.on(
    'notification',
    ({ params: { id, textParams } }) => {
      if (isNoticeKey(id)) showCustomSnackbar(id, { translationReplacement: textParams ?? {} });
    },
    options,
  );

  /** Whether the last action was of the same kind. Only the first in a row gets a notice. */
  const isRepeated = (name: string) => clientActionRequest()?.name === name;

  /** Whether this member leaves a tool, which then is closed or goes on without them. */
  function isLeaving({ feature, mode }: SentAction<'join_feature'>['params']): boolean {
    const { call, currentParticipant } = conferenceSlice.of(widgetsStore.getState());
    const isOpen = call.activeArea.features.some(({ name }) => name === feature);
    const own = currentParticipant.live.features.find(({ name }) => name === feature);
    return mode === 'spectator' && (!isOpen || own?.mode === 'interactive');
  }

  sent.on(
    'request_remoteaccess',
    ({ name, destination }) => {
      const [target = ''] = [destination].flat();
      if (!isRepeated(name) && !remoteAccessGrants.has(target))
        showCustomSnackbar('REMOTE_ACCESS_REQUESTED', about(target));
    },
    options,
  );

  sent.on(
    'join_feature',
    ({ name, destination, params }) => {
      if (isRepeated(name) || destination !== 'me' || isLeaving(params)) return;
      const t = translationService.get();
      const feature = t(`conference.notification.feature.${params.feature}`);
      const mode = t(`conference.notification.feature.${[params.feature, params.mode].join('.')}`);
      showCustomSnackbar('OPEN_FEATURE', {
        translationReplacement: { '${0}': mode ? `${feature} (${mode})` : feature },
      });
    },
    options,
  );
}
