import { refusePage } from '../../../../shared/requests/parseAnswer.ts';
import type { Widgets } from '../../../app/widgets.ts';
import { contactRows, formOf, requestOf, type ParticipantChange } from './editorRules.ts';
import { contactsOf, editorSlice, type ContactsMode } from './editorSlice.ts';

const { action } = editorSlice;

const CONTACT_LISTS = {
  AZ: 'GET /api/users/me/contacts?sortBy=alphabet',
  Team: 'GET /api/users/me/contacts?groupBy=team&sortBy=team',
} as const;

/** What the editor of a scheduled call asks of the server. */
export function createEditor({
  restClient,
  widgetsStore: { dispatch, getState },
  createLogger,
}: Pick<Widgets, 'restClient' | 'widgetsStore' | 'createLogger'>) {
  const logger = createLogger('Scheduling');
  const form = () => editorSlice.of(getState());
  const deletePicture = (id: string) => restClient.call('DELETE /api/files/:id', { id });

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

  async function requestCall(callID: string): Promise<void> {
    dispatch(action('SCHEDULING/REQUEST_CALL'));
    try {
      const call = await restClient.call('GET /api/callControl-scheduling/:callID', { callID });
      dispatch(action('SCHEDULING/RESPONSE_CALL', { callID, form: formOf(refusePage(call)) }));
    } catch (error) {
      logger.error('Failed to fetch the call: ', error);
      dispatch(action('SCHEDULING/RESPONSE_CALL', { callID, error }));
    }
  }

  async function requestAddCall(): Promise<void> {
    dispatch(action('SCHEDULING/REQUEST_ADD_CALL'));
    try {
      await restClient.call('POST /api/callControl-scheduling', { body: requestOf(form()) });
    } finally {
      dispatch(action('SCHEDULING/RESPONSE_ADD_CALL'));
    }
  }

  async function requestUpdateCall(callID: string): Promise<void> {
    const body = requestOf(form());
    const former = form().originalCall?.joinPreviewImage?._id;
    dispatch(action('SCHEDULING/REQUEST_UPDATE_CALL'));
    try {
      await restClient.call('POST /api/callControl-scheduling/:callID', { callID, body });
    } finally {
      dispatch(action('SCHEDULING/RESPONSE_UPDATE_CALL'));
    }
    // Only now: a call that could not be changed still shows it.
    if (former && former !== body.joinPreviewImage?._id) deletePicture(former).catch(logger.error);
  }

  function participantsChanged({ data, input }: ParticipantChange): void {
    const isSelf = input && data.email === getState().user.me.user?.email;
    dispatch(action('SCHEDULING/PARTICIPANTS_CHANGED', { data, input, isSelf }));
  }

  return {
    requestContacts,
    requestCall,
    participantsChanged,

    /** `callID` is empty for a new call. */
    open(callID: string): void {
      dispatch(action('SCHEDULING/EDITOR_OPENED', { callID, now: Date.now() }));
      void requestContacts(form());
      if (callID) void requestCall(callID);
    },

    /** Takes the address in the field among the participants. False when it is refused. */
    addTypedAddress(): boolean {
      const email = form().externParticipant.trim();
      if (!email) return true;
      participantsChanged({ data: { email }, input: true });
      return !form().externParticipantError;
    },

    /** Rejects when the server has not stored it. */
    save: (callID: string) => (callID ? requestUpdateCall(callID) : requestAddCall()),

    /** The picture of a stored call goes with its update. */
    async removeJoinPreviewImage(): Promise<void> {
      const { callID, joinPreviewImage } = form();
      if (!callID && joinPreviewImage) await deletePicture(joinPreviewImage._id);
      dispatch(action('SCHEDULING/REMOVE_JOIN_PREVIEW_IMAGE'));
    },
  };
}
