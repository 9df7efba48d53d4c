/** The parts that members open during a call, the most wanted first. */
export const laterParts = [
  () => import('./snapshots/ConfirmSnapshotDialog.tsx'),
  () => import('./questions/ConfirmInCall.tsx'),
  () => import('./chat/ConferenceChat.tsx'),
  () => import('./participants/ParticipantsOverview.tsx'),
  () => import('./recording/RecordingSelection.tsx'),
  () => import('./recording/recordService.ts'),
  () => import('./problemReport/ProblemReportDialog.tsx'),
  () => import('./notes/ConferenceNotes.tsx'),
  () => import('./ar/ArFlagsPanel.tsx'),
];
