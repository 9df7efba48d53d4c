import type { SavedWork, WithUploads } from '../../../../protocol/bridge.ts';
import type { ScheduledCall, ScheduledCallRequest } from '../../../../protocol/sessions.ts';
import { listIn } from '../../../../shared/checks/listIn.ts';
import { deleteReplaced } from '../../../../shared/requests/replacedFile.ts';
import { serverNow } from '../../../../shared/serverClock.ts';
import type { Widgets } from '../../../app/widgets.ts';
import { adoptOrphan, isGone } from '../../editing/orphans.ts';
import { saveSurely } from '../../editing/saveSurely.ts';
import {
  areEqual,
  contactRows,
  formFields,
  formOf,
  isBegun,
  isCallOf,
  isUpdatedBy,
  mergeParticipants,
  moveUnchosenStart,
  ownChanges,
  requestOf,
  type CallForm,
  type ParticipantChange,
} from './editorRules.ts';
import { contactsOf, editorSlice, type ContactsMode, type Editor } from './editorSlice.ts';

const { action } = editorSlice;

const CONTACT_LISTS = {
  AZ: 'GET /api/users/me/contacts?sortBy=alphabet',
  Team: 'GET /api/users/me/contacts?groupBy=team&sortBy=team',
} as const;

/** A form that somebody has begun, with the call as it was then. */
interface Begun extends CallForm, Pick<Editor, 'nowDate' | 'externParticipant' | 'sent'>, WithUploads {
  base: CallForm | undefined;
}

const keptName = (callID: string) => `call ${callID || 'new'}`;

/** The id of a picture that was uploaded in this form. */
function uploadIn({ joinPreviewImage: picture, originalCall }: Editor): string {
  return picture && picture._id !== originalCall?.joinPreviewImage?._id ? picture._id : '';
}

