import type { CourseWithLesson, Instruction } from '../../../../protocol/instructions.ts';
import type { ProductReference } from '../../../../protocol/products.ts';
import { newSince, surely } from '../../../../shared/requests/surely.ts';
import { endRecord, outcomeOf, type Outcome } from '../../../app/server/outcome.ts';
import type { Widgets } from '../../../app/widgets.ts';
import { createInstructionLock } from '../lock.ts';
import { fileNameOf } from '../requests.ts';
import { saveAnswer } from '../saveAnswer.ts';
import { withChanges, type LinkedSection } from './listRules.ts';
import { viewSlice } from './viewSlice.ts';

const { action } = viewSlice;

/** The records of an answer; nothing when the request failed. */
async function recordsOf<Entry>(answer: Promise<Entry[]>): Promise<Entry[] | undefined> {
  const records = await answer.catch(console.error);
  return Array.isArray(records) ? records.filter(Boolean) : undefined;
}

/** What the list asks of the server. Each request that changes something resolves with how it ended. */
export function createList(widgets: Widgets) {
  const { restClient, service } = widgets;
  const { dispatch, getState } = widgets.widgetsStore;
  const view = () => viewSlice.of(getState());
  let latestList = new AbortController();
  let latestProducts = new AbortController();

  async function requestInstructions(): Promise<void> {
    latestList.abort();
    const { signal } = (latestList = new AbortController());
    dispatch(action('REQUEST_INSTRUCTION_VIEW'));
    const instructions = await recordsOf(restClient.call('GET /api/instructions/', { signal }));
    if (!signal.aborted) dispatch(action('RESPONSE_INSTRUCTION_VIEW', { instructions }));
  }

  /** The product links that an instruction has now: the list on the screen may be hours old. */
  async function linksOf(id: string, signal?: AbortSignal): Promise<ProductReference[]> {
    const instructions = await restClient.call('GET /api/instructions/', { signal });
    return instructions.find((one) => one?._id === id)?.productReferences ?? [];
  }

  /** An import without an answer may have been done: then the person has a new instruction. */
  function sureImport(upload: Promise<Instruction>): Promise<Instruction> {
    const me = getState().user.me.user?._id;
    // The list on the screen may be old, and lack what the person has made elsewhere.
    const added = newSince(async (signal) => {
      const all = await restClient.call('GET /api/instructions/', { signal });
      return all.filter((one) => one?.creator?._id === me);
    });
    return surely(() => upload, {
      find: async (signal) => {
        const own = me ? await (await added)(signal) : null;
        return own && own[0];
      },
    });
  }

  return {
    requestInstructions,

    async requestProducts(instructionID: string): Promise<void> {
      latestProducts.abort();
      const { signal } = (latestProducts = new AbortController());
      dispatch(action('REQUEST_PRODUCTS'));
      const [products, references] = await Promise.all([
        recordsOf(restClient.call('GET /api/product/', { signal })),
        recordsOf(linksOf(instructionID, signal)),
      ]);
      if (signal.aborted) return;
      dispatch(action('RESPONSE_PRODUCTS', { products: references && products, references }));
    },
    changeReferences: (section: LinkedSection) => void dispatch(action('CHANGE_REFERENCES', section)),
    discardReferences: () => void dispatch(action('DISCARD_REFERENCES')),
    async applyReferences(instructionID: string): Promise<Outcome<unknown>> {
      const { linked, references: mine } = view();
      // The server replaces all links, to which a colleague may have added some meanwhile.
      const send = async () => {
        const references = withChanges(await linksOf(instructionID), linked, mine);
        const body = { type: 'instruction' as const, id: instructionID, references };
        await restClient.call('POST /api/product/references', { body });
        return references;
      };
      const find = async (signal: AbortSignal) => {
        const now = await linksOf(instructionID, signal);
        return withChanges(now, linked, mine) === now && now;
      };
      const outcome = await outcomeOf(surely(send, { find }));
      if ('response' in outcome)
        dispatch(action('APPLY_REFERENCES', { instructionID, references: outcome.response }));
      return outcome;
    },

    /** After a success the editor's slice holds the instruction, unless `signal` has ended. */
    async requestEditInstruction(id: string, signal?: AbortSignal): Promise<Outcome<unknown>> {
      dispatch(action('REQUEST_EDIT_INSTRUCTION'));
      const outcome = await outcomeOf(service(createInstructionLock).acquire(id, signal));
      dispatch(action('RESPONSE_EDIT_INSTRUCTION', outcome));
      return outcome;
    },

    /** The courses that would lose a lesson with it; none from a server that doesn't tell. */
    async requestCourses(id: string, signal: AbortSignal): Promise<CourseWithLesson[]> {
      const answer = restClient.call('POST /api/instructions/checkTrainingProgress/:id', { id, signal });
      const { courses } = await answer.catch(() => ({ courses: undefined }));
      return Array.isArray(courses) ? courses : [];
    },

    async requestDeleteInstruction(id: string): Promise<Outcome<unknown>> {
      dispatch(action('REQUEST_DELETE_INSTRUCTION'));
      const remove = () => restClient.call('DELETE /api/instructions/:id', { id });
      const outcome = await outcomeOf(endRecord(widgets, `instruction ${id}`, remove).then(() => ({ id })));
      dispatch(action('RESPONSE_DELETE_INSTRUCTION', outcome));
      return outcome;
    },

    async requestExportInstruction(id: string, fileName: string): Promise<Outcome> {
      dispatch(action('REQUEST_EXPORT_INSTRUCTION'));
      const answer = restClient.call('GET /api/instructions/:id/export/zip', {
        id,
        responseType: 'blob',
        timeout: 0,
      });
      const outcome = await saveAnswer(widgets, answer, fileNameOf(fileName, 'zip'));
      dispatch(action('RESPONSE_EXPORT_INSTRUCTION', outcome));
      return outcome;
    },

    /** Follows the upload of an archive, however it ends. */
    async requestImportInstruction(upload: Promise<Instruction>): Promise<Outcome<Instruction>> {
      dispatch(action('REQUEST_IMPORT_INSTRUCTION'));
      const outcome = await outcomeOf(sureImport(upload));
      dispatch(action('RESPONSE_IMPORT_INSTRUCTION', outcome));
      // Without an answer it may be there all the same, and a list that is on its way lacks it.
      if ('error' in outcome || view().requestingInstructions) void requestInstructions();
      return outcome;
    },
  };
}
