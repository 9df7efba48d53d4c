import { useCallback, useEffect, useState } from 'react';

import type { DirectoryStatus } from '../../../protocol/directory.ts';
import { useLostAnswer } from '../../../ui/notices/useLostAnswer.ts';
import { failureText } from '../../components/records/faults.ts';
import { useTexts } from '../../core/texts/useTexts.ts';
import { useShell } from '../../core/useShell.ts';
import { ViewFrame } from '../admin/ViewFrame.tsx';
import { asShown, UNKNOWN_STATE, timeText } from './rules.ts';
import { ServerSettings } from './ServerSettings.tsx';

import './directory.css';

type Answer = DirectoryStatus | { error: string };

/** How the server's directory fares: the last run, what it found, and a way to start the next. */
export default function AdminLdap() {
  const { http, logger, texts, toast } = useShell();
  const t = useTexts();
  const [ldap, setLdap] = useState(UNKNOWN_STATE);
  const [isBusy, setBusy] = useState(false);
  const loseAnswer = useLostAnswer();

  const take = useCallback(
    (answer: Answer) => {
      if ('error' in answer) toast.show({ text: answer.error, type: 'error' });
      else setLdap(asShown(answer));
    },
    [toast],
  );
  const fail = useCallback(
    (error: unknown) => {
      logger.error(error);
      toast.show({ text: failureText(error, 'general.label.systemNotReachable'), type: 'error' });
    },
    [logger, toast],
  );

  useEffect(() => {
    const life = new AbortController();
    const { signal } = life;
    http
      .call('GET /api/ldap/', { signal })
      .then(take)
      .catch((error: unknown) => {
        if (signal.aborted) return;
        fail(error);
        loseAnswer();
      });
    return () => life.abort();
  }, [http, take, fail, loseAnswer]);

  const startFederation = async () => {
    setBusy(true);
    // A large directory takes its time.
    await http.call('GET /api/ldap/start', { timeout: 60_000 }).then(take).catch(fail);
    setBusy(false);
  };

  return (
    <ViewFrame>
      <div className="directory">
        <h3>State: {ldap.state}</h3>
        <dl>
          <dt>Next request:</dt>
          <dd>{timeText(ldap.nextRequest, texts.language.get())}</dd>
          <dt>Last request:</dt>
          <dd>{timeText(ldap.lastRequest, texts.language.get())}</dd>
          <dt>Usercount:</dt>
          <dd>{ldap.userCount}</dd>
          <dt>Teamcount:</dt>
          <dd>{ldap.teamCount}</dd>
        </dl>
        <Findings title="Currently deactivated user:" entries={ldap.inactiveUser} />
        <Findings title="Detected duplicated mailadresses:" entries={ldap.duplicateMails} />
        <label>
          Log:
          <textarea key={ldap.log} ref={showEnd} rows={10} readOnly value={ldap.log} />
        </label>
        <ServerSettings settings={ldap.settings} />
        <button
          type="button"
          className="button is-primary"
          disabled={ldap.state === 'DISABLED'}
          aria-busy={isBusy}
          onClick={() => isBusy || void startFederation()}
        >
          {t('admin.ldap.button.startRequest')}
        </button>
      </div>
    </ViewFrame>
  );
}

const showEnd = (log: HTMLTextAreaElement | null) => {
  if (log) log.scrollTop = log.scrollHeight;
};

function Findings({ title, entries }: { title: string; entries: string[] }) {
  return (
    <div>
      {title}
      {entries.length > 0 && (
        <table>
          <tbody>
            {entries.map((entry, place) => (
              // oxlint-disable-next-line react/no-array-index-key -- an address may come twice
              <tr key={place}>
                <td>{entry}</td>
              </tr>
            ))}
          </tbody>
        </table>
      )}
    </div>
  );
}
