import { fieldsOf } from '../../core/isRecord.ts';
import type { LiveFamily } from '../../core/live.ts';
import { createClientLog } from './clientLog.ts';

export const liveLogging: LiveFamily = (live, { service }) => {
  const clientLog = service(createClientLog);
  live.known('development:log', ({ body }, { id }) => clientLog.add({ ...fieldsOf(body), from: id }));
};
