import { expect, test, vi } from 'vitest';

import { events } from '../../../shared/events.ts';
import type { BroadcastMessages } from '../../core/broadcasts.ts';
import type { Shell } from '../../core/shell.ts';
import { createBookmarks } from '../../core/storage/bookmarks.ts';
import { forgetCustomer } from './forgetCustomer.ts';

test.each([
  ["a colleague's call leaves the form as it was", false],
  ['the call with its customer empties the form, also when it was left while it rang', true],
])('%s', (_, isCustomers) => {
  const broadcasts = events<BroadcastMessages>();
  const bookmarks = createBookmarks({ broadcasts, router: { has: () => true } });
  const server = events<{ 'callControl:CALLSTARTED': void }>();
  const drop = vi.fn<(name: string) => void>();
  const keptWork = { drop } as unknown as Shell['keptWork'];
  forgetCustomer({ bookmarks, keptWork, socket: server as unknown as Shell['socket'] });
  const form = { view: { customer: '123456789' } };
  bookmarks.find('PROVIDE_SERVICE');
  bookmarks.keep('PROVIDE_SERVICE', form);

  if (isCustomers) server.send('callControl:CALLSTARTED');
  broadcasts.send('callControl:callEstablished' as 'AUTH:RESET');
  broadcasts.send('callControl:callEnded' as 'AUTH:RESET');
  bookmarks.forget('PROVIDE_SERVICE');
  expect(bookmarks.find('PROVIDE_SERVICE')).toEqual(isCustomers ? undefined : form);
  expect(drop.mock.calls).toEqual(isCustomers ? [['PROVIDE_SERVICE']] : []);
});
