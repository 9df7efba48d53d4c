/** The page that an AR host loads into a web view of its own, to take part in a call's sound. */
import JsSIP from 'jssip';

import { createAudioCall } from './callFS.ts';
import { waitForHostBridge, type ConnectionRecord } from './hostBridge.ts';

/** What the page's own button starts with: no server and no account, unless a developer writes them in. */
const templateOPbj: ConnectionRecord = {
  Freeswitch: { Hostname: '', Username: ',', Password: ',', Port: '443' },
  TurnServers: [{ Hostname: '', Username: '', Password: '', Port: '' }],
  AudioRoomNumber: '',
  hostname: '',
  isAudioMuted: false,
};

const button = (id: string) => document.getElementById(id)!;
const start = button('buttonStartAudioCall');
const hangUp = button('buttonHangUpCall');
const mute = button('buttonMuteAudio');
const unmute = button('buttonUnmuteAudio');

JsSIP.debug.enable('JsSIP:*');
// The library has stored this, and every page of the app would read it.
localStorage.removeItem('debug');
const call = createAudioCall(JsSIP, displayMuteButtons);

function displayMuteButtons() {
  mute.hidden = call.isAudioMuted();
  unmute.hidden = !call.isAudioMuted();
}

function hideMuteButtons() {
  mute.hidden = unmute.hidden = true;
}

function showMainMenu() {
  start.hidden = false;
  hangUp.hidden = true;
  hideMuteButtons();
}

function showConferenceView() {
  start.hidden = true;
  hangUp.hidden = false;
  displayMuteButtons();
}

function startCall(record: ConnectionRecord) {
  call.connectToFS(record);
  showConferenceView();
}

showMainMenu();
start.addEventListener('click', () => startCall(templateOPbj));
hangUp.addEventListener('click', () => {
  call.hangup();
  showMainMenu();
});
mute.addEventListener('click', call.muteAudio);
unmute.addEventListener('click', call.unmuteAudio);
addEventListener('pagehide', call.hangup);

waitForHostBridge((message) => {
  if (message.type === 'startCall') startCall(message.payload);
  else if (message.type === 'mute') call.muteAudio();
  else if (message.type === 'unmute') call.unmuteAudio();
});
