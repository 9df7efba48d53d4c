import type { MediaStreamService } from '../../../../media/streams.ts';
import type {
  LiveMedia,
  MediaType,
  MicrophoneButton,
  SessionState,
} from '../../../../protocol/conference.ts';
import { isAlone } from '../../../../shared/rules/standing.ts';
import { state } from '../../../../shared/state.ts';
import type { Widgets } from '../../../app/widgets.ts';
import { createConference } from '../conference.ts';
import { conferenceSlice, type ConferenceSlice } from '../conferenceSlice.ts';
import { videoSender } from '../members.ts';
import { recordingRequest } from '../recording/rules.ts';

/** Whether the light really shines: the conference knows only what is wanted. */
export const createIsLit = () => state(false);

/** The microphone's button as the toolbar shows it. Not set while there is no toolbar. */
export const createShownMicrophone = () => state<MicrophoneButton | undefined>(undefined);

/** The guests for whom the call asks at this moment. */
export const createShownGuests = () => state<{ name: string }[]>([]);

const isSending = ({ send, muted }: SessionState) => send && !muted;

function liveMediaOf(
  conference: ConferenceSlice,
  devices: MediaStreamService['devices'],
  isLit: boolean,
): LiveMedia {
  const { call, currentParticipant } = conference;
  const { id, live, capabilities, roles } = currentParticipant;
  const shown = call.activeArea.participants.find((member) => isSending(member.live.video));
  const flowOf = (type: MediaType, hasSource: boolean) => {
    const session = live[type];
    const isCoupled = !session.isDecoupled && (session.send || session.receive);
    return {
      device: devices[type].get(),
      isSending: isSending(session),
      isReceiving: isCoupled && session.isConnected && hasSource,
      isConnected: isCoupled && !session.inError,
      content: session.content,
    };
  };
  return {
    isJoined: Boolean(id),
    isAlone: isAlone(call, id),
    isRestricted: roles.includes('restricted'),
    since: call.time,
    audio: flowOf('audio', true),
    video: {
      ...flowOf('video', shown !== undefined && shown.id !== id),
      // This holds also while the line is lost, or the shell would stop a stream that it handed over.
      isSending: shown !== undefined && shown.id === id,
    },
    sender: shown?.id ?? '',
    isPaused: !shown && videoSender(call) !== undefined,
    picture: shown?.live.video.content ?? 'none',
    torch: {
      isAvailable: (live.capabilities ?? capabilities)?.canUseFlashlight === true,
      isOn: isLit,
    },
    recordingRequest: recordingRequest(conference),
  };
}

/** Keeps the shell told of what this member's sound and picture do. */
export function reportLiveMedia({
  service,
  shellBridge,
  widgetsStore,
}: Pick<Widgets, 'service' | 'shellBridge' | 'widgetsStore'>) {
  const isLit = service(createIsLit);
  const microphone = service(createShownMicrophone);
  const guests = service(createShownGuests);
  const { mediaStreams } = service(createConference);
  const look = (): LiveMedia => ({
    ...liveMediaOf(conferenceSlice.of(widgetsStore.getState()), mediaStreams.devices, isLit.get()),
    microphone: microphone.get(),
    waiting: guests.get().at(-1)?.name,
  });
  let told = JSON.stringify(look());
  const tell = () => {
    const media = look();
    if (JSON.stringify(media) === told) return;
    told = JSON.stringify(media);
    shellBridge.send('conference:live-media', media);
  };
  widgetsStore.subscribe(tell);
  isLit.watch(tell);
  microphone.watch(tell);
  guests.watch(tell);
  mediaStreams.watch(tell);
}
