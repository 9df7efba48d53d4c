import { readdirSync, readFileSync } from 'node:fs';
import { basename, join } from 'node:path';

import { expect, test } from 'vitest';

import { pagesOfPdf } from '../../core/documents/testing.ts';
import { checklistOf } from './checklist.ts';

const TABLES = 'src/widgets/texts';

test.each(readdirSync(TABLES))('a checklist is labelled as %s has it', { timeout: 30_000 }, async (file) => {
  const table: Record<string, string> = JSON.parse(readFileSync(join(TABLES, file), 'utf8'));
  const labels = Object.keys(table).filter((key) => key.startsWith('pdfExport.'));
  const checklist = await checklistOf({ title: '', steps: [], locale: basename(file, '.json') }, '');
  const words = (await pagesOfPdf(checklist)).join(' ').normalize('NFKC').split(/\s+/);
  expect(labels).toHaveLength(7);
  expect(words).toEqual(
    expect.arrayContaining(labels.flatMap((key) => table[key]!.normalize('NFKC').split(' '))),
  );
});
