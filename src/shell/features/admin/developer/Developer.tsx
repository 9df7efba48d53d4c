import { useEffect, useState } from 'react';

import { Icon } from '../../../../ui/icons/Icon.tsx';
import { lazyPart } from '../../../../ui/lazyPart.tsx';
import { ListNotice } from '../../../../ui/notices/ListNotice.tsx';
import { useTexts } from '../../../core/texts/useTexts.ts';
import { useShell } from '../../../core/useShell.ts';
import { ViewFrame } from '../ViewFrame.tsx';
import { collectDevelopmentLogs, sortSenders, type LogPages } from './developmentLogs.ts';
import { useLogUpdates } from './useLogUpdates.ts';

import '../../../components/records/recordList.css';
import '../../../components/pressArea.css';
import './developer.css';

const AdminDeveloperConsole = lazyPart(() => import('./AdminDeveloperConsole.tsx'));

/** The clients in development mode that write to this one: each has a console. */
export default function Developer() {
  const shell = useShell();
  const t = useTexts();
  const [developmentLogs] = useState(() => new Map<string, LogPages>());
  useLogUpdates();
  useEffect(() => {
    const view = new AbortController();
    collectDevelopmentLogs(shell, developmentLogs, view.signal);
    return () => view.abort();
  }, [shell, developmentLogs]);

  const openDevelopmentLog = (developmentLogKey: string) =>
    void shell.dialogs
      .show(
        AdminDeveloperConsole,
        { developmentLogKey, developmentLogs },
        { fullscreen: true, escapeToClose: false },
      )
      .catch(() => {});

  const hasDevelopmentLogs = developmentLogs.size > 0;
  return (
    <ViewFrame>
      {hasDevelopmentLogs ? (
        <div className="record-list">
          <ul className="development-senders">
            {sortSenders([...developmentLogs.keys()]).map((id) => (
              <li key={id} className="record-row">
                <Icon name="action:code" />
                <button
                  type="button"
                  className="press-area"
                  onClick={() => openDevelopmentLog(id)}
                  vuzix-focus="true"
                >
                  {id}
                </button>
              </li>
            ))}
          </ul>
        </div>
      ) : (
        <ListNotice icon="action:code" text={t('admin.developer.console.noconsoles')} />
      )}
    </ViewFrame>
  );
}
