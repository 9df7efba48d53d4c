import type { Platform } from '../../core/platform.ts';
import type { Plugin } from '../../core/plugin.ts';
import { contacts } from './api.ts';
import { availability } from './availability.ts';
import { addDemoContacts } from './demo.ts';
import { createDemoColleagues } from './demoColleagues.ts';
import { createForwarding } from './forwarding.ts';

function start(_: unknown, { service }: Platform) {
  service(createDemoColleagues);
  service(createForwarding);
}

export default {
  api: [start, availability, contacts],
  demo: { contacts: addDemoContacts },
  stop: ({ service }) => service(createDemoColleagues).stop(),
} satisfies Plugin;
