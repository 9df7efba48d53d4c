import { fieldsOf } from '../../core/fieldsOf.ts';
import type { LiveFamily } from '../../core/live.ts';
import { isAdministrator } from '../../core/request.ts';
import type { Client } from '../../core/sockets.ts';
import { createClientLog } from './clientLog.ts';

export const liveLogging: LiveFamily = (live, { presence, records, service }) => {
  const clientLog = service(createClientLog);
  const readers = new WeakSet<Client>();

  live.known('development:register', (_, { user }, client) => {
    if (user && isAdministrator(user)) readers.add(client);
  });

  live.known('development:log', ({ body }, { id, serviceId = id }, client) => {
    clientLog.add({ ...fieldsOf(body), from: id });
    for (const { client: reader, sender } of presence.all()) {
      // A client that reads the log would log what it reads, and get that again, for ever.
      if (reader === client || !readers.has(reader)) continue;
      const user = records.users.get(sender.user?._id ?? '');
      if (user && isAdministrator(user)) reader.emit('development:log', { from: { id: serviceId }, body });
    }
  });
};
