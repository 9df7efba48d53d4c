import type {
  ConnectionInfo,
  DeviceCheckResult,
  IceMode,
  TestCodec,
} from '../../../protocol/connectionTest.ts';
import { slice } from '../../app/store/slice.ts';

/** What an entry in the list of results says; each kind has its own icon. */
export const LINE_KINDS = {
  failure: 0,
  warning: 1,
  success: 2,
  information: 3,
  heading: 4,
  running: 5,
} as const;

export interface StatusText {
  stat: number;
  text: string;
}

/** The progress before a test, in percent. It shows as 0. */
const START = 0.1;

const testroomFlags: Record<`checkTestroom${IceMode}${TestCodec}`, boolean> = {
  checkTestroomTurnVp8: false,
  checkTestroomTurnVp9: false,
  checkTestroomTurnH264: false,
  checkTestroomStunVp8: false,
  checkTestroomStunVp9: false,
  checkTestroomStunH264: false,
  checkTestroomDefaultVp8: false,
  checkTestroomDefaultVp9: false,
  checkTestroomDefaultH264: false,
};

type CandidateList = `${Lowercase<TestCodec>}${IceMode}Ice`;

const candidateLists: Record<CandidateList, RTCIceCandidateInit[]> = {
  vp8TurnIce: [],
  vp9TurnIce: [],
  h264TurnIce: [],
  vp8StunIce: [],
  vp9StunIce: [],
  h264StunIce: [],
  vp8DefaultIce: [],
  vp9DefaultIce: [],
  h264DefaultIce: [],
};

const initial = {
  Constants: { constantsOverwrite: false },
  General: {
    startTests: false,
    exitTests: false,
    testsDone: false,
    statusText: [] as StatusText[],
    mailSend: false,
  },
  Cam: {
    progressCam: START,
    runCam: false,
    camStatus: 0,
    camDone: false,
    camResult: [] as DeviceCheckResult[],
    res320x240: false,
    res640x480: false,
    res1280x720: false,
    res1920x1080: false,
    res3840x2160: false,
    res4096x2160: false,
  },
  Mic: {
    progressMic: START,
    runMic: false,
    checkMic: false,
    micDone: false,
    micResult: [] as DeviceCheckResult[],
    audioOutput: [] as string[],
  },
  App: { appResult: [] as unknown[], appDone: false, appProgress: START, runApp: false, appStatus: 0 },
  Up: { upResult: [] as unknown[], upDone: false, upProgress: START, runUp: false, upStatus: 0 },
  Rtc: {
    rtcResult: [] as unknown[],
    rtcDone: false,
    rtcProgress: START,
    runRtc: false,
    rtcStatus: 0,
    ...testroomFlags,
    ...candidateLists,
  },
  Net: {
    progressNet: 0,
    netDone: false,
    runNet: false,
    turnOn: false,
    stunOn: false,
    mediaDevices: [] as unknown[],
    audioInput: [] as unknown[],
    videoInput: [] as unknown[],
    publicIps: [] as unknown[],
    connectionInfos: [] as ConnectionInfo[],
    iceCan: [] as string[],
    noxaServerWSS: false,
    checkTestroom: false,
    checkHTTPS: false,
    updateServerOn: false,
  },
  Single: {
    singleCamRun: false,
    singleMicRun: false,
    singleAppRun: false,
    singleUpRun: false,
    singleRtcRun: false,
  },
};

export type ConnectionTestState = typeof initial;

type Group = keyof ConnectionTestState;
/** The fields of a group that hold `Value`. */
type FieldOf<In extends Group, Value> = {
  [Field in keyof ConnectionTestState[In]]: ConnectionTestState[In][Field] extends Value ? Field : never;
}[keyof ConnectionTestState[In]];

const change = <In extends Group>(
  state: ConnectionTestState,
  group: In,
  field: keyof ConnectionTestState[In],
  value: unknown,
): ConnectionTestState => ({ ...state, [group]: { ...state[group], [field]: value } });

const sets =
  <In extends Group>(group: In, field: FieldOf<In, boolean>, value = true) =>
  (state: ConnectionTestState) =>
    change(state, group, field, value);

const toggles =
  <In extends Group>(group: In, field: FieldOf<In, boolean>) =>
  (state: ConnectionTestState) =>
    change(state, group, field, !state[group][field]);

const adds =
  <In extends Group>(group: In, field: FieldOf<In, number>) =>
  (state: ConnectionTestState, amount: number) =>
    change(state, group, field, Number(state[group][field]) + amount);

/** A list entry by entry, anything else as one entry. */
const appends =
  <In extends Group, Field extends FieldOf<In, unknown[]>>(group: In, field: Field) =>
  (
    state: ConnectionTestState,
    more: ConnectionTestState[In][Field] | (ConnectionTestState[In][Field] & unknown[])[number],
  ) =>
    change(state, group, field, [state[group][field], more].flat());

