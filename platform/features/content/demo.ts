import { randomUUID } from 'node:crypto';

import type { LanguageContent } from '../../../src/protocol/contentManagement.ts';
import type { Records } from '../../core/records.ts';
import { defaultTemplate, TEMPLATE_TITLES } from './defaults.ts';
import { openTemplates } from './table.ts';

/** Earlier versions kept only the languages of a text, under its title. */
interface PlainText {
  _id: string;
  entries: Omit<LanguageContent, 'title'>[];
}

export function addTemplates(records: Records) {
  const plainTexts = records.table<PlainText>('contents');
  for (const title of TEMPLATE_TITLES) {
    const template = defaultTemplate(title);
    const entries = plainTexts.get(title)?.entries ?? [];
    const written = (language: string) => entries.find((entry) => entry.language === language)?.content;
    const data = template.data.map((entry) => ({ ...entry, content: written(entry.language) || null }));
    openTemplates(records).save({ ...template, _id: randomUUID(), data });
    plainTexts.remove(title);
  }
}

/** Data folders of earlier versions lack the mails about accounts. */
export function addAccountMails(records: Records) {
  const templates = openTemplates(records);
  for (const title of ['registration', 'account_update'] as const) {
    if (templates.count('title', title) === 0) {
      templates.save({ ...defaultTemplate(title), _id: randomUUID() });
    }
  }
}

export function enableHelp({ teams }: Records) {
  for (const team of teams.all()) teams.save({ ...team, features: [...team.features, 'HELP_SYSTEM'] });
}
