import texts from 'document-texts';

import { dateLocaleOf } from '../../../src/shared/texts.ts';

/** How a document in a language is written; English where it is none of the client's. */
export function labelsIn(wanted = 'en') {
  const language = Object.hasOwn(texts, wanted) ? wanted : 'en';
  return {
    t: texts[language]!,
    writeDay: (date: Date) => date.toLocaleDateString(dateLocaleOf(language), { dateStyle: 'long' }),
    layout: { isRightToLeft: language === 'fa' },
  };
}
