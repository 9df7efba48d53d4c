// @vitest-environment happy-dom
import { act, screen } from '@testing-library/react';
import { createElement, Suspense } from 'react';
import { beforeEach, describe, expect, onTestFinished, test, vi } from 'vitest';

import { createAudioMix } from '../../../../media/recordings/audioMix.ts';
import type { Participant, SentAction } from '../../../../protocol/conference.ts';
import { meSlice } from '../../../app/user/userSlice.ts';
import { createConference } from '../conference.ts';
import { initialConference } from '../conferenceSlice.ts';
import { connected, member, showPart } from '../controls/testing.tsx';
import { createNotices } from '../notices/notices.ts';
import { followRecording } from './followRecording.ts';
import { RecordingConsentDialogs } from './RecordingConsentDialogs.tsx';
import { createRecordingCrypto } from './recordingCrypto.ts';
import { recordingName, recordingOptions } from './recordingOptions.ts';
import RecordingSelection from './RecordingSelection.tsx';
import { recordCall } from './recordService.ts';
import { recordingRequest } from './rules.ts';

// The tests settle the recorder by hand. The one test that needs the real recordCall imports it
// past this mock.
vi.mock('./recordService.ts', () => ({ recordCall: vi.fn() }));
// The other exports stay real; only the waiting is gone, so code that pauses between its steps
// goes on at once.
vi.mock(import('../../../../shared/pause.ts'), async (original) => ({
  ...(await original()),
  pause: async () => {},
}));

// The tests share one page, so anything stored there by one of them would otherwise reach the
// next.
beforeEach(() => localStorage.clear());

const eve = member('Eve');
const recording: Participant = {
  ...eve,
  live: { ...eve.live, metadata: { ...eve.live.metadata, isRecording: true, recordingType: 'stream' } },
};
const stop = ['stop_recording', 'all', {}];

/**
 * What a test holds of a running recorder: the signal that followRecording passed in, and the two
 * ways to settle the promise that recordCall returned.
 */
interface Recorder {
  signal: AbortSignal;
  finish(): void;
  fail(error: Error): void;
}

/**
 * Brings Eve into a call as the member who records, and resolves once followRecording has started
 * the recorder. That recorder then runs until the test calls `finish` or `fail`.
 */
async function record() {
  const part = await showPart(null);
  followRecording(part.widgets, new AbortController().signal);
  // This has to stand before the update below, since the update is what makes followRecording call
  // recordCall.
  const started = new Promise<Recorder>((resolve) => {
    vi.mocked(recordCall).mockImplementation(
      (_widgets, _type, signal) => new Promise((finish, fail) => resolve({ signal, finish, fail })),
    );
  });
  part.update(connected(recording));
  return { ...part, ...(await started), told: part.widgets.service(createNotices).shownLast };
}

// The two consents belong to the member "own", who is this member, and to "others". In the first
// row "own" asks and the other consent is missing, so the request waits as "own"; in the second
// all have agreed and nothing waits. In the last row nobody asks, so missing consents don't
// matter.
test.each<[string, (boolean | undefined)[], string | undefined]>([
  ['own', [true, undefined], 'own'],
  ['own', [true, true], undefined],
  ['others', [undefined, true], 'others'],
  ['nobody', [undefined, undefined], undefined],
])('a recording that %s asked for waits for consents %j: %s', (asking, accepted, waits) => {
  const [me, other] = ['own', 'others'].map((whose, place) => {
    const one = member(whose);
    const isRequestingRecording = whose === asking;
    const metadata = { ...one.live.metadata, isRequestingRecording, acceptedRecording: accepted[place] };
    return { ...one, live: { ...one.live, metadata } };
  });
  const call = { ...initialConference.call, ...connected(me!, other!) };
  expect(recordingRequest({ call, currentParticipant: me! })).toBe(waits);
});

