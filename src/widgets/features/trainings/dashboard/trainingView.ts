import type { CsvProtocol, PdfProtocol } from '../../../../protocol/training.ts';
import { listIn } from '../../../../shared/checks/listIn.ts';
import { endRecord, outcomeOf, type Outcome } from '../../../app/server/outcome.ts';
import type { Widgets } from '../../../app/widgets.ts';
import { saveAnswer } from '../../instructions/saveAnswer.ts';
import { createTrainingLock } from '../editor/lock.ts';
import { createTrainingRequests } from '../run/requests.ts';
import { viewSlice } from './viewSlice.ts';

const { action } = viewSlice;

/** In ms. Some servers list a deleted course for a moment longer. */
const RELOAD_AFTER_DELETION = 1000;

/** What the dashboard asks of the server. Each request resolves with how it ended. */
export function createTrainingView(widgets: Widgets) {
  const { restClient, userActions, service } = widgets;
  const { dispatch } = widgets.widgetsStore;
  let latest = new AbortController();

  const trainingView = {
    /** The courses, then how far people have got in them. */
    async requestTrainings(): Promise<void> {
      latest.abort();
      const { signal } = (latest = new AbortController());
      dispatch(action('REQUEST_TRAINING_VIEW'));
      const outcome = await outcomeOf(
        restClient.call('GET /api/training/', { signal }).then(({ courses, optionalDependencies }) => ({
          courses: listIn(courses),
          optionalDependencies: optionalDependencies ?? [],
        })),
      );
      if (signal.aborted) return;
      dispatch(action('RESPONSE_TRAINING_VIEW', 'response' in outcome ? outcome.response : {}));
      if ('error' in outcome) return;
      // Without it, begun courses would look like new ones.
      const isKnown = await dispatch(userActions.requestTrainingProgress());
      if (!isKnown && !signal.aborted) dispatch(action('RESPONSE_TRAINING_VIEW', {}));
    },

    async requestDeleteTraining(id: string): Promise<Outcome<unknown>> {
      dispatch(action('REQUEST_DELETE_TRAINING'));
      const remove = () => restClient.call('DELETE /api/training/:id', { id });
      const outcome = await outcomeOf(endRecord(widgets, `course ${id}`, remove).then(() => ({ id })));
      dispatch(action('RESPONSE_DELETE_TRAINING', outcome));
      if ('response' in outcome) setTimeout(trainingView.requestTrainings, RELOAD_AFTER_DELETION);
      return outcome;
    },

    /** Forgets a failed attempt, so that the course begins anew. */
    async startAfresh(id: string): Promise<Outcome<unknown>> {
      const outcome = await service(createTrainingRequests).requestDeleteProgress(id);
      if ('error' in outcome) return outcome;
      const isKnown = await dispatch(userActions.requestTrainingProgress());
      return isKnown ? outcome : { error: 'The old result could not be replaced.' };
    },

    /** After a success the editor's slice holds the course, unless `signal` has ended. */
    async requestEditTraining(id: string, signal?: AbortSignal): Promise<Outcome<unknown>> {
      dispatch(action('REQUEST_EDIT_TRAINING'));
      const outcome = await outcomeOf(service(createTrainingLock).acquire(id, signal));
      dispatch(action('RESPONSE_EDIT_TRAINING', outcome));
      return outcome;
    },

    /** Loads the people who are assigned to a course, and how far they have got. */
    async requestTrainingProtocol(id: string): Promise<void> {
      dispatch(action('REQUEST_TRAINING_PROTOCOL', id));
      const users = await restClient
        .call('GET /api/training/courseProtocol/:id', { id })
        .then(listIn)
        .catch(console.error);
      dispatch(action('RESPONSE_TRAINING_PROTOCOL', { id, users: users ?? undefined }));
    },

    /** What one user has begun. */
    async requestUserTrainingsInformation(id: string): Promise<void> {
      dispatch(action('REQUEST_USER_TRAININGS_INFORMATION', id));
      const userTrainings = await restClient
        .call('GET /api/training/userTrainings/:id', { id })
        .then(listIn)
        .catch(console.error);
      dispatch(
        action('RESPONSE_USER_TRAININGS_INFORMATION', { id, userTrainings: userTrainings ?? undefined }),
      );
    },

    /** The signed-in user's result of a finished course. */
    async requestPdf(id: string): Promise<Outcome<Blob>> {
      dispatch(action('REQUEST_PDF'));
      const outcome = await outcomeOf(
        restClient.call('GET /api/training/pdf/:id', { id, responseType: 'blob' }),
      );
      dispatch(action('RESPONSE_PDF', outcome));
      return outcome;
    },

    /** The server writes the file; it is saved under the request's name. */
    async requestExportProtocolData(body: PdfProtocol | CsvProtocol): Promise<Outcome> {
      dispatch(action('REQUEST_EXPORT_PROTOCOL_DATA'));
      const answer =
        body.format === 'PDF'
          ? restClient.call('POST /api/training/export/protocol/PDF', { body, responseType: 'blob' })
          : restClient.call('POST /api/training/export/protocol/CSV', { body, responseType: 'blob' });
      const outcome = await saveAnswer(widgets, answer, body.fileName);
      dispatch(action('RESPONSE_EXPORT_PROTOCOL_DATA'));
      return outcome;
    },
  };
  return trainingView;
}
