import { useCallback } from 'react';

import { Icon } from '../../../../ui/icons/Icon.tsx';
import { RecordList } from '../../../components/records/RecordList.tsx';
import { recordsIn, useRecords } from '../../../components/records/useRecords.ts';
import { useTexts } from '../../../core/texts/useTexts.ts';
import { useShell } from '../../../core/useShell.ts';
import { ViewFrame } from '../ViewFrame.tsx';
import { mergeClients } from './rules.ts';

/** The clients that are connected to the server. */
export default function Connections() {
  const { http } = useShell();
  const t = useTexts();
  const load = useCallback(
    async (signal: AbortSignal) =>
      mergeClients(recordsIn(await http.call('GET /api/connection/activeConnections', { signal }))),
    [http],
  );
  const list = useRecords(load);
  return (
    <ViewFrame>
      <RecordList list={list} emptyIcon="social:person" emptyText={t('admin.connectedUsers.text.noUsers')}>
        {({ serviceId, emailId }) => (
          <li key={serviceId} className="record-row">
            <Icon name="social:person" />
            <span className="record-row-words">
              <span>{serviceId}</span>
              {emailId && <span>{emailId}</span>}
            </span>
          </li>
        )}
      </RecordList>
    </ViewFrame>
  );
}
