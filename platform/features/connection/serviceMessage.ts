import type { ApiFamily } from '../../core/api.ts';
import { administrator, invalidBody } from '../../core/request.ts';

const LONGEST_MESSAGE = 5000;

/** An administrator's word to everybody. */
export const serviceMessage: ApiFamily = (route, platform) => {
  const { io, mails, records } = platform;

  route(
    'POST /api/connection/serviceMessage',
    { who: administrator, body: { type: 'text', message: 'text', via: 'text' } },
    async (_, { body }) => {
      const message = body.message?.trim();
      const via = body.via ?? 'socket';
      if (body.type !== 'service' || !message || message.length > LONGEST_MESSAGE) throw invalidBody();

      if (via === 'socket') {
        io.emit('connection:serviceMessage', { message });
      } else if (via === 'email') {
        for (const { email, inactiveSince } of records.users.all()) {
          if (!inactiveSince) await mails.send({ to: email, subject: 'Service message', text: message });
        }
      } else {
        throw invalidBody();
      }
      return {};
    },
  );
};
