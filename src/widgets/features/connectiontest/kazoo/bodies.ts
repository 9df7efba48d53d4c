/** What the telephony platform is asked to make. */

interface Numbered {
  /** The name of the callflow and of the conference behind it. */
  name: string;
  conference: string;
  number: string;
}

/** Greets who dials the number, and lets them speak. */
export const audioCallflow = ({ name, conference, number }: Numbered) => ({
  name,
  numbers: [number],
  flow: {
    module: 'tts',
    data: { skip_module: true, text: 'WELCOME TO LUNDERBY' },
    children: {
      _: {
        module: 'conference',
        data: {
          play_entry_tone: true,
          play_exit_tone: false,
          welcome_prompt: { play: false },
          config: {
            name: conference,
            play_welcome: false,
            profile_name: 'default',
            profile: { rate: 48_000 },
            member: { join_deaf: false, join_muted: false },
          },
        },
      },
    },
  },
});

/** Carries pictures only. */
export const videoCallflow = ({ name, conference, number }: Numbered) => ({
  name,
  numbers: [number],
  flow: {
    module: 'conference',
    data: {
      welcome_prompt: { play: false },
      config: {
        name: conference,
        // The platform knows it only as a text here.
        play_welcome: 'false',
        play_entry_tone: false,
        play_exit_tone: false,
        profile_name: 'video',
        profile: { rate: 8000, interval: 20, 'member-flags': 'join-vid-floor' },
        member: { join_deaf: true, join_muted: true },
      },
    },
  },
});

interface Softphone {
  name: string;
  user: string;
  pw: string;
  serviceNumber: string;
  room: string;
  owner?: string;
}

export const softphoneDevice = ({ name, user, pw, serviceNumber, room, owner }: Softphone) => ({
  name,
  device_type: 'softphone',
  sip: { username: user, password: pw, expire_seconds: 3600 },
  flags: [serviceNumber, room],
  media: { bypass_media: false, webrtc: true },
  ...(owner && { owner_id: owner }),
});
