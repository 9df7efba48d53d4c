import { Icon } from '../../../../ui/icons/Icon.tsx';
import { IconButton } from '../../../../ui/icons/IconButton.tsx';
import { RecordList } from '../../../components/records/RecordList.tsx';
import { useRecords } from '../../../components/records/useRecords.ts';
import { useRemoval } from '../../../components/records/useRemoval.ts';
import { useTexts } from '../../../core/texts/useTexts.ts';
import { useService, useShell } from '../../../core/useShell.ts';
import { createAdminService } from '../adminService.ts';
import { minuteOf } from '../minuteOf.ts';
import { ViewFrame } from '../ViewFrame.tsx';
import { formatParticipants } from './rules.ts';

const TEXT = 'admin.calls.text';

/** The running calls, which administrators may end. */
export default function Calls() {
  const { http } = useShell();
  const adminService = useService(createAdminService);
  const t = useTexts();
  const list = useRecords(adminService.getActiveCalls);
  const remove = useRemoval(list.load, 'general.label.error');

  const deleteCall = (callID: string) => {
    const question = {
      title: t(`${TEXT}.areYouSureToTerminteCall`),
      text: t(`${TEXT}.thisWillTerminateTheCall`),
      ok: t('admin.calls.button.endCall'),
      cancel: t('admin.calls.button.cancel'),
    };
    return remove(question, () => http.call('DELETE /api/callControl/:callID', { callID }));
  };

  return (
    <ViewFrame>
      <RecordList
        list={list}
        emptyIcon="communication:phone"
        emptyText={t(`${TEXT}.noActiveCalls`)}
        rowHeight={96}
      >
        {({ id, data }) => (
          <li key={id} className="record-row">
            <Icon name="communication:phone" />
            <span className="record-row-words">
              <span>{`${t(`${TEXT}.callID`)} ${id}`}</span>
              <span>{`${t(`${TEXT}.participants`)} ${formatParticipants(data?.participants)}`}</span>
              <span>{`${t(`${TEXT}.startedAt`)} ${minuteOf(data?.start)}`}</span>
            </span>
            <IconButton
              icon="action:delete"
              label={`${t('admin.calls.button.endCall')}: ${id}`}
              onClick={() => void deleteCall(id)}
            />
          </li>
        )}
      </RecordList>
    </ViewFrame>
  );
}
