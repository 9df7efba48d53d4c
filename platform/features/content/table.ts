import type { ContentTemplate } from '../../../src/protocol/contentManagement.ts';
import type { Records } from '../../core/records.ts';

export const openTemplates = (records: Records) => records.table<ContentTemplate>('templates', 'title');
