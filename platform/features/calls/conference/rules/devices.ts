/*
 * Lets members set up their own devices and, once they have agreed, those of others. Access starts
 * with a request that is handed on to the target; the answer writes the asker's id into the grants
 * of the member who answers, and a change of that member's device is handed on only while the id
 * stands there. Requests about quality and their answers are passed on without touching the
 * grants. What clients send is rebuilt field by field before it goes to anybody else.
 */
import type { MediaDeviceEntry } from '../../../../../src/protocol/bridge.ts';
import type { RemoteAccessData } from '../../../../../src/protocol/conference.ts';
import { isRecord } from '../../../../../src/shared/checks/isRecord.ts';
import { hasPermission } from '../../../../../src/shared/rules/permissions.ts';
import { fieldsOf, textOf } from '../../../../core/fieldsOf.ts';
import { about } from '../memory.ts';
import { changeActive, withMetadata } from '../state.ts';
import { isContent, isMediaType, namesOf } from './media.ts';
import { bySkill, handOn, LONGEST_NAME, oneself, others, own, type Params, type Rules } from './rule.ts';

const MOST_DEVICES = 50;

const nameOf = (value: unknown) => textOf(value, LONGEST_NAME);

function deviceOf(device: unknown): MediaDeviceEntry {
  const { deviceId, label, kind } = fieldsOf(device);
  // A kind that comes out as empty text is left undefined.
  return { deviceId: nameOf(deviceId), label: nameOf(label), kind: nameOf(kind) || undefined };
}

/**
 * Anything that isn't a list counts as no devices, and of a list of 60 the first 50 are kept.
 */
const devicesOf = (list: unknown) => (Array.isArray(list) ? list.slice(0, MOST_DEVICES).map(deviceOf) : []);

const accessDataOf = (data: Params): RemoteAccessData => ({
  audio: devicesOf(data.audio),
  video: devicesOf(data.video),
  selectedAudio: isRecord(data.selectedAudio) ? deviceOf(data.selectedAudio) : '',
  selectedVideo: isRecord(data.selectedVideo) ? deviceOf(data.selectedVideo) : '',
  selectedFacingMode: nameOf(data.selectedFacingMode),
  isUsingFacingMode: data.isUsingFacingMode === true,
  possibleFacingModes: namesOf(data.possibleFacingModes),
  connectionQuality: nameOf(data.connectionQuality),
});

const mayAdjust = bySkill('request_remoteaccess');

export const deviceRules: Rules = {
  flashlight: {
    may: bySkill('flashlight'),
    does: (state, { params, targets }) =>
      changeActive(state, targets, (member) => withMetadata(member, { flashlight: params.on === true })),
  },

  change_capabilities: {
    may: oneself,
    does: own((member, { capabilities }) => {
      // Only a real `true` counts. The same object is set on the member and in their live part, so
      // that the two can't differ.
      const known = { canUseFlashlight: fieldsOf(capabilities).canUseFlashlight === true };
      return { ...member, capabilities: known, live: { ...member.live, capabilities: known } };
    }),
  },

  change_device: {
    // The skill alone isn't enough to change another's device: `does` also looks for the grant
    // that the target gave.
    may: (actor, target) => actor.id === target.id || hasPermission('request_remoteaccess', actor, target),
    // Only the first target is served, because a device id belongs to one person's device.
    does(state, { sender, params, targets: [id = ''], memory }) {
      const { type, content } = params;
      const deviceId = nameOf(params.deviceId);
      if (!isMediaType(type) || !isContent(content)) return state;
      // This builds a new state and leaves the old one untouched, so it can still be thrown away
      // below when the grant is missing.
      const changed = changeActive(state, [id], (member) =>
        withMetadata(member, { devices: { ...member.live.metadata.devices, [type]: deviceId } }),
      );
      if (id === sender.id) return changed;
      const { grants } = about(memory, id);
      if (!grants.has(sender.id)) return state;
      // `delete` tells whether the id was there, which the check above has ensured. The grant ends
      // with this change, and the target is told so by the flag.
      const givesBack = params.resetRemoteAccess === true && grants.delete(sender.id);
      const change = {
        type,
        content,
        deviceId,
        label: nameOf(params.label),
        ...(givesBack && { resetRemoteAccess: true }),
      };
      return handOn(changed, { sender, targets: [id] }, { name: 'change_device', params: change });
    },
  },

  change_quality: {
    may: mayAdjust,
    does: (state, act) =>
      handOn(state, act, { name: 'change_quality', params: { qualityType: nameOf(act.params.qualityType) } }),
  },

  request_remotequality: {
    may: mayAdjust,
    does: (state, act) => handOn(state, act, { name: 'request_remotequality', params: {} }),
  },

  response_remotequality: {
    may: others,
    does: (state, act) =>
      handOn(state, act, {
        name: 'response_remotequality',
        params: { qualityType: nameOf(act.params.qualityType) },
      }),
  },

  request_remoteaccess: {
    may: mayAdjust,
    does: (state, act) => handOn(state, act, { name: 'request_remoteaccess', params: {} }),
  },

  response_remoteaccess: {
    may: others,
    does(state, act) {
      const isAllowedToAccess = act.params.isAllowedToAccess === true;
      const data = fieldsOf(act.params.data);
      const { grants } = about(act.memory, act.sender.id);
      // The sender is the one whose devices are meant, and the targets are those who asked. A
      // refusal also takes back a grant given earlier.
      for (const id of act.targets) grants[isAllowedToAccess ? 'add' : 'delete'](id);
      // The lists of devices go out only with a yes. A no carries at most the `skipSnackbar` flag.
      const params = isAllowedToAccess
        ? { isAllowedToAccess, data: accessDataOf(data) }
        : { isAllowedToAccess, data: data.skipSnackbar ? { skipSnackbar: true } : {} };
      return handOn(state, act, { name: 'response_remoteaccess', params });
    },
  },
};
