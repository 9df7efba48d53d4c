/*
 * Fills the announcements table with examples that show the different states: running with and
 * without an end, limited to roles or platforms, and planned. Dates are relative to the moment of
 * the call, so the examples fit whenever the demo is set up.
 */
import type { AnnouncementRecord } from '../../../src/protocol/announcements.ts';
import { ROLES } from '../../../src/protocol/user.ts';
import type { Records } from '../../core/records.ts';
import { dateIn, DAY, HOUR } from '../../core/time.ts';
import { openAnnouncements } from './table.ts';

/** Adds announcements for signed-in people only, and not for calls: a newcomer's first screens stay clear. */
export function addDemoAnnouncements(records: Records) {
  const announcements = openAnnouncements(records);
  // One hour in the past, so that these announcements are active at once.
  const start = dateIn(-HOUR);
  // Naming every role isn't the same as naming none: without `roles` guests would see the
  // announcement too. The last entry begins in 20 days and runs for 14, so at first only
  // administrators find it in their list.
  const all: Omit<AnnouncementRecord, '_id'>[] = [
    {
      title: 'Maintenance on Sunday',
      text: 'The platform rests on Sunday from 6:00 to 7:00. Calls that run then will end.\nQuestions? https://example.com/status',
      roles: [...ROLES],
      start,
      end: dateIn(30 * DAY),
      inCall: false,
    },
    {
      title: 'New spare parts list',
      text: 'The list for series 7 is complete. Please use it from now on when you order for customers.',
      roles: ['expert', 'admin'],
      start,
      inCall: false,
    },
    {
      title: 'Safety training',
      text: 'Please renew your lockout and tagout training this month.',
      roles: ['technician', 'admin'],
      start,
      inCall: false,
    },
    {
      title: 'Update of the glasses',
      text: 'Charge your glasses overnight: they update by themselves.',
      platforms: ['smartglasses', 'android'],
      roles: [...ROLES],
      start,
      end: dateIn(14 * DAY),
      inCall: false,
      delete: true,
    },
    {
      title: 'Holiday service',
      text: 'Between the years the service center answers from 9:00 to 15:00.',
      roles: [...ROLES],
      start: dateIn(20 * DAY),
      end: dateIn(34 * DAY),
      inCall: false,
    },
  ];
  // IDs come from the position, `demo-0` to `demo-4`, so a new entry in the middle shifts the IDs
  // of those after it.
  for (const [place, announcement] of all.entries()) {
    announcements.save({ _id: `demo-${place}`, ...announcement });
  }
}
