import { uuid } from '../uuid.ts';

/**
 * Names requests that must not be done twice: one that is sent again because no answer came has the same name, by which a
 * server can know it.
 */
export function createRequestNames() {
  let unanswered: { content: string; name: string } | undefined;
  return {
    of(content: string): string {
      if (unanswered?.content !== content) unanswered = { content, name: uuid() };
      return unanswered.name;
    },
    answered() {
      unanswered = undefined;
    },
  };
}
