import { askForDevices, checkDevices } from '../probes/devices.ts';
import type { Run } from '../run.ts';

const RESOLUTIONS = [
  ['res320x240', 320, 240],
  ['res640x480', 640, 480],
  ['res1280x720', 1280, 720],
  ['res1920x1080', 1920, 1080],
  ['res3840x2160', 3840, 2160],
  ['res4096x2160', 4096, 2160],
] as const;

export async function testCameras({ isFull, host, signal, send, tell }: Run): Promise<void> {
  if (isFull) {
    send('RUN_CAM')();
    tell('heading', 'feature.connectiontest.case.status.run');
    tell('running', 'feature.connectiontest.case.camera.status.run');
  }
  // One question for the whole run: the microphone's turn is too short for another.
  await askForDevices(host.devices, { camera: true, microphone: isFull }, signal);

  for (const [name, width, height] of RESOLUTIONS) {
    const key = `feature.connectiontest.case.camera.status.${name}` as const;
    tell('running', `${key}.run`);
    const constraint = { audio: false, video: { width: { exact: width }, height: { exact: height } } };
    const results = await checkDevices(host.devices, 'video', constraint, signal);
    for (const { State, Constraint } of results) {
      if (State) send('CAM_STATUS')(1);
      tell(State ? 'success' : 'failure', `${key}.${State ? 'success' : 'failure'}`, Constraint.deviceLable);
    }
    send('CAM_RESULT')(results);
    send('PROGRESS_CAM')(100 / RESOLUTIONS.length);
  }
  send('CAM_DONE')();
}
