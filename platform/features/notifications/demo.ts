/*
 * Gives two demo users a history of notifications, from days ago up to a few minutes ago.
 * `addDemoNotifications` first saves an open call, because its id and invitation go into the
 * details of several events. `whatHappened` then lists the events for each user, and the loop
 * turns each of them into a record with a date and a read mark.
 */
import { randomUUID } from 'node:crypto';

import type { NotificationCategory, NotificationMetadata } from '../../../src/protocol/notifications.ts';
import { newToken } from '../../core/people/secrets.ts';
import type { Records } from '../../core/records.ts';
import { dateIn, DAY, HOUR, MINUTE } from '../../core/time.ts';
import { openCalls } from '../calls/table.ts';

/**
 * Builds one tuple for each category and joins them into a union. The compiler thus refuses
 * details that belong to another category, such as a file in a missed call.
 */
type Event = {
  [Category in NotificationCategory]: [Category, number, NotificationMetadata[Category]];
}[NotificationCategory];

/**
 * `user` is the id of the record by which the listing looks up a caller, while `id` holds the
 * address that is shown. Without `user` a missed call would keep the address written here.
 */
const erik = { user: 'expert', id: 'expert@example.com', name: 'Erik Expert' };
const tara = { user: 'technician', id: 'technician@example.com', name: 'Tara Technician' };
const lea = { user: 'lead', id: 'lead@example.com', name: 'Lea Lead' };

/** What happened while people were away: category, how long ago, and the details. An expert has seen everything. */
function whatHappened(call: string, inviteID: string): Record<string, Event[]> {
  // Shared by the two events about a running scheduled call, so both lead into the same call with
  // the same invitation.
  const scheduled = {
    call,
    title: 'Gearbox inspection',
    invitations: [{ user: { _id: 'expert' }, inviteID }],
  };
  const message = (_id: string, textContent: string): NotificationMetadata['chat'] => ({
    msg: {
      _id,
      chat: { _id: 'demo-chat', name: 'Press line 4', type: 'group' },
      from: { _id: 'technician', name: tara.name },
      type: 'text',
      textContent,
    },
  });
  const plan = { _id: 'demo-file', filename: 'hydraulic-plan.pdf', contentType: 'application/pdf' };
  // The outer keys are ids of users. The times are spans before now, the oldest first.
  return {
    expert: [
      ['scheduled_call_invite', 3 * DAY, { date: dateIn(2 * DAY) }],
      ['scheduled_call_updated', 2 * DAY, { title: 'Acceptance of press line 4' }],
      ['scheduled_call_cancelled', 26 * HOUR, { title: 'Weekly service round' }],
      ['missed_call', 25 * HOUR, { partner: lea }],
      ['chat', 5 * HOUR, message('demo-message-1', 'The new seal has arrived.')],
      ['chat', 4 * HOUR, message('demo-message-2', 'Pressure holds at 180 bar. Shall I start the test run?')],
      ['file', 3 * HOUR, { partner: tara, file: plan }],
      ['missed_call', 100 * MINUTE, { partner: tara }],
      ['missed_call', 95 * MINUTE, { partner: tara }],
      ['missed_call', 40 * MINUTE, { partner: tara }],
      ['scheduled_call_active', 30 * MINUTE, { ...scheduled, date: dateIn(0) }],
      ['scheduled_call_started', 25 * MINUTE, scheduled],
      ['join_request', 20 * MINUTE, { inquirer: { user: { name: 'Kim Customer' } } }],
      ['conference_invite', 15 * MINUTE, { partner: lea, call, inviteID }],
      ['info', 5 * MINUTE, {}],
    ],
    technician: [
      ['missed_call', 2 * HOUR, { partner: erik }],
      ['info', 5 * MINUTE, {}],
    ],
  };
}

/**
 * Events of the category `info` have empty details, so their words stand on the notification
 * itself.
 */
const welcome = {
  id: 'welcome',
  title: 'Welcome to Frostmark RemoteService',
  description: 'What happens while you are away waits for you here.',
};

export function addDemoNotifications(records: Records) {
  const owner = { _id: 'lead', name: lea.name, email: lea.id };
  // The invitations lead into a call that nobody has opened yet.
  const { _id: call, defaultInvitationID } = openCalls(records).save({
    _id: randomUUID(),
    defaultInvitationID: newToken(),
    owner,
    title: 'Gearbox inspection',
    description: '',
    tags: [],
    createdAt: Date.now(),
    participants: [],
  });
  // The key becomes the owner of the notification, so it must match the id of a demo user.
  for (const [user, events] of Object.entries(whatHappened(call, defaultInvitationID))) {
    for (const [category, ago, metadata] of events) {
      // The span is turned round to reach into the past: 2 * HOUR becomes two hours ago.
      const date = dateIn(-ago);
      const words = category === 'info' ? welcome : {};
      // What is older than a day counts as read: the missed call of 25 hours ago does, the chat of
      // 5 hours ago doesn't.
      records.notifications.save({
        ...words,
        _id: randomUUID(),
        user,
        category,
        metadata,
        date,
        is_read: ago > DAY,
      });
    }
  }
}
