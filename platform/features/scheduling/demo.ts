import { randomUUID } from 'node:crypto';

import { newToken } from '../../core/people/secrets.ts';
import type { Records } from '../../core/records.ts';
import { DAY, HOUR, MINUTE } from '../../core/time.ts';
import { enableForDemoTeams } from '../account/demo.ts';
import { openCalls } from '../calls/table.ts';
import { addDemoFile, amendFile } from '../files/fileStore.ts';
import { openDetails, openProgress } from './table.ts';

interface DemoCall {
  title: string;
  owner: string;
  /** In ms from now. */
  startsIn: number;
  /** How long it lasts. */
  hours?: number;
  /** Ids of users, and addresses. */
  invited: string[];
  description: string;
  location?: string;
  html?: string;
  hasPicture?: boolean;
  trainingCall?: boolean;
}

const CALLS: DemoCall[] = [
  {
    title: 'Commissioning of press line 3',
    owner: 'expert',
    startsIn: -370 * DAY,
    invited: ['technician'],
    description: 'First run under load.',
    location: 'Hall 1',
  },
  {
    title: 'Review of the spare parts',
    owner: 'lead',
    startsIn: -6 * DAY,
    invited: ['expert'],
    description: 'What to keep in stock.',
  },
  {
    title: 'Gearbox inspection',
    owner: 'lead',
    startsIn: -20 * MINUTE,
    hours: 12,
    invited: ['expert', 'technician'],
    description: 'Noise in the second stage.',
    location: 'Hall 2',
  },
  {
    title: 'Acceptance of press line 4',
    owner: 'expert',
    startsIn: 2 * DAY,
    invited: ['lead', 'technician', 'kim.customer@example.org'],
    description: 'Walk through the line with the customer.',
    location: 'Hall 4',
    html: '<p>We check, <strong>in this order</strong>:</p><ol><li>Light curtain and emergency stops</li><li>Pressure at 180 bar</li><li>Ten strokes under load</li></ol>',
    hasPicture: true,
  },
  {
    title: 'Safety briefing: hydraulics',
    owner: 'expert',
    startsIn: 9 * DAY,
    invited: ['technician'],
    description: 'Erik speaks, questions at the end.',
    trainingCall: true,
  },
];

const PRESS = `<svg xmlns="http://www.w3.org/2000/svg" width="640" height="360" viewBox="0 0 320 180">
<path fill="#dfe6f3" d="M0 0h320v180H0z"/><path fill="#8a97b5" d="M0 156h320v24H0z"/>
<path fill="#2a4290" d="M100 20h120v136h-20V50h-80v106h-20z"/><path fill="#5f6dc1" d="M150 50h20v34h20v16h-60V84h20zM120 132h80v24h-80z"/>
<path fill="#fbc02d" d="M138 124h44v8h-44z"/></svg>`;

const QUARTER = 15 * MINUTE;

export function addDemoSchedule(records: Records) {
  enableForDemoTeams(records, 'SCHEDULING');
  const calls = openCalls(records);

  for (const { title, startsIn, hours = 1, invited, description, ...demo } of CALLS) {
    const user = records.users.get(demo.owner);
    if (!user) continue;
    // The expert's notifications already lead into one of them, by its default invitation.
    const told = calls.all().find((call) => call.title === title && !call.startedAt);
    const { _id = randomUUID(), defaultInvitationID = newToken() } = told ?? {};
    const startDate = Math.floor((Date.now() + startsIn) / QUARTER) * QUARTER;
    const plan = {
      startDate,
      targetEndDate: startDate + hours * HOUR,
      unlockDate: startDate - QUARTER,
      waitingArea: true,
      trainingCall: demo.trainingCall === true,
      invitations: [user._id, ...invited].map((who) => ({
        inviteID: newToken(),
        ...(who.includes('@') ? { email: who } : { user: who }),
      })),
    };
    const owner = { _id: user._id, name: user.name, email: user.email };
    calls.save({
      _id,
      defaultInvitationID,
      owner,
      title,
      description,
      tags: [],
      createdAt: Date.now(),
      participants: [],
      plan,
    });

    const file = {
      _id: 'demo-press',
      filename: 'press.svg',
      contentType: 'image/svg+xml',
      metadata: { owner: user._id, sendFile: true },
    };
    const picture = demo.hasPicture ? addDemoFile(records, file, PRESS)._id : undefined;
    openDetails(records).save({ _id, html: demo.html ?? '', location: demo.location ?? '', picture });
    if (told) openProgress(records).save({ _id, isActiveTold: true, isStartTold: true });
  }
}

/** Older data folders don't say that these came from the editor: only their owners would see them. */
export function markPictures(records: Records) {
  for (const { picture } of openDetails(records).all()) {
    if (picture) amendFile(records, picture, { sendFile: true });
  }
}
