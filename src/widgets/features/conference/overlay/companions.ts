import type { ComponentType } from 'react';

import type { Widgets } from '../../../app/widgets.ts';
import { followAr } from '../ar/arActions.ts';
import { followChat } from '../chat/unread.ts';
import { DesktopDialogs } from '../desktop/DesktopDialogs.tsx';
import { saveBeforeLeaving } from '../desktop/recordingController.ts';
import { followFeatures } from '../featureController.ts';
import { followFlashlight } from '../flashlight/flashlight.ts';
import { ProblemReportRequest } from '../problemReport/ProblemReportRequest.tsx';
import { BackButtonQuestion } from '../questions/BackButtonQuestion.tsx';
import { followQuestions } from '../questions/openQuestions.ts';
import { PartnerDisconnectedQuestion } from '../questions/PartnerDisconnectedQuestion.tsx';
import { ProblemReportQuestion } from '../questions/ProblemReportQuestion.tsx';
import { RemoteAccessQuestion } from '../questions/RemoteAccessQuestion.tsx';
import { followRecording } from '../recording/followRecording.ts';
import { RecordingConsentDialogs } from '../recording/RecordingConsentDialogs.tsx';
import { SnapshotPlace } from '../snapshots/SnapshotPlace.tsx';
import { followPhotoRequests } from '../snapshots/snapshots.ts';
import { lendMicrophone } from '../toolbar/microphoneButton.ts';
import { createUnconfirmed } from '../unconfirmed.ts';

/**
 * These are drawn as long as the conference shows. Each follows the conference by itself and draws nothing until it has
 * something to ask; a heavy body is a `lazyPart`, which needs no `Suspense` of its own here.
 */
export const dialogs: Record<string, ComponentType> = {
  PartnerDisconnectedQuestion,
  BackButtonQuestion,
  RemoteAccessQuestion,
  ProblemReportQuestion,
  ProblemReportRequest,
  SnapshotPlace,
  RecordingConsentDialogs,
  DesktopDialogs,
};

/** The parts that follow the conference without drawing anything, until `signal` ends with the screen. */
export const followers: ((widgets: Widgets, signal: AbortSignal) => void)[] = [
  followAr,
  followChat,
  followFlashlight,
  followFeatures,
  followPhotoRequests,
  followQuestions,
  followRecording,
  lendMicrophone,
  saveBeforeLeaving,
  ({ service }) => void service(createUnconfirmed),
];
