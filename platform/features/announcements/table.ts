/*
 * Gives the routes and the demo data the same typed table.
 */
import type { AnnouncementRecord } from '../../../src/protocol/announcements.ts';
import type { Records } from '../../core/records.ts';

export const openAnnouncements = (records: Records) => records.table<AnnouncementRecord>('announcements');
