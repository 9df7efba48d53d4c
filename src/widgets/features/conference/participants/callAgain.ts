import type { Participant } from '../../../../protocol/conference.ts';
import type { TextTable } from '../../../app/translations.ts';
import type { ConferenceService } from '../conference.ts';
import { memberName } from '../memberName.ts';

type Called = Pick<Participant, 'id' | 'name' | 'calledAgain'>;

/** The properties of the button that rings an absent member again. While it rings, a press does nothing. */
export const callAgain = (
  { sendConferenceAction }: Pick<ConferenceService, 'sendConferenceAction'>,
  { id, calledAgain }: Called,
) => ({
  'aria-busy': calledAgain === 'ringing',
  onClick: () =>
    calledAgain === 'ringing' ||
    sendConferenceAction({ name: 'reinvite', params: { id }, destination: 'me' }),
});

/** A text on how far the call to an absent member is, or how it ended. */
export const calledAgainText = (t: TextTable, { name, calledAgain }: Called): string =>
  calledAgain ? t(`conference.participants.calledAgain.${calledAgain}`, { '${0}': memberName(t, name) }) : '';
