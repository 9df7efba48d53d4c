/*
 * Fills the records with demo notifications and demo announcements, dated from the moment of the
 * call so that they look recent whenever the demo starts. The two exported functions don't depend
 * on each other. The one for notifications saves an open call first and weaves its id and
 * invitation into the events. The one for announcements mixes audiences, platforms and spans of
 * time.
 */
import { randomUUID } from 'node:crypto';

import type { AnnouncementRecord } from '../../../src/protocol/announcements.ts';
import type { NotificationCategory, NotificationMetadata } from '../../../src/protocol/notifications.ts';
import type { Records } from '../../core/records.ts';
import { newToken } from '../../core/secrets.ts';

const MINUTE = 60 * 1000;
const HOUR = 60 * MINUTE;
const DAY = 24 * HOUR;

/**
 * Milliseconds from now, as ISO text. A negative number lies in the past: `inTime(-HOUR)` is an
 * hour ago.
 */
const inTime = (time: number) => new Date(Date.now() + time).toISOString();

/**
 * A union with one tuple for each category, so the compiler ties the details of an event to its
 * category.
 */
type Event = {
  [Category in NotificationCategory]: [Category, number, NotificationMetadata[Category]];
}[NotificationCategory];

/**
 * These go into the details of events as the partner, with the address as id. The keys in
 * `whatHappened` are ids of user records instead, such as `expert`.
 */
const erik = { id: 'expert@example.com', name: 'Erik Expert' };
const tara = { id: 'technician@example.com', name: 'Tara Technician' };
const lea = { id: 'lead@example.com', name: 'Lea Lead' };

/** What happened while people were away: category, how long ago, and the details. An expert has seen everything. */
function whatHappened(call: string, inviteID: string): Record<string, Event[]> {
  // Both events about the running scheduled call use this, so they point to one call and one
  // invitation.
  const scheduled = {
    call,
    title: 'Gearbox inspection',
    invitations: [{ user: { _id: 'expert' }, inviteID }],
  };
  // Chat, sender and type stay the same, so the two messages read as one conversation. Their ids
  // must differ.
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
  // Spans are positive and run from the oldest event to the newest. They are turned into dates
  // when the records are saved. The three missed calls from the same partner, 100, 95 and 40
  // minutes ago, show how repeated calls look.
  return {
    expert: [
      ['scheduled_call_invite', 3 * DAY, { date: inTime(2 * DAY) }],
      ['scheduled_call_updated', 2 * DAY, { title: 'Acceptance of press line 4' }],
      ['scheduled_call_cancelled', 26 * HOUR, { title: 'Weekly service round' }],
      ['missed_call', 25 * HOUR, { partner: lea }],
      ['chat', 5 * HOUR, message('demo-message-1', 'The new seal has arrived.')],
      ['chat', 4 * HOUR, message('demo-message-2', 'Pressure holds at 180 bar. Shall I start the test run?')],
      ['file', 3 * HOUR, { partner: tara, file: plan }],
      ['missed_call', 100 * MINUTE, { partner: tara }],
      ['missed_call', 95 * MINUTE, { partner: tara }],
      ['missed_call', 40 * MINUTE, { partner: tara }],
      ['scheduled_call_active', 30 * MINUTE, { ...scheduled, date: inTime(0) }],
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
 * Only `info` events get these words, as their details are empty.
 */
const welcome = {
  id: 'welcome',
  title: 'Welcome to Frostmark RemoteService',
  description: 'What happens while you are away waits for you here.',
};

export function addDemoNotifications(records: Records) {
  // Written out by hand from the same constants as the events, so the owner of the call and the
  // partner who invites carry the same name.
  const owner = { _id: 'lead', name: lea.name, email: lea.id };
  // The invitations lead into a call that nobody has opened yet.
  const { _id: call, defaultInvitationID } = records.calls.save({
    _id: randomUUID(),
    defaultInvitationID: newToken(),
    owner,
    title: 'Gearbox inspection',
    description: '',
    tags: [],
    createdAt: Date.now(),
    participants: [],
  });
  // The call must be saved before this loop, since the events need its id and invitation.
  for (const [user, events] of Object.entries(whatHappened(call, defaultInvitationID))) {
    for (const [category, ago, metadata] of events) {
      const date = inTime(-ago);
      const words = category === 'info' ? welcome : {};
      // The words come first, so the fields below would win if a name occurred twice. Events older
      // than a day are marked as read: 26 hours are, 5 hours aren't.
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

export function addDemoAnnouncements({ announcements }: Records) {
  // An hour back, so that the announcements with this start are already running when the demo
  // opens.
  const start = inTime(-HOUR);
  // Ids are left out here because they follow from the place in the list. The last entry begins in
  // 20 days and ends in 34, so it shows an announcement that is still to come.
  const all: Omit<AnnouncementRecord, '_id'>[] = [
    {
      title: 'Maintenance on Sunday',
      text: 'The platform rests on Sunday from 6:00 to 7:00. Calls that run then will end.\nQuestions? https://example.com/status',
      start,
      end: inTime(30 * DAY),
      inCall: true,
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
      inCall: true,
    },
    {
      title: 'Update of the glasses',
      text: 'Charge your glasses overnight: they update by themselves.',
      platforms: ['smartglasses', 'android'],
      start,
      end: inTime(14 * DAY),
      inCall: false,
      delete: true,
    },
    {
      title: 'Holiday service',
      text: 'Between the years the service center answers from 9:00 to 15:00.',
      start: inTime(20 * DAY),
      end: inTime(34 * DAY),
      inCall: true,
    },
  ];
  // The five entries become `demo-0` to `demo-4`. Moving an entry gives it another id, so new ones
  // fit best at the end.
  for (const [place, announcement] of all.entries()) {
    announcements.save({ _id: `demo-${place}`, ...announcement });
  }
}
