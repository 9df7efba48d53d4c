import type { FileRecord } from '../../../../protocol/files.ts';
import type { ScheduledCall } from '../../../../protocol/sessions.ts';
import { listIn } from '../../../../shared/checks/listIn.ts';
import { isSame } from '../../../../shared/rules/versions.ts';
import { serverNow } from '../../../../shared/serverClock.ts';
import type { Widgets } from '../../../app/widgets.ts';
import { createDraft, type DraftNeeds } from '../../editing/draft.ts';
import { createAgenda } from '../agenda/agenda.ts';
import type { Participant } from '../people.ts';
import {
  contactRows,
  formFields,
  formOf,
  freshTimes,
  isBegun,
  isCallOf,
  isUpdatedBy,
  moveUnchosenStart,
  requestOf,
  type CallForm,
  type ParticipantChange,
} from './editorRules.ts';
import { BLANK, contactsOf, editorSlice, type ContactsMode } from './editorSlice.ts';

const { action } = editorSlice;

const CONTACT_LISTS = {
  AZ: 'GET /api/users/me/contacts?sortBy=alphabet',
  Team: 'GET /api/users/me/contacts?groupBy=team&sortBy=team',
} as const;

/** Goes with the files that are uploaded for a call. */
export const OF_A_CALL = { scheduledCallId: null };

/** All that somebody writes of a call, and the names of those who are invited. */
interface ShownCall extends CallForm {
  /** The address that is being typed. */
  externParticipant: string;
  /** The earliest start, while the call is new: it tells whether somebody has chosen the start. */
  nowDate: Date | null;
}

interface WrittenCall extends Omit<ShownCall, 'participants'> {
  /** The e-mail addresses of the participants. */
  participants: string[];
}