// Here the server itself says that the member must accept, and its word goes before the client's
// own reckoning.
test.each([
  ['agree', ['recording_optin_response', 'all', { accepted: true }]],
  ['Decline', ['hang_up', 'me', {}]],
])('who comes into a recorded call past the lobby is asked there: %s', async (answer, action) => {
  const metadata = { ...eve.live.metadata, mustAcceptRecording: true };
  const { sent } = await showPart(
    createElement(Suspense, null, createElement(RecordingConsentDialogs)),
    connected({ ...eve, live: { ...eve.live, metadata } }, recording),
  );
  (await screen.findByRole('button', { name: answer })).click();
  expect(sent()).toEqual([action]);
});

// Eve's metadata has no `mustAcceptRecording` here, so the client works it out from the recording,
// her own consent and the call in which she last agreed.
describe('a server that leaves it to the client', () => {
  const ann = member('Ann', { live: recording.live });
  const enter = (...others: Participant[]) =>
    showPart(
      createElement(Suspense, null, createElement(RecordingConsentDialogs)),
      connected(eve, ...others),
    );
  const isAsked = () => screen.queryByText('Confirm recording') !== null;

  // The agreement has to outlive the unmount, and also a gap in which the recording member is
  // merely absent. It ends when that member is back in the call without recording, so the
  // recording after that is a new question.
  test('whoever comes into a recording is asked once, also when they are rung in again', async () => {
    const { sent, unmount, widgets } = await enter(ann);
    (await screen.findByRole('button', { name: 'agree' })).click();
    expect(sent()).toEqual([['recording_optin_response', 'all', { accepted: true }]]);
    await expect.poll(isAsked).toBe(false);
    widgets.service(createConference).hangupConference();
    unmount();

    // Eve's metadata is the same as at first and shows no consent, so only the remembered
    // agreement can keep the dialog away.
    const { update } = await enter(ann);
    expect(isAsked()).toBe(false);
    // The member who records lost the line for a while.
    update({ ...connected(eve), absentArea: { isActive: true, participants: [ann] } });
    update({ ...connected(eve, ann), absentArea: { isActive: true, participants: [] } });
    expect(isAsked()).toBe(false);
    // Ann is present and does not record: that ends the recording, unlike her absence above.
    update(connected(eve, member('Ann')));
    update(connected(eve, ann));
    expect(isAsked()).toBe(true);
  });

  // An agreement counts whether it was given in the call or already with the request to join. A
  // refusal, or a join request that says nothing of recordings, leaves the question open.
  test.each<[SentAction, boolean]>([
    [{ name: 'recording_optin_response', params: { accepted: true }, destination: 'all' }, false],
    [{ name: 'recording_optin_response', params: { accepted: false }, destination: 'all' }, true],
    [
      {
        name: 'join_request',
        params: { external: false, inviteID: 'I', acceptedRecording: true },
        destination: 'me',
      },
      false,
    ],
    [{ name: 'join_request', params: { external: false, inviteID: 'I' }, destination: 'me' }, true],
  ])('after %j a recording begins, and asks: %s', async (answer, asks) => {
    const { update, widgets } = await enter(member('Ann'));
    act(() => widgets.service(createConference).sendConferenceAction(answer));
    update(connected(eve, ann));
    expect(isAsked()).toBe(asks);
  });
});

// The update without a recording member aborts the signal at once, but the notice has to wait for
// the recorder's promise, because slices may still be on their way to the database.
test('"saved" is told after the last write only', async () => {
  const { update, signal, finish, told } = await record();
  update(connected(eve));
  expect([signal.aborted, told()]).toEqual([true, undefined]);
  finish();
  await expect.poll(told).toBe('RECORDING_STOPPED');
});

// The first page goes away with its recorder still unsettled. The second page sees no recording
// member and starts no recorder, so what it tells can come only from something kept across the
// reload.
test('whoever reloads their page while they record reads that it has ended', async () => {
  (await record()).unmount();
  const { update, widgets } = await showPart(null);
  followRecording(widgets, new AbortController().signal);
  update(connected(eve));
  expect(widgets.service(createNotices).shownLast()).toBe('RECORDING_STOPPED');
});

