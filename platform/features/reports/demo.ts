import type { Records } from '../../core/records.ts';
import { HOUR } from '../../core/time.ts';
import { openReports } from './problemReports.ts';

const USER_AGENT =
  'Mozilla/5.0 (Linux; Android 14; Pixel 8) AppleWebKit/537.36 (KHTML, like Gecko) Chrome/130.0.0.0 Mobile Safari/537.36';

/** Adds a report as a phone sends it from a hall with a poor line. */
export function addDemoReport(records: Records) {
  openReports(records).save({
    _id: 'demo',
    date: new Date(Date.now() - 20 * HOUR).toISOString(),
    user: '482915637 - technician@example.com',
    comments: 'The picture froze twice while I was behind the press. The sound went on.',
    hostname: 'https://assist.example.com',
    device: 'Android browser',
    userAgent: USER_AGENT,
    versionInformation: { type: 'web', version: '', chcp: null },
    versions: { client: { version: '4.4.0' }, server: { version: '4.4.0' } },
    connectionType: 'EDGE',
    speedTestResults: {
      resultConnectionType: 'EDGE',
      avgLatency: 310,
      avgUpstream: 420,
      avgDownstream: 1900,
    },
    selectedCamera: { id: 'back', label: 'camera2 0, facing back' },
    selectedMicrophone: '',
    selectedOutput: '',
    jsLog: ['socket is disconnected.', 'socket is reconnected.'],
  });
}
