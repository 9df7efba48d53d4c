import type { LocalizedText } from '../../../src/protocol/instructions.ts';
import { labelsIn } from '../../core/documents/labels.ts';
import { pdfOf } from '../../core/documents/pdf.ts';
import type { StoredUser } from '../../core/records.ts';
import type { Achievement, Entry } from './table.ts';

const textIn = (text: LocalizedText, language = 'en') =>
  text[language] || text.en || Object.values(text).find(Boolean) || '';

/** The document that says what somebody has achieved, with the texts that they read. */
export async function resultOf(
  { title, lessons, passInPercent }: Achievement,
  { started, ended = started, score = 100 }: Entry,
  { _id, name, language }: StoredUser,
) {
  const { t, writeDay, layout } = labelsIn(language);
  const course = textIn(title, language);
  const lines: [string, string][] = [
    [t['pdfExport.field.name'], name],
    [t['training.run.checklist.startTraining'], writeDay(new Date(started))],
    [t['training.run.checklist.endTraining'], writeDay(new Date(ended))],
    [t['training.run.checklist.minPassRate'], passInPercent.active ? `${passInPercent.percent} %` : '–'],
    [t['training.run.checklist.scoreAchieved'], `${score.toFixed(1)} %`],
  ];
  const rows = lessons.map((lesson, place) => [String(place + 1), textIn(lesson, language)]);
  const table = { head: ['', t['pdfExport.field.instruction']], widths: [1, 9], rows };
  return {
    name: course || 'training',
    document: await pdfOf(_id, course, [{ heading: course }, { lines }, { table }], layout),
  };
}
