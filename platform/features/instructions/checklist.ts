import type { InstructionExportRequest } from '../../../src/protocol/instructions.ts';
import { labelsIn } from '../../core/documents/labels.ts';
import { pdfOf } from '../../core/documents/pdf.ts';
import type { PdfBlock } from '../../core/documents/pdfBlocks.ts';
import type { StoredUser } from '../../core/records.ts';

/** The PDF that says which steps of a run `user` has done. */
export function checklistOf(
  { title, steps, locale }: InstructionExportRequest,
  user: Pick<StoredUser, '_id' | 'name'>,
): Promise<Buffer> {
  const { t, writeDay, layout } = labelsIn(locale);
  const [step, yes, no] = [t['pdfExport.table.step'], t['pdfExport.table.yes'], t['pdfExport.table.no']];
  const rows = steps.map((one, index) => [
    String(index + 1),
    one.title || `${step} ${index + 1}`,
    one.done ? yes : no,
  ]);
  const blocks: PdfBlock[] = [
    { heading: t['pdfExport.title'] },
    {
      lines: [
        [t['pdfExport.field.instruction'], title],
        [t['pdfExport.field.name'], user.name],
        [t['pdfExport.field.date'], writeDay(new Date())],
      ],
    },
    { table: { head: ['#', step, `${yes} / ${no}`], widths: [1, 10, 3], rows } },
  ];
  return pdfOf(user._id, title || t['pdfExport.title'], blocks, layout);
}
