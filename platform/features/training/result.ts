import type { LocalizedText } from '../../../src/protocol/instructions.ts';
import type { RunnableCourse } from '../../../src/protocol/training.ts';
import { LANGUAGE_CODES, localeOf } from '../../../src/shared/texts.ts';
import { pdfOf } from '../../core/documents/pdf.ts';
import type { StoredUser } from '../../core/records.ts';
import type { Entry } from './table.ts';

const textIn = (text: LocalizedText, language = 'en') =>
  text[language] || text.en || Object.values(text).find(Boolean) || '';

/** The document that says what somebody has achieved, with the texts that they read. */
export async function resultOf(
  { title, lessons, passInPercent }: RunnableCourse,
  { started, ended = started, score = 100 }: Entry,
  { name, language = 'en' }: StoredUser,
) {
  const locale = localeOf(LANGUAGE_CODES.includes(language) ? language : 'en');
  const day = (date: string) => new Date(date).toLocaleDateString(locale, { dateStyle: 'long' });
  const course = textIn(title, language);
  const lines: [string, string][] = [
    ['Name', name],
    ['Start', day(started)],
    ['End', day(ended)],
    ['Pass rate', passInPercent.active ? `${passInPercent.percent} %` : '–'],
    ['Score achieved', `${score.toFixed(1)} %`],
  ];
  const rows = lessons.map(({ lessonRef }, place) => [
    String(place + 1),
    textIn(lessonRef?.title ?? {}, language),
  ]);
  const table = { head: ['', 'Instruction'], widths: [1, 9], rows };
  return {
    name: course || 'training',
    document: await pdfOf(course, [{ heading: course }, { lines }, { table }]),
  };
}
