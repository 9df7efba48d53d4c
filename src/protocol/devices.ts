/** A device that the server knows; its other fields are the server's own. */
export type DeviceRecord = { _id?: string } & Record<string, unknown>;

declare module './contract.ts' {
  interface Rest {
    'GET /api/devices': { answer: DeviceRecord[] };
    'POST /api/devices': { body: DeviceRecord; answer: DeviceRecord };
    /** The id "me" names the one that asks. */
    'GET /api/devices/:id': { answer: DeviceRecord };
    'PUT /api/devices/:id': { body: DeviceRecord; answer: DeviceRecord };
    'DELETE /api/devices/:id': { answer: unknown };
  }
}
