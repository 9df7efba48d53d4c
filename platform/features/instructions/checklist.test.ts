import texts from 'document-texts';
import { expect, test } from 'vitest';

import { pagesOfPdf } from '../../core/documents/testing.ts';
import { checklistOf } from './checklist.ts';

/** Persian joins the parts of a word without a width; PDF readers find a blank there. */
const BLANKS = /[\s\u200C]+/;

test.each(Object.entries(texts))(
  'a checklist in %s has all its labels',
  { timeout: 30_000 },
  async (locale, t) => {
    const checklist = await checklistOf({ title: '', steps: [], locale }, { _id: '', name: '' });
    const words = (await pagesOfPdf(checklist)).join(' ').normalize('NFKC').split(BLANKS);
    const labels = Object.entries(t).filter(([key]) => key.startsWith('pdfExport.'));
    expect(labels).toHaveLength(7);
    expect(words).toEqual(
      expect.arrayContaining(labels.flatMap(([, label]) => label.normalize('NFKC').split(BLANKS))),
    );
  },
);