/** Each type of action and what it changes. */
const connectionTestActionTypes = {
  REQUEST_CONNECTIONTEST_CONSTANTS: sets('Constants', 'constantsOverwrite'),

  START_TESTS: sets('General', 'startTests'),
  STOP_TESTS: sets('General', 'startTests', false),
  EXIT_TESTS: toggles('General', 'exitTests'),
  CLEAR_STATE: () => initial,
  TESTS_DONE: toggles('General', 'testsDone'),
  STATUS_TEXT: appends('General', 'statusText'),
  MAIL_SEND: sets('General', 'mailSend'),

  PROGRESS_CAM: adds('Cam', 'progressCam'),
  RUN_CAM: sets('Cam', 'runCam'),
  STOP_CAM: sets('Cam', 'runCam', false),
  CAM_STATUS: adds('Cam', 'camStatus'),
  CAM_DONE: sets('Cam', 'camDone'),
  CAM_RESULT: appends('Cam', 'camResult'),
  RES_GENERATE: (state: ConnectionTestState, field: FieldOf<'Cam', boolean>) =>
    change(state, 'Cam', field, true),
  RES_320X240: sets('Cam', 'res320x240'),
  RES_640X480: sets('Cam', 'res640x480'),
  RES_1280X720: sets('Cam', 'res1280x720'),
  RES_1920X1080: sets('Cam', 'res1920x1080'),
  RES_3840X2160: sets('Cam', 'res3840x2160'),
  RES_4096X2160: sets('Cam', 'res4096x2160'),

  PROGRESS_MIC: adds('Mic', 'progressMic'),
  RUN_MIC: sets('Mic', 'runMic'),
  STOP_MIC: sets('Mic', 'runMic', false),
  CHECK_MIC: sets('Mic', 'checkMic'),
  MIC_DONE: sets('Mic', 'micDone'),
  MIC_RESULT: appends('Mic', 'micResult'),
  AUDIO_OUTPUT: appends('Mic', 'audioOutput'),

  APP_RESULT: appends('App', 'appResult'),
  APP_DONE: sets('App', 'appDone'),
  APP_PROGRESS: adds('App', 'appProgress'),
  RUN_APP: sets('App', 'runApp'),
  APP_STATUS: adds('App', 'appStatus'),

  UP_RESULT: appends('Up', 'upResult'),
  UP_DONE: sets('Up', 'upDone'),
  UP_PROGRESS: adds('Up', 'upProgress'),
  RUN_UP: sets('Up', 'runUp'),
  UP_STATUS: adds('Up', 'upStatus'),

  RTC_RESULT: appends('Rtc', 'rtcResult'),
  RTC_DONE: sets('Rtc', 'rtcDone'),
  RTC_PROGRESS: adds('Rtc', 'rtcProgress'),
  RUN_RTC: sets('Rtc', 'runRtc'),
  RTC_STATUS: adds('Rtc', 'rtcStatus'),
  TURN_VP8: sets('Rtc', 'checkTestroomTurnVp8'),
  TURN_VP9: sets('Rtc', 'checkTestroomTurnVp9'),
  TURN_H264: sets('Rtc', 'checkTestroomTurnH264'),
  STUN_VP8: sets('Rtc', 'checkTestroomStunVp8'),
  STUN_VP9: sets('Rtc', 'checkTestroomStunVp9'),
  STUN_H264: sets('Rtc', 'checkTestroomStunH264'),
  DEFAULT_VP8: sets('Rtc', 'checkTestroomDefaultVp8'),
  DEFAULT_VP9: sets('Rtc', 'checkTestroomDefaultVp9'),
  DEFAULT_H264: sets('Rtc', 'checkTestroomDefaultH264'),
  VP8_ICE_TURN: appends('Rtc', 'vp8TurnIce'),
  VP9_ICE_TURN: appends('Rtc', 'vp9TurnIce'),
  H264_ICE_TURN: appends('Rtc', 'h264TurnIce'),
  VP8_ICE_STUN: appends('Rtc', 'vp8StunIce'),
  VP9_ICE_STUN: appends('Rtc', 'vp9StunIce'),
  H264_ICE_STUN: appends('Rtc', 'h264StunIce'),
  VP8_ICE_DEFAULT: appends('Rtc', 'vp8DefaultIce'),
  VP9_ICE_DEFAULT: appends('Rtc', 'vp9DefaultIce'),
  H264_ICE_DEFAULT: appends('Rtc', 'h264DefaultIce'),

  PROGRESS_NET: adds('Net', 'progressNet'),
  NET_DONE: sets('Net', 'netDone'),
  RUN_NET: sets('Net', 'runNet'),
  TURN_ON: sets('Net', 'turnOn'),
  STUN_ON: sets('Net', 'stunOn'),
  'MEDIA DEVICES': appends('Net', 'mediaDevices'),
  AUDIO_INPUT: appends('Net', 'audioInput'),
  VIDEO_INPUT: appends('Net', 'videoInput'),
  PUBLIC_IPS: appends('Net', 'publicIps'),
  CONNECTION_INFOS: appends('Net', 'connectionInfos'),
  ICE_CANDIDATES: appends('Net', 'iceCan'),
  NOXA_SERVER_WSS: sets('Net', 'noxaServerWSS'),
  CHECK_TESTROOM: sets('Net', 'checkTestroom'),
  CHECK_HTTPS: sets('Net', 'checkHTTPS'),
  CHECK_UPDATE: sets('Net', 'updateServerOn'),

  CAM: sets('Single', 'singleCamRun'),
  MIC: sets('Single', 'singleMicRun'),
  APP: sets('Single', 'singleAppRun'),
  UP: sets('Single', 'singleUpRun'),
  RTC: sets('Single', 'singleRtcRun'),
};

export const connectionTestSlice = slice('connectiontest.connectiontest', initial, connectionTestActionTypes);
