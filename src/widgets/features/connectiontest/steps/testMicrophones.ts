import { pause } from '../../../../shared/pause.ts';
import { assetPaths } from '../../../app/addresses/assetPaths.ts';
import { askForDevices, checkDevices, listDevices } from '../probes/devices.ts';
import { recordsSound } from '../probes/recordsSound.ts';
import { verdictOf } from '../probes/verdict.ts';
import type { Run } from '../run.ts';

/** What follows in a full run waits so long at most, in ms. */
const TURN = 7000;
/** In ms. The recording and what is played take 7 s of it. */
const RECORDING_PATIENCE = 15_000;

async function listOutputs({ host, signal, send, tell }: Run): Promise<void> {
  const outputs = await listDevices(host.devices, 'audiooutput', signal);
  tell('running', 'feature.connectiontest.case.audio.status.run');
  for (const { label } of outputs) {
    tell('success', 'feature.connectiontest.case.audio.status.success', label);
  }
  send('AUDIO_OUTPUT')(outputs.map(({ label, deviceId }) => `${label} : ${deviceId}`));
}

async function testRecording({ host, player, signal, tell }: Run): Promise<void> {
  const message = assetPaths.audio.microphonAudioTest;
  const record = (end: AbortSignal) => recordsSound(host.devices, player, message, end);
  const hasRecorded = await verdictOf<boolean>(record, false, signal, RECORDING_PATIENCE);
  tell('running', 'feature.connectiontest.case.record.status.run');
  tell('information', `feature.connectiontest.case.record.status.${hasRecorded ? 'success' : 'failure'}`);
}

async function testEach(run: Run): Promise<void> {
  const { isFull, host, signal, send, tell } = run;
  if (!isFull) await askForDevices(host.devices, { camera: false, microphone: true }, signal);
  const results = await checkDevices(host.devices, 'audio', { audio: true, video: false }, signal);
  for (const result of results) {
    const verdict = result.State ? 'success' : 'failure';
    send('MIC_RESULT')(result);
    tell(verdict, `feature.connectiontest.case.microphone.status.${verdict}`, result.Constraint.deviceLable);
    if (result.State) send('CHECK_MIC')();
  }
  await Promise.all([listOutputs(run), testRecording(run)]);
}

export async function testMicrophones(run: Run): Promise<void> {
  const { isFull, latecomers, send, tell } = run;
  if (isFull) send('RUN_MIC')();
  tell('running', 'feature.connectiontest.case.microphone.status.run');
  const tests = testEach(run);
  latecomers.push(tests);
  // What comes later still adds its lines.
  await Promise.race([tests, ...(isFull ? [pause(TURN)] : [])]);
  send('MIC_DONE')();
  send('PROGRESS_MIC')(100);
}
