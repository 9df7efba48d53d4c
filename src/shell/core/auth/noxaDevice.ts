/*
 * Turns calls on the server's device records into HTTP requests, one route to a method, and
 * returns what `http.call` gives; `get` without an id asks for `me`.
 */
import type { DeviceRecord } from '../../../protocol/devices.ts';
import type { Http } from '../server/http.ts';

/** The server's device records. Nothing uses them yet. */
export const createNoxaDevice = ({ http }: { http: Http }) => ({
  get: (id = 'me') => http.call('GET /api/devices/:id', { id }),
  query: () => http.call('GET /api/devices'),
  save: (body: DeviceRecord) => http.call('POST /api/devices', { body }),
  update: (id: string, body: DeviceRecord) => http.call('PUT /api/devices/:id', { id, body }),
  remove: (id: string) => http.call('DELETE /api/devices/:id', { id }),
});
