import { lazyPart } from '../../../../ui/lazyPart.tsx';
import { useWidgetsState } from '../../../app/useWidgets.ts';
import { conferenceSlice } from '../conferenceSlice.ts';

const ProblemReportDialog = lazyPart(() => import('./ProblemReportDialog.tsx'));

/** Opens the dialog when the shell's information menu asks for a report. Each request gets a new dialog. */
export function ProblemReportRequest() {
  const isAsked = useWidgetsState((state) => {
    const { openProblemReportDialog, currentParticipant } = conferenceSlice.of(state);
    return Boolean(openProblemReportDialog && currentParticipant.id);
  });
  return isAsked ? <ProblemReportDialog /> : null;
}
