import type {
  CsvProtocol,
  ExportCell,
  PdfProtocol,
  ProgressState,
  Trainee,
  TrainingProgress,
} from '../../../../../protocol/training.ts';
import type { TeamRecord } from '../../../../../protocol/user.ts';
import { withoutMarks } from '../../../../../shared/texts/texts.ts';
import type { HeadCell, TableRow } from '../../../../../ui/table/rules.ts';

/** Everybody of the user's teams, then everybody else who has begun a course; each once. */
export function peopleOf(teams: TeamRecord[], trainings: TrainingProgress[]): Trainee[] {
  const all = [
    ...teams.flatMap(({ user }) => user ?? []),
    ...trainings.flatMap(({ userRef }) => userRef ?? []),
  ];
  const people = new Map<string, Trainee>();
  for (const person of all) if (!people.has(person._id)) people.set(person._id, person);
  return [...people.values()];
}

/** Named as in its text's key. A failed course is still in progress. */
export function stateName(state: ProgressState | undefined): 'assigned' | 'finished' | 'inProgress' {
  if (!state) return 'assigned';
  return state === 'Finished' ? 'finished' : 'inProgress';
}

/** An empty cell when there is no date. */
export const dateCell = (date: string | undefined): Date | '' => (date ? new Date(date) : '');

const valueOf = ({ data }: TableRow, { id }: HeadCell): ExportCell => {
  const value = data[id];
  return typeof value === 'number' ? value : String(value ?? '');
};

/** What the server needs to write a table down. */
export function exportProtocolTable(
  format: string,
  tableTitle: string,
  columns: readonly HeadCell[],
  rows: readonly TableRow[],
  additionalInfo: PdfProtocol['additionalInfo'],
): PdfProtocol | CsvProtocol | undefined {
  const title = withoutMarks(tableTitle);
  const fileName = `trainings-protocol-${title.toLowerCase()}.${format.toLowerCase()}`;
  if (format === 'PDF') {
    const header = columns.map(({ id, label }) => ({ id, label }));
    const cells = rows.map((row) => columns.map((column) => valueOf(row, column)));
    return { format, title, additionalInfo, header, rows: cells, fileName };
  }
  if (format !== 'CSV') return undefined;
  const data = rows.map((row) =>
    Object.fromEntries(columns.map((column) => [column.label, valueOf(row, column)])),
  );
  return { format, title, data, fileName };
}