// No update follows the action, so the abort comes from the sending itself and not from the
// server's answer.
test('a recording ends at the press, also while the line is away', async () => {
  const { widgets, signal } = await record();
  const action = { name: 'stop_recording', params: {}, destination: 'all' } as const;
  widgets.service(createConference).sendConferenceAction(action);
  expect(signal.aborted).toBe(true);
});

// The other members would go on seeing a recording that no longer exists, so the failure also
// sends the stop to all.
test('a recorder that fails ends the recording for everybody', async () => {
  const { fail, told, sent } = await record();
  fail(new Error('full'));
  await expect.poll(told).toBe('RECORDING_CANCELLED');
  expect(sent()).toEqual([stop]);
});

// Both endings release the hang-up, since a failed recorder must not keep the member in the call.
// Only the text for the shell differs.
test.each([
  ['where the recording is', 'is saved in the file manager', ({ finish }: Recorder) => finish()],
  ['that there is none', 'canceled', ({ fail }: Recorder) => fail(new Error('full'))],
])('the hang-up waits for the last write, and the shell can tell %s', async (_, words, end) => {
  const { widgets, sent, shell, ...recorder } = await record();
  widgets.service(createConference).hangupConference();
  // The recorder has been told to stop, yet `hang_up` is held back until it settles.
  expect([recorder.signal.aborted, sent()]).toEqual([true, []]);
  end(recorder);
  await expect.poll(sent).toEqual([['hang_up', 'me', {}]]);
  const text = expect.stringContaining(words);
  expect(shell.heard).toContainEqual({ eventName: 'recording:outcome', content: { text } });
});

// The key is never answered, so recordCall can end only through the race between the key and the
// signal.
test('a hang-up waits for no key', async () => {
  const { widgets } = await showPart(null);
  // recordCall asks for persistent storage before anything else, so the stub has to offer it.
  vi.stubGlobal('navigator', { ...navigator, storage: { persist: async () => true } });
  onTestFinished(() => void vi.unstubAllGlobals());
  vi.spyOn(widgets.service(createRecordingCrypto), 'validateEncryptionKey').mockReturnValue(
    new Promise(() => {}),
  );
  const recorder = await vi.importActual<typeof import('./recordService.ts')>('./recordService.ts');
  const life = new AbortController();
  const recording = recorder.recordCall(widgets, 'stream', life.signal);
  life.abort(new Error('hung up'));
  await expect(recording).rejects.toThrow('hung up');
});

// Three tries in a row: the server can't be reached, the new key gets lost, and the new key
// arrives. Each failure has to clear the held promise, or the next call would only repeat the old
// error.
test('a key counts once the server has it, and two questions at once make one', async () => {
  const { widgets, sent, shell } = await showPart(null);
  const user = { _id: 'eve', email: 'eve', name: 'Eve', role: 'expert' } as const;
  widgets.widgetsStore.dispatch(meSlice.action('USER/RESPONSE_USER', { user }));
  const { validateEncryptionKey } = widgets.service(createRecordingCrypto);
  const call = vi.spyOn(widgets.restClient, 'call');
  const toldShell = () => shell.heard.filter(({ eventName }) => eventName === 'update:encryptionKey');

  // When the key can't be read it is unknown whether there is one, so no new key may be sent that
  // could replace it.
  call.mockRejectedValueOnce(new Error('offline'));
  await expect(validateEncryptionKey()).rejects.toThrow('offline');
  expect(sent()).toEqual([]);

  // The first key gets lost on its way.
  call.mockResolvedValue('');
  // The empty answer means that there is no key, so one is made and sent. The server goes on
  // answering with nothing, so the key is never confirmed and the shell must not hear of it.
  await expect(validateEncryptionKey()).rejects.toThrow();
  expect([sent().length, toldShell()]).toEqual([1, []]);

  // From here on the server answers with whatever key it was last sent, which is the confirmation
  // that the service looks for.
  widgets.service(createConference).sent.on('update_user_encryption_key', ({ params }) => {
    call.mockResolvedValue(params.encryptionKey);
  });
  // The first call sets the held promise before it waits for anything, so the second finds it and
  // joins in. Without that, each would make a key of its own.
  const [one, other] = await Promise.all([validateEncryptionKey(), validateEncryptionKey()]);
  expect(one).toEqual(other);
  expect(sent()).toEqual([['update_user_encryption_key', 'me', { encryptionKey: one.key }]]);
  expect(toldShell()).toMatchObject([{ content: one.key }]);
});

