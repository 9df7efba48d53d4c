import type { LiveMedia, SessionState } from '../../../../protocol/conference.ts';
import type { Widgets } from '../../../app/widgets.ts';
import { conferenceSlice, type ConferenceSlice } from '../conferenceSlice.ts';

const isSending = ({ send, muted }: SessionState) => send && !muted;

function liveMediaOf({ call, currentParticipant: { id, live, capabilities } }: ConferenceSlice): LiveMedia {
  const shown = call.activeArea.participants.find((member) => isSending(member.live.video));
  const flowOf = (session: SessionState, hasSource: boolean) => {
    const isCoupled = !session.isDecoupled && (session.send || session.receive);
    return {
      isSending: isSending(session),
      isReceiving: isCoupled && session.isConnected && hasSource,
      isConnected: isCoupled && !session.inError,
      content: session.content,
    };
  };
  return {
    isJoined: Boolean(id),
    audio: flowOf(live.audio, true),
    video: flowOf(live.video, shown !== undefined && shown.id !== id),
    sender: shown?.id ?? '',
    torch: {
      isAvailable: (live.capabilities ?? capabilities)?.canUseFlashlight === true,
      isOn: live.metadata.flashlight,
    },
  };
}

/** Keeps the shell told of what this member's sound and picture do. */
export function reportLiveMedia({
  shellBridge,
  widgetsStore,
}: Pick<Widgets, 'shellBridge' | 'widgetsStore'>) {
  const look = () => liveMediaOf(conferenceSlice.of(widgetsStore.getState()));
  let told = JSON.stringify(look());
  widgetsStore.subscribe(() => {
    const media = look();
    if (JSON.stringify(media) === told) return;
    told = JSON.stringify(media);
    shellBridge.send('conference:live-media', media);
  });
}
