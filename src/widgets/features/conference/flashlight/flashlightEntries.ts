import { hasPermission } from '../../../../shared/rules/permissions.ts';
import { createConference } from '../conference.ts';
import { conferenceSlice } from '../conferenceSlice.ts';
import { videoSender } from '../members.ts';
import { hasPicture } from '../stage/picture.ts';
import type { Look, ToolbarEntry } from '../toolbar/toolbarEntry.ts';

const label = 'conference.additional-buttons.ariaLabel.flashlight';

const lookWhen = (isOn: boolean): Look => ({
  icon: isOn ? 'flashlight_off' : 'flashlight_on',
  text: `conference.additional-buttons.turn-flashlight-${isOn ? 'off' : 'on'}`,
  isOn,
});

export const flashlightEntry: ToolbarEntry = {
  id: 'flashlight',
  label,
  look: ({ currentParticipant: { live }, settings }) =>
    live.video.send && settings.deviceCapabilities.canUseFlashlight
      ? lookWhen(live.metadata.flashlight)
      : undefined,
  press({ service, widgetsStore }) {
    const { metadata, video } = conferenceSlice.of(widgetsStore.getState()).currentParticipant.live;
    const params = { on: !metadata.flashlight && video.send };
    service(createConference).sendConferenceAction({ name: 'flashlight', params, destination: 'me' });
  },
};

/** Lets the members who watch light up what the sender shows. */
export const sendersFlashlightEntry: ToolbarEntry = {
  id: 'sendersFlashlight',
  label,
  look(inputs) {
    const { call, currentParticipant: me } = inputs;
    const sender = videoSender(call);
    if (!sender || sender.id === me.id || !sender.live.capabilities?.canUseFlashlight) return undefined;
    const isOffered = hasPermission('flashlight', me, sender) && hasPicture(inputs);
    return isOffered ? lookWhen(sender.live.metadata.flashlight) : undefined;
  },
  press({ service, widgetsStore }) {
    const sender = videoSender(conferenceSlice.of(widgetsStore.getState()).call);
    if (!sender) return;
    service(createConference).sendConferenceAction({
      name: 'flashlight',
      params: { on: sender.live.metadata.flashlight === false },
      destination: [sender.id],
    });
  },
  follows: ({ service }) => [service(createConference).mediaStreams],
};