// The pattern plays the browser's answer on supported types. In the second row it refuses every
// type with codecs, so the choice falls from the wish past h264 to plain `video/webm`. In the
// third there is no wish and both webm types fail, which leaves mp4. The file ending is the
// subtype alone, without the codecs after the semicolon.
test.each([
  [/webm/, 'video/webm;codecs=vp8,opus', 'video/webm;codecs=vp8,opus', 'webm'],
  [/webm$/, 'video/webm;codecs=vp8,opus', 'video/webm', 'webm'],
  [/mp4/, undefined, 'video/mp4', 'mp4'],
])('a browser that writes %s, asked for %s, records %s', (written, mime_type, mimeType, ending) => {
  vi.stubGlobal('MediaRecorder', { isTypeSupported: (type: string) => written.test(type) });
  onTestFinished(() => void vi.unstubAllGlobals());
  expect(recordingOptions({ mime_type }, 'stream').options.mimeType).toBe(mimeType);
  expect(recordingName(new Date(), mimeType).split('.').at(-1)).toBe(ending);
});

test('the press itself picks the screen, given back when nobody comes to record it, and wakes the sound', async () => {
  // True only while the click is being handled, as a browser's user activation would be.
  let isPressed = false;
  // This acts as Safari does while the page captures nothing: the context stands still until a press resumes it.
  class StillContext {
    state = 'suspended';
    resume = () => isPressed && (this.state = 'running');
    /**
     * The context hands itself out as the stream, so the test can read its state through the
     * stream of the audio mix.
     */
    createMediaStreamDestination = () => ({ stream: this });
  }
  const SoundSource = class {
    connect() {}
    start() {}
  };
  vi.stubGlobal('AudioContext', StillContext);
  vi.stubGlobal('ConstantSourceNode', SoundSource);
  const track = { stop: vi.fn() };
  // The stream has a single track, whose `stop` shows whether the screen was given back.
  const getDisplayMedia = vi.fn(async () => ({ getTracks: () => [track] }));
  vi.stubGlobal('navigator', { ...navigator, userAgent: '', mediaDevices: { getDisplayMedia } });
  onTestFinished(() => void vi.unstubAllGlobals());
  const { sent, update, widgets } = await showPart(createElement(RecordingSelection));
  followRecording(widgets, new AbortController().signal);
  isPressed = true;
  screen.getByRole('button', { name: /screen/i }).click();
  // The click runs its handlers before it returns. A resume that came any later would find the
  // flag down and leave the context suspended.
  isPressed = false;
  expect(createAudioMix().stream).toMatchObject({ state: 'running' });
  expect(getDisplayMedia).toHaveBeenCalledOnce();
  expect(sent()).toEqual([['start_recording', 'all', { type: 'screen' }]]);
  // Nobody records in this update, so the picked screen is dropped. Its tracks stop only after the
  // picker's promise has resolved, hence the wait.
  update(connected(eve));
  await vi.waitFor(() => expect(track.stop).toHaveBeenCalled());
});

// The user agent has to be stubbed before the part is shown. `getByText` throws when the text is
// missing, so it is the assertion.
test.each([
  ['electron', 'Currently there is no active video transmission.'],
  ['', 'Please select a recording option.'],
])('while nobody shows a picture, a host named "%s" reads: %s', async (userAgent, text) => {
  vi.stubGlobal('navigator', { ...navigator, userAgent });
  onTestFinished(() => void vi.unstubAllGlobals());
  await showPart(createElement(RecordingSelection));
  screen.getByText(text);
});
