import type { AvailabilityRecord } from '../../../protocol/availability.ts';
import type { AvailabilityChange } from '../../../protocol/contacts.ts';
import type { UserRecord } from '../../../protocol/user.ts';
import { deliver } from '../../../shared/requests/deliver.ts';
import { holds } from '../../../shared/rules/versions.ts';
import { lazyPart } from '../../../ui/lazyPart.tsx';
import type { Shell } from '../../core/shell.ts';

declare module '../../core/broadcasts.ts' {
  interface BroadcastMessages {
    'availabilty:updated': AvailabilityChange | undefined;
  }
}

/** When the signed-in person works and when they are away. */
export interface Availability {
  /** What isn't given stays. Waits for a lost line while `life` lasts. Resolves with what the server keeps now. */
  save(record: Partial<AvailabilityRecord>, life: AbortSignal): Promise<UserRecord['availability']>;
  showPopup(): void;
  hidePopup(): void;
}

const AvailabilityPopup = lazyPart(() => import('./AvailabilityPopup.tsx'));

type Needs = Pick<
  Shell,
  'auth' | 'broadcasts' | 'dialogs' | 'feature' | 'line' | 'logger' | 'ofSignIn' | 'socket'
>;

export function createAvailability(needs: Needs): Availability {
  const { auth, broadcasts, dialogs, feature, line, logger, ofSignIn, socket } = needs;
  const isAccessable = () => feature.getFeature('AVAILABILITY').isAccessable();
  const hidePopup = () => broadcasts.send('availabilty:directive:close');

  socket.on('availabilty:updated', (change) => broadcasts.send('availabilty:updated', change));

  return {
    async save(record, ofEditor) {
      if (!isAccessable()) throw new Error('Only people who are signed in have an availability.');
      const { http, life } = ofSignIn();
      try {
        const data = await deliver(() => http.call('PUT /api/users/me/availability', { body: record }), {
          line,
          signal: AbortSignal.any([life, ofEditor]),
          async find(signal) {
            const me = await http.call('GET /api/users/me', { signal });
            return holds(me.availability, record) && me;
          },
        });
        // Somebody else may have signed in meanwhile.
        if (data._id === auth.getCurrentUser()._id) auth.setCurrentUser(data);
        return data.availability;
      } catch (error) {
        logger.error('Availability-Service: Could not save.', error);
        throw error;
      }
    },
    showPopup() {
      if (!isAccessable()) return;
      hidePopup();
      broadcasts.send('notification:center:close');
      dialogs.show(AvailabilityPopup, {}, { clickOutsideToClose: true }).catch(() => {});
    },
    hidePopup,
  };
}
