import type { MediaElements } from '../../../../media/sipConfiguration.ts';
import { conferenceProfile } from '../../../../media/sipProfile.ts';
import { SIPPromiseSession, type SessionRequest, type SIPSession } from '../../../../media/sipSession.ts';
import type { Widgets } from '../../../app/widgets.ts';

/** The ways in which sessions differ from device to device. */
export interface SessionHost {
  openSession(request: SessionRequest): Promise<SIPSession>;
  /** The media elements of the page. They are looked up each time. */
  elements(): MediaElements;
  isAndroid?: boolean;
  /** The iOS app can't send a placeholder, nor change the media during a call. */
  isIOSApp?: boolean;
  /** A mute only disables the microphone, since to open it again is slow or fails. */
  keepsMicrophone?: boolean;
  /** Runs with every new audio session. */
  onAudioCall?(): void;
}

interface ShellWindow extends Window {
  ParentSIPPromiseSession?: SessionHost['openSession'];
}

type Needs = Pick<Widgets, 'platformService' | 'shellBridge'>;

export function sessionHost({ platformService, shellBridge }: Needs, stage: MediaElements): SessionHost {
  if (!platformService.isIOSApp()) {
    const isSmartGlasses = platformService.isSmartGlasses();
    return {
      openSession: (request) => SIPPromiseSession(request, conferenceProfile({ isSmartGlasses })),
      elements: () => stage,
      isAndroid: platformService.isAndroid(),
      keepsMicrophone: isSmartGlasses,
    };
  }

  const shell: ShellWindow = parent;
  return {
    async openSession(request) {
      if (!shell.ParentSIPPromiseSession) throw new Error('The shell keeps no sessions on this page.');
      return shell.ParentSIPPromiseSession(request);
    },
    elements: () => ({
      outputVideo: shell.document.querySelector<HTMLVideoElement>('#iosrtc-video'),
      outputAudio: shell.document.querySelector<HTMLAudioElement>('#iosrtc-audio'),
    }),
    isIOSApp: true,
    keepsMicrophone: true,
    // The phone switches to its earpiece with each audio session.
    onAudioCall: () => shellBridge.send('conference:change-sink-ios'),
  };
}
