import type { ServiceInvitation } from '../../../../protocol/calls.ts';
import { slice } from '../../../app/store/slice.ts';
import type { Widgets } from '../../../app/widgets.ts';

/** What this device remembers until the person signs out. */
interface RemoteServiceLocal {
  /** Newest first. */
  lastUsedServiceNumbers: string[];
  lastUsedContacts: ServiceInvitation[];
}

const MOST_REMEMBERED = 5;

const nothingUsed: RemoteServiceLocal = { lastUsedContacts: [], lastUsedServiceNumbers: [] };

export const remoteServiceLocalSlice = slice(
  'remoteServiceLocal',
  nothingUsed,
  {
    'REMOTE_SERVICE/PUSH_TO_LOCAL': (
      state,
      used: { serviceId: string; invitations: ServiceInvitation[] },
    ) => {
      const numbers = state.lastUsedServiceNumbers;
      return {
        lastUsedContacts: used.invitations.slice(0, MOST_REMEMBERED),
        lastUsedServiceNumbers: numbers.includes(used.serviceId)
          ? numbers
          : [used.serviceId, ...numbers].slice(0, MOST_REMEMBERED),
      };
    },
    'REMOTE_SERVICE/RESPONSE_LOCAL_CONTACTS': (state, { contacts }: { contacts: ServiceInvitation[] }) => ({
      ...state,
      lastUsedContacts: contacts,
    }),
    'REMOTE_SERVICE/REMOVE_SERVICENUMBER': (state, serviceId: string) => ({
      ...state,
      lastUsedServiceNumbers: state.lastUsedServiceNumbers.filter((number) => number !== serviceId),
    }),
    'REMOTE_SERVICE/FORGET_LOCAL': () => nothingUsed,
  },
  { saved: ['lastUsedContacts', 'lastUsedServiceNumbers'] },
);

/** Whichever screen is open at the time. */
export function forgetAtSignOut({
  shellBridge,
  widgetsStore,
}: Pick<Widgets, 'shellBridge' | 'widgetsStore'>) {
  shellBridge.on('auth:reset', () => {
    widgetsStore.dispatch(remoteServiceLocalSlice.action('REMOTE_SERVICE/FORGET_LOCAL'));
  });
}
