import type { CallInformation, ServiceInvitation } from '../../../../protocol/calls.ts';
import type { ContactRecord } from '../../../../protocol/contacts.ts';
import { digitsOf, NUMBER_LENGTH, PASSWORD_LENGTH } from '../../../../shared/rules/serviceNumber.ts';
import { slice } from '../../../app/store/slice.ts';

/** Why there is no service session; the texts of the alert are named after it. */
export type FeedbackType =
  | 'busy'
  | 'notPermitted'
  | 'declined'
  | 'unanswered'
  | 'notThere'
  | 'wrongCombination'
  | 'unexpectedError'
  | 'noConnectionToMediaserver'
  | 'tooManyCallsOpen'
  | 'unreachable';

interface RemoteService {
  /** Digits only; the fields group them. */
  provideInformation: { servicenumber: string; password: string };
  /** The last whole number: notes and guests are meant for its owner. */
  customer: string;
  /** The last link that has filled the form: its number, password and notes, as they came. */
  link: string;
  callInformation: CallInformation;
  invitations: ServiceInvitation[];
  /** What was typed for these and not confirmed yet. */
  pending: { tag: string; invitation: string };
  /** What the last search found, and the text that it looked for. */
  contacts: ServiceInvitation[];
  search: string;
  /** A session was asked for, and no answer has arrived. */
  establishingConnection: boolean;
  provideserviceconnecterror: boolean;
  feedbackTyp?: FeedbackType;
}

const nothingNoted: Pick<RemoteService, 'callInformation' | 'invitations' | 'pending'> = {
  callInformation: { tags: [], title: '', description: '' },
  invitations: [],
  pending: { tag: '', invitation: '' },
};

const initial: RemoteService = {
  provideInformation: { servicenumber: '', password: '' },
  customer: '',
  link: '',
  ...nothingNoted,
  contacts: [],
  search: '',
  establishingConnection: false,
  provideserviceconnecterror: false,
};

const withoutOne = (number: string) =>
  [...number].map((_, place) => [...number].toSpliced(place, 1).join(''));

/**
 * A slip changes a digit or two, or adds or leaves out one, which moves those behind it; all else is another customer's
 * number.
 */
const isCorrected = (before: string, number: string) =>
  [...number].filter((digit, place) => digit !== before[place]).length <= 2 ||
  withoutOne(before).some((rest) => withoutOne(number).includes(rest));

const text = (value: unknown) => (typeof value === 'string' ? value : '');

const withNote =
  <Field extends keyof CallInformation>(field: Field) =>
  (state: RemoteService, value: CallInformation[Field]) => ({
    ...state,
    callInformation: { ...state.callInformation, [field]: value },
  });

export const remoteServiceSlice = slice('remoteService', initial, {
  'REMOTE_SERVICE/SET_PROVIDE_SERVICE_NUMBER': (state, number: string) => {
    const servicenumber = digitsOf(number, NUMBER_LENGTH);
    const next = { ...state, provideInformation: { ...state.provideInformation, servicenumber } };
    if (servicenumber.length < NUMBER_LENGTH) return next;
    const isOther = state.customer !== '' && !isCorrected(state.customer, servicenumber);
    return { ...next, ...(isOther && nothingNoted), customer: servicenumber };
  },
  'REMOTE_SERVICE/SET_PROVIDE_PASSWORD': (state, password: string) => ({
    ...state,
    provideInformation: { ...state.provideInformation, password: digitsOf(password, PASSWORD_LENGTH) },
  }),
  // Somebody else's page wrote it: anything may stand in it.
  'REMOTE_SERVICE/SET_DATA_FROM_URL': (state, data: unknown) => {
    if (typeof data !== 'object' || data === null) return state;
    const { tags, title, description } = data as Record<string, unknown>;
    const callInformation = {
      tags: Array.isArray(tags) ? tags.map(text).filter(Boolean) : [],
      title: text(title),
      description: text(description),
    };
    return { ...state, ...nothingNoted, callInformation };
  },
  'REMOTE_SERVICE/FORM_RESTORED': (state, form: Partial<RemoteService>) => ({ ...state, ...form }),
  'REMOTE_SERVICE/SET_LINK': (state, link: string) => ({ ...state, link }),
  'REMOTE_SERVICE/SET_CALL_IINFORMATION_TAGS': withNote('tags'),
  'REMOTE_SERVICE/SET_CALL_INFORMATION_TITLE': withNote('title'),
  'REMOTE_SERVICE/SET_CALL_INFORMATION_DESCRIPTION': withNote('description'),
  'REMOTE_SERVICE/SET_INVITATIONS': (state, invitations: ServiceInvitation[]) => ({ ...state, invitations }),
  'REMOTE_SERVICE/SET_PENDING': (state, typed: Partial<RemoteService['pending']>) => ({
    ...state,
    pending: { ...state.pending, ...typed },
  }),
  'REMOTE_SERVICE/RESPONSE_CONTACTS': (state, found: { contacts: ContactRecord[]; search: string }) => ({
    ...state,
    search: found.search,
    contacts: found.contacts.map(({ name, email, _id }) => ({
      type: 'contacts' as const,
      value: { name, email, _id },
    })),
  }),
  'REMOTE_SERVICE/PROVIDE_SERVICE_CONNECT': (state) => ({
    ...state,
    establishingConnection: true,
    provideserviceconnecterror: false,
  }),
  'REMOTE_SERVICE/AN_ERROR_HAS_OCCURED': (state, feedbackTyp: FeedbackType) => ({
    ...state,
    establishingConnection: false,
    provideserviceconnecterror: true,
    feedbackTyp,
  }),
  'REMOTE_SERVICE/RESET_SERVICE_CONNECT': ({ provideserviceconnecterror, feedbackTyp }) => ({
    ...initial,
    provideserviceconnecterror,
    feedbackTyp,
  }),
});