/** What the editor of a scheduled call asks of the server. */
export function createEditor(widgets: Pick<Widgets, 'service' | 'widgetsStore'> & DraftNeeds) {
  const { restClient, router, service, createLogger } = widgets;
  const { dispatch, getState } = widgets.widgetsStore;
  const logger = createLogger('Scheduling');
  const form = () => editorSlice.of(getState());

  /** The call as the server had it last. */
  let stored: ScheduledCall | undefined;
  let failure: unknown;
  let isNew = true;

  /** The people by address, as they were last seen. */
  const people = new Map<string, Participant>();

  function shownNow(): ShownCall {
    const { externParticipant, nowDate } = form();
    return { ...formFields(form()), externParticipant, nowDate: isNew ? nowDate : null };
  }
  let shown = shownNow();

  const written = ({ participants, ...call }: ShownCall | WrittenCall): WrittenCall => ({
    ...call,
    participants: participants.map((one) => {
      if (typeof one === 'string') return one;
      // A person whose address was typed at first may be chosen as a contact by now.
      if (!people.get(one.email)?._id) people.set(one.email, one);
      return one.email;
    }),
  });
  const withPeople = <Call extends Pick<WrittenCall, 'participants'>>(call: Call) => ({
    ...call,
    participants: call.participants.map((email) => people.get(email) ?? { email }),
  });

  /** Kept for the screen to tell. */
  const noteFailure = (error: unknown) => {
    failure = error;
    throw error;
  };

  /** What is sent of a call. The agenda then opens at its day. */
  function planned(call: WrittenCall) {
    const request = requestOf(withPeople(call));
    service(createAgenda).keepInSight(new Date(request.startDate).setHours(0, 0, 0, 0));
    return request;
  }

  const draft = createDraft<WrittenCall, ShownCall>(widgets, {
    name: 'call',
    mark: 'scheduledCallId',
    form: {
      record() {
        const now = shownNow();
        if (!isSame(now, shown)) shown = now;
        return shown;
      },
      written,
      first: () => written({ ...BLANK, ...freshTimes(form()), externParticipant: '' }),
      isUntouched: (call) => !isBegun(withPeople(call)) && !call.externParticipant,
      show({ nowDate, ...call }) {
        const dates = nowDate ? moveUnchosenStart({ ...call, nowDate }, freshTimes(form()).startDate) : {};
        dispatch(action('SCHEDULING/RESPONSE_CALL', { ...withPeople(call), ...dates }));
      },
      clear: () => dispatch(action('SCHEDULING/CLEAR_STATE')),
      titleOf: ({ title }) => title,
      filesOf: ({ joinPreviewImage: picture }) => (picture ? [{ id: picture._id }] : []),
      startNew: () => router.go('/scheduling/create'),
    },
    server: {
      async get(callID) {
        stored = await restClient
          .call('GET /api/callControl-scheduling/:callID', { callID })
          .catch(noteFailure);
        const call = formOf(stored);
        for (const one of call.participants) people.set(one.email, one);
        return { ...call, externParticipant: '', nowDate: null };
      },
      async find(sent) {
        const calls = listIn(await restClient.call('GET /api/callControl-scheduling'));
        const picture = sent.joinPreviewImage?._id;
        const isMade = (call: ScheduledCall) =>
          (picture !== undefined && call.joinPreviewImage?._id === picture) ||
          isCallOf(call, requestOf(withPeople(sent)));
        return calls.find(isMade)?.callID;
      },
      isStored: (_, sent) => stored !== undefined && isUpdatedBy(stored, requestOf(withPeople(sent))),
      create(call, { work }) {
        const body = planned(call);
        return restClient.call('POST /api/callControl-scheduling', { body, work }).catch(noteFailure);
      },
      update(callID, call, { work }) {
        const body = planned(call);
        return restClient
          .call('POST /api/callControl-scheduling/:callID', { callID, body, work })
          .catch(noteFailure);
      },
    },
  });

  async function requestContacts({ contactsMode }: { contactsMode: ContactsMode }): Promise<void> {
    if (contactsOf(form(), contactsMode).length > 0) {
      dispatch(action('SCHEDULING/CONTACTSMODE_CHANGED', contactsMode));
      return;
    }
    dispatch(action('SCHEDULING/REQUEST_CONTACTS', contactsMode));
    try {
      const contacts = contactRows(await restClient.call(CONTACT_LISTS[contactsMode]));
      dispatch(action('SCHEDULING/RESPONSE_CONTACTS', { contactsMode, contacts }));
    } catch (error) {
      logger.error('Failed to fetch contacts: ', error);
      dispatch(action('SCHEDULING/RESPONSE_CONTACTS', { contactsMode }));
    }
  }

  function participantsChanged({ data, input }: ParticipantChange): void {
    const isSelf = input && data.email === getState().user.me.user?.email;
    dispatch(action('SCHEDULING/PARTICIPANTS_CHANGED', { data, input, isSelf }));
  }

  return {
    draft,
    requestContacts,
    participantsChanged,
    /** Why the last save failed. */
    failure: () => failure,

    /** `callID` is empty for a new call. Returns the end of the visit, which leaves what was begun for the next. */
    open(callID: string): () => void {
      isNew = callID === '';
      dispatch(action('SCHEDULING/EDITOR_OPENED', { now: serverNow() }));
      void requestContacts(form());
      return draft.open(callID);
    },

    /** Takes the address in the field among the participants. False when it is refused. */
    addTypedAddress(): boolean {
      const email = form().externParticipant.trim();
      if (!email) return true;
      participantsChanged({ data: { email }, input: true });
      return !form().externParticipantError;
    },

    addJoinPreviewImage: (joinPreviewImage: FileRecord) =>
      dispatch(action('SCHEDULING/ADD_JOIN_PREVIEW_IMAGE', { joinPreviewImage })),
    /** The picture of a call that is stored, or may be, is deleted with the call's next save. False when it has to stay. */
    removeJoinPreviewImage(): Promise<boolean> {
      const { joinPreviewImage: picture } = form();
      const remove = () => dispatch(action('SCHEDULING/REMOVE_JOIN_PREVIEW_IMAGE'));
      return draft.removePicture(picture && { id: picture._id }, remove);
    },
  };
}
