import type { CourseList, ProtocolUser, UserTraining } from '../../../../protocol/training.ts';
import type { Outcome } from '../../../app/server/outcome.ts';
import { slice } from '../../../app/store/slice.ts';

interface CourseProtocol {
  /** The id of the course. */
  id: string;
  users: ProtocolUser[];
}

interface UserTrainings {
  /** The id of the user. */
  id: string;
  trainings: UserTraining[];
}

export interface TrainingView extends CourseList {
  /** What has been asked for since the courses were loaded, one entry a course. */
  protocol: CourseProtocol[];
  /** Likewise, one entry a user. */
  userTrainings: UserTrainings[];
  /** The last result document. */
  pdf: Outcome<Blob> | null;
  requestingTrainings?: boolean;
  trainingsFailed?: boolean;
  requestingDeleteCourse?: boolean;
  deleteCourseResponse?: Outcome<{ id: string }>;
  requestingEditCourse?: boolean;
  editCourseResponse?: Outcome<unknown>;
  requestingCourseProtocol?: boolean;
  requestingUserTrainingsInformation?: boolean;
  /** Ids of the courses and users whose protocol could not be fetched. */
  failedProtocols: string[];
  requestingExportProtocolData?: boolean;
  requestingPDF?: boolean;
}

const initial: TrainingView = {
  courses: [],
  optionalDependencies: [],
  protocol: [],
  userTrainings: [],
  failedProtocols: [],
  pdf: null,
};

const without = <Entry extends { id: string }>(entries: Entry[], id: string) =>
  entries.filter((entry) => entry.id !== id);

const withFailed = ({ failedProtocols }: TrainingView, id: string, hasFailed: boolean) => [
  ...failedProtocols.filter((other) => other !== id),
  ...(hasFailed ? [id] : []),
];

/** The dashboard's courses and protocols. A failed request leaves what was there. */
export const viewSlice = slice('training.view', initial, {
  /** With the courses, the protocols are loaded anew, too. */
  REQUEST_TRAINING_VIEW: (view): TrainingView => ({
    ...view,
    protocol: [],
    userTrainings: [],
    failedProtocols: [],
    requestingTrainings: true,
    trainingsFailed: false,
  }),
  RESPONSE_TRAINING_VIEW: (view, answer: Partial<CourseList>): TrainingView => ({
    ...view,
    courses: answer.courses ?? view.courses,
    optionalDependencies: answer.optionalDependencies ?? view.optionalDependencies,
    requestingTrainings: false,
    trainingsFailed: !answer.courses,
  }),

  REQUEST_DELETE_TRAINING: (view): TrainingView => ({ ...view, requestingDeleteCourse: true }),
  RESPONSE_DELETE_TRAINING: (view, outcome: Outcome<{ id: string }>): TrainingView => ({
    ...view,
    courses:
      'response' in outcome ? view.courses.filter(({ _id }) => _id !== outcome.response.id) : view.courses,
    requestingDeleteCourse: false,
    deleteCourseResponse: outcome,
  }),

  REQUEST_EDIT_TRAINING: (view): TrainingView => ({ ...view, requestingEditCourse: true }),
  RESPONSE_EDIT_TRAINING: (view, outcome: Outcome<unknown>): TrainingView => ({
    ...view,
    requestingEditCourse: false,
    editCourseResponse: outcome,
  }),

  REQUEST_TRAINING_PROTOCOL: (view, id: string): TrainingView => ({
    ...view,
    requestingCourseProtocol: true,
    failedProtocols: withFailed(view, id, false),
  }),
  RESPONSE_TRAINING_PROTOCOL: (
    view,
    { id, users }: { id: string; users?: ProtocolUser[] },
  ): TrainingView => ({
    ...view,
    requestingCourseProtocol: false,
    protocol: users ? [...without(view.protocol, id), { id, users }] : view.protocol,
    failedProtocols: withFailed(view, id, !users),
  }),

  REQUEST_USER_TRAININGS_INFORMATION: (view, id: string): TrainingView => ({
    ...view,
    requestingUserTrainingsInformation: true,
    failedProtocols: withFailed(view, id, false),
  }),
  RESPONSE_USER_TRAININGS_INFORMATION: (
    view,
    { id, userTrainings: trainings }: { id: string; userTrainings?: UserTraining[] },
  ): TrainingView => ({
    ...view,
    requestingUserTrainingsInformation: false,
    userTrainings: trainings ? [...without(view.userTrainings, id), { id, trainings }] : view.userTrainings,
    failedProtocols: withFailed(view, id, !trainings),
  }),

  REQUEST_PDF: (view): TrainingView => ({ ...view, requestingPDF: true }),
  RESPONSE_PDF: (view, pdf: Outcome<Blob>): TrainingView => ({ ...view, requestingPDF: false, pdf }),

  REQUEST_EXPORT_PROTOCOL_DATA: (view): TrainingView => ({ ...view, requestingExportProtocolData: true }),
  RESPONSE_EXPORT_PROTOCOL_DATA: (view): TrainingView => ({ ...view, requestingExportProtocolData: false }),
});
