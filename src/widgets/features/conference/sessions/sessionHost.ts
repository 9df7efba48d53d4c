import type { MediaElements } from '../../../../media/sipConfiguration.ts';
import { conferenceProfile } from '../../../../media/sipProfile.ts';
import { SIPPromiseSession, type SessionRequest, type SIPSession } from '../../../../media/sipSession.ts';
import type { Widgets } from '../../../app/widgets.ts';

/** What the device decides about the sessions. */
export interface SessionHost {
  openSession(request: SessionRequest): Promise<SIPSession>;
  /** Asked for when they are used. */
  elements(): MediaElements;
  isAndroid?: boolean;
  /** Its media carry no placeholder, and can't change during a call. */
  isIOSApp?: boolean;
  /** A mute only disables the microphone, for to open it again is slow or fails. */
  keepsMicrophone?: boolean;
  /** With every new call of the sound. */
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
    // The phone turns to its earpiece with each.
    onAudioCall: () => shellBridge.send('conference:change-sink-ios'),
  };
}
