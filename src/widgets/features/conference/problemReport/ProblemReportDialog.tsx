import { useState } from 'react';

import type { Participant } from '../../../../protocol/conference.ts';
import { ConfirmationDialog } from '../../../../ui/dialogs/ConfirmationDialog.tsx';
import { Checkbox } from '../../../../ui/inputs/Checkbox.tsx';
import { StyledTextField } from '../../../../ui/inputs/StyledTextField.tsx';
import { Themed } from '../../../app/screen/Themed.tsx';
import { useService, useTexts, useWidgets, useWidgetsState } from '../../../app/useWidgets.ts';
import { createConference } from '../conference.ts';
import { conferenceSlice } from '../conferenceSlice.ts';
import { memberName } from '../memberName.ts';

import './problemReport.css';

const mayAskOthers = ({ skills, roles }: Participant) =>
  roles.some((role) =>
    skills.problem_report?.some(({ type, content }) => type === 'role' && content === role),
  );

/**
 * Asks for a comment, and for the members who shall send a report. It stays from the shell's request until either
 * answer is sent.
 */
export default function ProblemReportDialog() {
  const { shellBridge } = useWidgets();
  const { sendConferenceAction } = useService(createConference);
  const t = useTexts();
  const { call, currentParticipant: me } = useWidgetsState(conferenceSlice.of);
  const { participants } = call.activeArea;
  const [showUserList] = useState(mayAskOthers(me) && participants.length > 1);
  const [checked, setChecked] = useState<string[]>([]);
  const [userComments, setUserComments] = useState('');

  const onClose = () => sendConferenceAction({ name: 'problem_report_abort', params: {}, destination: 'me' });

  const handleToggle = (id: string) =>
    setChecked(checked.includes(id) ? checked.filter((other) => other !== id) : [...checked, id]);

  // Somebody who was ticked may have left since.
  const destination = checked.filter((id) => participants.some((member) => member.id === id));

  function sendProblemReport() {
    if (!showUserList) {
      shellBridge.send('conference:receive_problem_report', userComments);
      return onClose();
    }
    sendConferenceAction({
      name: 'problem_report',
      params: { comments: userComments, inquirer: me.id },
      destination,
    });
  }

  const rows = participants
    .map(({ id, name }) => ({ id, name: memberName(t, name) }))
    .toSorted((a, b) => a.name.localeCompare(b.name))
    .map(({ id, name }) => ({
      id,
      label: id === me.id ? `${name} (${t('conference.chat.entry.me')})` : name,
    }));

  const content = (
    <div className="conference-problem-report">
      <p>{t('conference.diagnostic.report.dialog.description')}</p>
      <StyledTextField
        label={t('conference.problem.report.dialog.comments')}
        multiline
        rows={3}
        fullWidth
        value={userComments}
        onChange={({ target }) => setUserComments(target.value)}
      />
      {showUserList && (
        <fieldset>
          <legend>{t('conference.problem.report.dialog.subheader')}</legend>
          {rows.map(({ id, label }) => (
            <label key={id}>
              <Checkbox label={label} checked={checked.includes(id)} onChange={() => handleToggle(id)} />
              {label}
            </label>
          ))}
        </fieldset>
      )}
    </div>
  );

  return (
    <Themed>
      <ConfirmationDialog
        open
        title={t('conference.diagnostic.report.dialog.title')}
        content={content}
        primaryAction={{
          title: t('conference.problem.report.dialog.confirm'),
          variant: 'contained',
          isDisabled: showUserList && destination.length === 0,
          onClick: sendProblemReport,
        }}
        secondaryAction={{ title: t('conference.problem.report.dialog.cancel'), onClick: onClose }}
        onClose={onClose}
      />
    </Themed>
  );
}
