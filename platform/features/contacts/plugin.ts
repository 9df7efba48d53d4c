import type { Plugin } from '../../core/plugin.ts';
import { contacts } from './api.ts';
import { availability } from './availability.ts';
import { createColleagues } from './colleagues.ts';
import { addDemoContacts } from './demo.ts';

export default {
  api: [availability, contacts],
  demo: { contacts: addDemoContacts },
  stop: ({ service }) => service(createColleagues).stop(),
} satisfies Plugin;
