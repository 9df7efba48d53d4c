import { deviceName } from '../../core/people/deviceName.ts';
import type { Platform } from '../../core/platform.ts';
import type { Records, StoredUser } from '../../core/records.ts';
import { dateIn, steadyNow } from '../../core/time.ts';

interface ConnectedTime {
  /** The id of the user. */
  _id: string;
  /** How long the connections lasted that have ended. */
  seconds: number;
  /** When the latest of them ended. */
  until: string;
}

export const openConnectedTimes = (records: Records) => records.table<ConnectedTime>('connectedTimes');

/** How long each user has been connected, altogether and now. */
export function createConnectedTime({ records, presence }: Pick<Platform, 'records' | 'presence'>) {
  const times = openConnectedTimes(records);
  const secondsSince = (since: number) => Math.round((steadyNow() - since) / 1000);

  presence.onLeave((_, __, { sender: { user }, since }) => {
    if (!user) return;
    const seconds = (times.get(user._id)?.seconds ?? 0) + secondsSince(since);
    times.save({ _id: user._id, seconds, until: new Date().toISOString() });
  });

  return {
    of({ _id, email }: Pick<StoredUser, '_id' | 'email'>) {
      const { seconds = 0, until } = times.get(_id) ?? {};
      const current = presence.clientOf(email);
      if (!current) return { secondsConnected: seconds, lastConnection: until };
      const { browser, os } = deviceName(current.client.handshake.headers['user-agent']);
      return {
        secondsConnected: seconds + secondsSince(current.since),
        lastConnection: new Date().toISOString(),
        connectedSince: dateIn(current.since - steadyNow()),
        device: `${browser}, ${os}`,
      };
    },
  };
}
