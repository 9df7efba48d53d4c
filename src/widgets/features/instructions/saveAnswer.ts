import { saveFile } from '../../app/saveFile.ts';
import { outcomeOf, type Outcome } from '../../app/server/outcome.ts';

/** Saves the file that a request answers with. The outcome holds none of its data, and so can be kept. */
export function saveAnswer(
  widgets: Parameters<typeof saveFile>[0],
  answer: Promise<Blob>,
  name: string,
): Promise<Outcome> {
  return outcomeOf(
    answer.then((file) => {
      saveFile(widgets, file, name);
      return null;
    }),
  );
}
