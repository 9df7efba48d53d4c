import { surely } from '../../../shared/requests/surely.ts';
import { isSame } from '../../../shared/rules/versions.ts';
import { isAnswer } from '../../app/server/restClient.ts';

interface SureSave<Edited, Stored> {
  record: Edited;
  /** What was sent before without an answer. */
  sent: readonly Edited[] | undefined;
  /** Keep them with the draft, in the form and in its kept work: they count after a reload, too. */
  onSent(sent: Edited[]): void;
  /** Gets what an earlier attempt has made on the server: then change that, and don't make another. */
  send(made?: Stored): Promise<unknown>;
  /** Asks the server for what it has made of `sent`. */
  find(sent: Edited): Promise<Stored | undefined>;
}

/**
 * Saves a record once, however often the answer gets lost: a request without a status may have done its work, so the
 * server is asked before anything is sent again or called failed. It rejects when the record is not saved, or nobody can
 * know; files of the draft may be deleted only where the server doesn't name them. With `work`, the requests themselves
 * go on when their screen doesn't.
 *
 *     await saveSurely({
 *       record, sent: editor().sent, onSent: plain('SENT'),
 *       send: (made) => (made ? server.updateProduct(made._id, record, work) : server.createProduct(record, work)),
 *       find: async (sent) => (await server.getProducts([])).find((stored) => holds(stored, sent)),
 *     });
 */
export async function saveSurely<Edited, Stored extends {}>(save: SureSave<Edited, Stored>): Promise<void> {
  const { record, sent = [], onSent, send, find } = save;
  let made: Stored | undefined;
  for (const attempt of sent.toReversed()) {
    made = await find(attempt);
    if (made && isSame(attempt, record)) return;
    if (made) break;
  }

  onSent([...sent, record]);
  try {
    await surely(() => send(made), { find: () => find(record), isAnswer });
  } catch (error) {
    if (isAnswer(error)) onSent([...sent]);
    throw error;
  }
}
