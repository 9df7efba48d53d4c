/** A proxy may answer with a page of its own, and with a good status. */
export function listIn<Entry>(answer: Entry[]): Entry[] {
  if (!Array.isArray(answer)) throw new Error('The answer is no list.');
  return answer.filter(Boolean);
}
