import type { ContactListRow } from '../../../../protocol/contacts.ts';
import type { SchedulingConfig } from '../../../../protocol/sessions.ts';
import { USUAL_LENGTHS } from '../../../../shared/rules/callLength.ts';
import { sets, slice } from '../../../app/store/slice.ts';
import {
  changeParticipants,
  earliestStart,
  endAt,
  formFields,
  freshTimes,
  startAt,
  type CallForm,
  type ParticipantChange,
} from './editorRules.ts';

export type ContactsMode = 'AZ' | 'Team';

export interface Editor extends CallForm {
  /** The earliest start: a second before the editor opened. */
  nowDate: Date;
  config: SchedulingConfig['scheduling'];
  contactsMode: ContactsMode;
  contactsAZ: ContactListRow[];
  contactsTeam: ContactListRow[];
  /** The list of this mode is on its way. */
  showLoader: boolean;
  contactsError: boolean;
  searchText: string;
  /** The address that is being typed. */
  externParticipant: string;
  externParticipantError: boolean;
}

const NEVER = new Date(Number.NaN);

const initial: Editor = {
  title: '',
  shortDescription: '',
  longDescription: '',
  location: '',
  nowDate: NEVER,
  startDate: NEVER,
  endDate: NEVER,
  createThreshold: 15,
  participants: [],
  waitingArea: true,
  trainingCall: false,
  joinPreviewImage: null,
  config: USUAL_LENGTHS,
  contactsMode: 'AZ',
  contactsAZ: [],
  contactsTeam: [],
  showLoader: false,
  contactsError: false,
  searchText: '',
  externParticipant: '',
  externParticipantError: false,
};

export const BLANK = formFields(initial);

export const contactsOf = (editor: Editor, mode = editor.contactsMode) => editor[`contacts${mode}`];

const field =
  <Field extends keyof Editor>(name: Field) =>
  (state: Editor, value: Editor[Field]): Editor => ({ ...state, [name]: value });

const withMode = (showLoader: boolean) => (state: Editor, contactsMode: ContactsMode) => ({
  ...state,
  contactsMode,
  showLoader,
  contactsError: false,
});

export const editorSlice = slice('scheduling.call', initial, {
  // What was written for one call must never be saved over another.
  'SCHEDULING/EDITOR_OPENED': ({ config }, { now }: { now: number }) => ({
    ...initial,
    config,
    ...freshTimes({ nowDate: earliestStart(new Date(now)), config }),
  }),
  'SCHEDULING/CLEAR_STATE': ({ config }) => ({ ...initial, config }),
  'SCHEDULING/RESPONSE_CONFIG': (state, { config }: Partial<Pick<Editor, 'config'>>) => ({
    ...state,
    config: config ?? state.config,
  }),

  'SCHEDULING/TITLE_CHANGED': field('title'),
  'SCHEDULING/SHORT_DESCRIPTION_CHANGED': field('shortDescription'),
  'SCHEDULING/LONG_DESCRIPTION_CHANGED': field('longDescription'),
  'SCHEDULING/LOCATION_CHANGED': field('location'),
  'SCHEDULING/CREATE_THRESHOLD_CHANGED': field('createThreshold'),
  'SCHEDULING/START_DATE_CHANGED': (state, start: Date | null) => ({ ...state, ...startAt(start, state) }),
  'SCHEDULING/END_DATE_CHANGED': (state, end: Date | null) => ({ ...state, endDate: endAt(end, state) }),
  'SCHEDULING/WAITING_AREA_CHANGED': (state) => ({ ...state, waitingArea: !state.waitingArea }),
  'SCHEDULING/TRAINING_CHANGED': (state) => ({ ...state, trainingCall: !state.trainingCall }),
  'SCHEDULING/ADD_JOIN_PREVIEW_IMAGE': sets<Editor, 'joinPreviewImage'>,
  'SCHEDULING/REMOVE_JOIN_PREVIEW_IMAGE': (state) => ({ ...state, joinPreviewImage: null }),

  'SCHEDULING/SEARCH_TEXT_CHANGED': field('searchText'),
  'SCHEDULING/EXTERN_PARTICIPANT_CHANGED': (state, externParticipant: string) => ({
    ...state,
    externParticipant,
    externParticipantError: false,
  }),
  'SCHEDULING/PARTICIPANTS_CHANGED': (state, change: ParticipantChange) => {
    const participants = changeParticipants(state.participants, change, contactsOf(state));
    if (!participants) return { ...state, externParticipantError: true };
    const externParticipant = change.input ? '' : state.externParticipant;
    return { ...state, participants, externParticipant, externParticipantError: false };
  },
  'SCHEDULING/CONTACTSMODE_CHANGED': withMode(false),
  'SCHEDULING/REQUEST_CONTACTS': withMode(true),
  // Without `contacts` the request has failed. Another mode may have been chosen meanwhile.
  'SCHEDULING/RESPONSE_CONTACTS': (
    state,
    { contactsMode, contacts }: { contactsMode: ContactsMode; contacts?: ContactListRow[] },
  ) => ({
    ...state,
    ...(contacts && { [`contacts${contactsMode}`]: contacts }),
    ...(contactsMode === state.contactsMode && { showLoader: false, contactsError: !contacts }),
  }),

  'SCHEDULING/RESPONSE_CALL': (state, form: Partial<Editor>) => ({ ...state, ...form }),
});
