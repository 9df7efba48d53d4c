import type { Records } from '../../core/records.ts';
import { openHooks } from './table.ts';

/** Switched off: there is nobody at its address. */
export function addDemoHook(records: Records) {
  const entry = {
    isDynamic: true,
    source: 'call',
    value: '',
    dataType: 'String',
    example: 'example',
  } as const;
  openHooks(records).save({
    _id: 'demo',
    hookComponent: 'call',
    hookType: 'ended',
    description: 'Opens a ticket for every call',
    active: false,
    url: 'http://127.0.0.1:9000/tickets',
    method: 'POST',
    parameters: {
      header: [
        {
          isDynamic: false,
          source: '',
          key: '',
          value: 'remote-assistance',
          dataType: 'String',
          example: 'remote-assistance',
          headerKey: 'X-Sent-By',
        },
      ],
      path: [],
      body: [
        { ...entry, key: 'title', example: 'Pump is leaking' },
        { ...entry, key: 'owner', value: 'Call of $(key)', example: 'expert@example.com' },
      ],
    },
  });
}
