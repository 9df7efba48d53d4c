/** What a server's answer says: the value of its JSON, or the plain text. */
export function parseAnswer(text: string): unknown {
  try {
    return JSON.parse(text);
  } catch {
    return text;
  }
}

/** A proxy or a hotspot may answer in the server's place, with a page of its own and a good status. */
export function refusePage<Answer>(answer: Answer): Answer {
  if (typeof answer === 'string' && /^\s*</.test(answer))
    throw new Error('A page came instead of an answer.');
  return answer;
}