/** What the editor of a scheduled call asks of the server. */
export function createEditor({
  restClient,
  keptWork,
  router,
  widgetsStore: { dispatch, getState },
  createLogger,
}: Pick<Widgets, 'restClient' | 'keptWork' | 'router' | 'widgetsStore' | 'createLogger'>) {
  const logger = createLogger('Scheduling');
  let visit = new AbortController();
  const form = () => editorSlice.of(getState());
  const deletePicture = (id: string) => restClient.call('DELETE /api/files/:id', { id });

  const getCall = (callID: string) => restClient.call('GET /api/callControl-scheduling/:callID', { callID });
  const getCalls = async () => listIn(await restClient.call('GET /api/callControl-scheduling'));

  /** What was written for a call that is cancelled meanwhile is there in the form of a new one. */
  function startNew(callID: string, error: unknown): boolean {
    const isOrphan = isGone(error) && keptWork.find(keptName(callID)) !== undefined;
    if (isOrphan) router.go('/scheduling/create');
    return isOrphan;
  }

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

  /** An edit goes on from the call as it is now. */
  function resume(callID: string, call?: ScheduledCall) {
    const begun = keptWork.find<Begun>(keptName(callID));
    if (!begun || form().callID !== callID) return;
    const { base, nowDate: _then, externParticipant = '', sent, uploads: _, ...written } = begun;
    // What was sent may be stored with its dates.
    const dates = sent?.length ? {} : moveUnchosenStart(begun, form().startDate);
    const { participants: mine = [] } = written;
    const changes = base
      ? {
          ...ownChanges(written, base),
          participants: mergeParticipants(base.participants, mine, form().participants),
        }
      : { ...written, ...dates };
    // The change may be this person's own.
    const isOwn = call !== undefined && sent?.some((one) => isUpdatedBy(call, one));
    const isOvertaken = base !== undefined && !isOwn && !areEqual(base, form().originalCall);
    dispatch(
      action('SCHEDULING/RESUMED', { ...changes, externParticipant, sent, restored: { isOvertaken } }),
    );
  }

  async function requestCall(callID: string): Promise<void> {
    dispatch(action('SCHEDULING/REQUEST_CALL'));
    try {
      const call = await getCall(callID);
      dispatch(action('SCHEDULING/RESPONSE_CALL', { callID, form: formOf(call) }));
      resume(callID, call);
    } catch (error) {
      logger.error('Failed to fetch the call: ', error);
      if (form().callID === callID && startNew(callID, error)) return;
      dispatch(action('SCHEDULING/RESPONSE_CALL', { callID, error }));
    }
  }

  /** Sent to its end, also when the person goes on meanwhile. */
  const workOf = (callID: string): SavedWork => {
    const { signal } = visit;
    return { name: keptName(callID), title: form().title, isLeft: () => signal.aborted };
  };

  async function requestAddCall(): Promise<void> {
    const work = workOf('');
    dispatch(action('SCHEDULING/REQUEST_ADD_CALL'));
    try {
      await saveSurely<ScheduledCallRequest, { callID?: string }>({
        record: requestOf(form()),
        sent: form().sent,
        onSent: (sent) => dispatch(action('SCHEDULING/RESUMED', { sent })),
        async send(made) {
          const body = requestOf(form());
          const callID = made?.callID;
          if (callID)
            await restClient.call('POST /api/callControl-scheduling/:callID', { callID, body, work });
          else await restClient.call('POST /api/callControl-scheduling', { body, work });
          return {};
        },
        find: async (sent) => (await getCalls()).find((call) => isCallOf(call, sent)),
      });
    } finally {
      dispatch(action('SCHEDULING/RESPONSE_ADD_CALL'));
    }
  }

  async function requestUpdateCall(callID: string): Promise<void> {
    const body = requestOf(form());
    const former = form().originalCall?.joinPreviewImage?._id;
    const work = workOf(callID);
    dispatch(action('SCHEDULING/REQUEST_UPDATE_CALL'));
    try {
      await saveSurely<ScheduledCallRequest, object>({
        record: body,
        sent: form().sent,
        onSent: (sent) => dispatch(action('SCHEDULING/RESUMED', { sent })),
        async send() {
          await restClient.call('POST /api/callControl-scheduling/:callID', { callID, body, work });
          return {};
        },
        async find(sent) {
          const call = await getCall(callID);
          return isUpdatedBy(call, sent) ? call : undefined;
        },
      });
    } catch (error) {
      if (!work.isLeft()) startNew(callID, error);
      throw error;
    } finally {
      dispatch(action('SCHEDULING/RESPONSE_UPDATE_CALL'));
    }
    // Only now: a call that could not be changed still shows it.
    if (former && former !== body.joinPreviewImage?._id)
      deleteReplaced(restClient, former, 'scheduledCallId').catch(logger.error);
  }

  function begun(callID: string): Begun | null {
    const now = form();
    const { originalCall: base, nowDate, externParticipant, sent } = now;
    const isHere = now.callID === callID && (!callID || base !== undefined);
    if (!isHere || !(isBegun(now, base) || externParticipant)) return null;
    // What was sent may be stored, and shows its picture.
    const uploads = sent?.length ? '' : uploadIn(now);
    return { ...formFields(now), base, nowDate, externParticipant, sent, uploads };
  }

  function load(callID: string) {
    dispatch(action('SCHEDULING/EDITOR_OPENED', { callID, now: serverNow() }));
    void requestContacts(form());
    if (callID) void requestCall(callID);
    else resume('');
  }

  function forget(callID: string) {
    dispatch(action('SCHEDULING/CLEAR_STATE'));
    keptWork.drop(keptName(callID));
  }

  /** The picture of a form that is given up. A save whose answer was lost may have stored it. */
  async function dropUpload(callID: string, given: Editor) {
    const id = uploadIn(given);
    if (!id) return;
    if (given.sent?.length) {
      const calls = callID ? [await getCall(callID)] : await getCalls();
      if (calls.some((call) => call.joinPreviewImage?._id === id)) return;
    }
    await deletePicture(id);
  }

  function giveUp(callID: string) {
    dropUpload(callID, form()).catch(logger.error);
    forget(callID);
  }

  function participantsChanged({ data, input }: ParticipantChange): void {
    const isSelf = input && data.email === getState().user.me.user?.email;
    dispatch(action('SCHEDULING/PARTICIPANTS_CHANGED', { data, input, isSelf }));
  }

  return {
    requestContacts,
    requestCall,
    participantsChanged,

    /** `callID` is empty for a new call. Answers with the end of the visit, which leaves what was begun for the next. */
    open(callID: string): () => void {
      const own = new AbortController();
      visit = own;
      // Who was invited to a call that is cancelled meanwhile is invited again only by a press of "Create".
      const adopt = () => (callID ? undefined : adoptOrphan(keptWork, 'call', getCall));
      const begin = () => {
        if (own.signal.aborted) return;
        load(callID);
        keptWork.follow(keptName(callID), () => begun(callID), own);
      };
      // What was saved in leaving is not written a second time.
      void restClient.ended(keptName(callID)).then(adopt).then(begin);
      return () => own.abort();
    },

    /** Without what an earlier visit has left. */
    startOver(callID: string): void {
      giveUp(callID);
      load(callID);
    },

    /** Ends the form knowingly. */
    close(callID: string, { isSaved }: { isSaved: boolean }): void {
      if (isSaved) forget(callID);
      else giveUp(callID);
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

    /** The picture of a call that is stored, or may be, goes with its update. */
    async removeJoinPreviewImage(): Promise<void> {
      const { callID, joinPreviewImage, sent } = form();
      if (!callID && !sent?.length && joinPreviewImage) await deletePicture(joinPreviewImage._id);
      dispatch(action('SCHEDULING/REMOVE_JOIN_PREVIEW_IMAGE'));
    },
  };
}
