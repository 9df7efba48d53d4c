import { fieldsOf } from '../../../shared/checks/fieldsOf.ts';
import { RequestError, isRefusal } from '../../../shared/requests/RequestError.ts';

/** What follows a refused sign-in: a word, a time to wait (in seconds), or nothing. */
interface Refusal {
  text?: string;
  blockTime?: number;
}

export function judgeRefusal(error: unknown): Refusal {
  if (!(error instanceof RequestError)) {
    // The person closed the provider's window.
    const isOwnWish = error instanceof Error && error.message === 'Stopped';
    return isOwnWish ? {} : { text: 'views.login.error.authentificationFailed' };
  }
  const { data } = error;
  if (!isRefusal(error)) return { text: 'general.label.systemNotReachable' };
  if (data === 'AccountInactive') return { text: 'views.login.error.accountInactive' };
  const { message, blockTime } = fieldsOf(data);
  if (message === 'AccountBlocked') return { blockTime: Number(blockTime) };
  return { text: 'views.login.error.credentialsNotFound' };
}

/** The time left in words: whole minutes, rounded up, and seconds below the last. `words` are the four units. */
export function timeLeft(seconds: number, words: string[]): string {
  const [minute, minutes, second, manySeconds] = words;
  if (seconds < 60) return `${seconds} ${seconds === 1 ? second : manySeconds}`;
  const count = Math.ceil(seconds / 60);
  return `${count} ${count === 1 ? minute : minutes}`;
}
