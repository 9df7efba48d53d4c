import { isAnswer } from '../../core/server/http.ts';

/** Rejects when a change has failed. Without an answer the server may have made it: `isDone` looks. */
export async function unlessDone(change: Promise<unknown>, isDone: () => Promise<boolean>): Promise<void> {
  try {
    await change;
  } catch (error) {
    if (isAnswer(error) || !(await isDone())) throw error;
  }
}
