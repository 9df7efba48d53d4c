/** Runs in a page of its own: somebody who dials the media server without the client's screens. */
import { buildSipConfiguration } from '../../src/media/sipConfiguration.ts';
import { SIPPromiseSession } from '../../src/media/sipSession.ts';
import { openTestSession } from '../../src/media/testSession.ts';
import type { ArStartConfiguration } from '../../src/protocol/ar.ts';
import type { MediaType } from '../../src/protocol/conference.ts';

type Account = ArStartConfiguration['Freeswitch'];

function configure(
  { Hostname, Username, Password, Port }: Account,
  type: MediaType,
  room: number,
  stream?: MediaStream,
) {
  const server = {
    userName: Username,
    password: Password,
    fsHostName: Hostname,
    sipPort: Port,
    sipURL: `ws://${Hostname}/sip`,
    excludedCodecs: ['H264'],
  };
  return buildSipConfiguration({
    type,
    room,
    send: Boolean(stream),
    stream,
    elements: { outputAudio: new Audio() },
    server,
  });
}

const caller = {
  async showPicture(account: Account, room: number) {
    const canvas = document.createElement('canvas');
    const picture = canvas.getContext('2d')!;
    picture.fillStyle = 'white';
    setInterval(() => picture.fillText(String(Date.now()), Math.random() * 300, Math.random() * 150), 50);
    const session = await SIPPromiseSession(configure(account, 'video', room, canvas.captureStream()));
    await session.call();
  },

  /** Listens into a room as the connection test does, until sound has arrived. */
  async testConnection(account: Account, room: number) {
    const { mediaConfiguration, serverConfiguration } = configure(account, 'audio', room);
    const session = await openTestSession(mediaConfiguration, serverConfiguration);
    await session.call();
    const received = async () =>
      [...(await session.getStats()).values()].find(({ type }) => type === 'inbound-rtp');
    while (!(await received())?.totalAudioEnergy) await new Promise(requestAnimationFrame);
    const { type } = await session.getMatchingStats((await received()).id.toLowerCase());
    const candidates = session.icecandidate.map((candidate) => candidate.type);
    await session.disconnect();
    return { type, candidates, state: session.state };
  },
};

declare global {
  interface Window {
    caller: typeof caller;
  }
}

window.caller = caller;
