import type { CalledAgain } from '../../../../protocol/calls.ts';
import { inGroups } from '../../../../shared/rules/serviceNumber.ts';
import { InfoDialog } from '../../../../ui/dialogs/QuestionDialog.tsx';
import { Themed } from '../../../app/screen/Themed.tsx';
import { useTexts, useWidgetsState } from '../../../app/useWidgets.ts';
import { remoteServiceSlice, type FeedbackType } from './remoteServiceSlice.ts';

/** A customer who doesn't come is told of as in a call. */
const ANSWERS: Partial<Record<FeedbackType, CalledAgain>> = {
  declined: 'declined',
  unanswered: 'unanswered',
  notThere: 'unreachable',
};

/** Says why a session did not come about. */
export default function SessionAlert({ open, onClose }: { open: boolean; onClose(): void }) {
  const t = useTexts();
  const { provideInformation, feedbackTyp } = useWidgetsState(remoteServiceSlice.of);

  const text = (part: string, values?: Record<string, string>) => t(`remote.service.alert.${part}`, values);
  const number = inGroups(provideInformation.servicenumber);
  const answer = feedbackTyp && ANSWERS[feedbackTyp];
  return (
    <Themed>
      <InfoDialog
        open={open}
        onClose={onClose}
        title={answer ? number : text(`title.${feedbackTyp}`)}
        content={
          answer
            ? t(`conference.participants.calledAgain.${answer}`, { '${0}': number })
            : text(`description.${feedbackTyp}`, { '{{caller_id}}': number })
        }
        agreeText={text('button.close')}
      />
    </Themed>
  );
}
