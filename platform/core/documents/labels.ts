import texts from 'document-texts';

import { dayLocaleOf, writeDate } from '../../../src/shared/dates.ts';

export type Labels = ReturnType<typeof labelsIn>;

/** How a document in a language is written; English where it is none of the client's. */
export function labelsIn(wanted = 'en') {
  const language = Object.hasOwn(texts, wanted) ? wanted : 'en';
  return {
    t: texts[language]!,
    locale: dayLocaleOf(language),
    writeDay: (date: Date) => writeDate(date, language),
    layout: { isRightToLeft: language === 'fa' },
  };
}
