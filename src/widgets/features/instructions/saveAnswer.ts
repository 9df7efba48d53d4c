import { saveByLink } from '../../../shared/saveByLink.ts';
import { outcomeOf, type Outcome } from './requests.ts';

/** Saves the file that a request answers with. The outcome holds none of its data, and so can be kept. */
export function saveAnswer(answer: Promise<Blob>, name: string): Promise<Outcome> {
  return outcomeOf(
    answer.then((file) => {
      saveByLink(file, name);
      return null;
    }),
  );
}
