import { saveByLink } from '../../../shared/saveByLink.ts';
import type { Outcome } from './exports.ts';

/** Saves the file that a request answers with. The outcome holds none of its data, and so can be kept. */
export async function saveAnswer(answer: Promise<Blob>, name: string): Promise<Outcome> {
  try {
    saveByLink(await answer, name);
    return { response: null };
  } catch (error) {
    console.error(error);
    return { error };
  }
}
