import { useEffect, useId, useState } from 'react';

import { IconButton } from '../../../ui/icons/IconButton.tsx';
import { useKit } from '../../../ui/kit.ts';
import { Loader } from '../../../ui/notices/Loader.tsx';
import { Progress } from '../../../ui/notices/Progress.tsx';
import { useService, useTexts, useWidgetsState } from '../../app/useWidgets.ts';
import { createConnectionTest } from './connectionTest.ts';
import { connectionTestSlice } from './connectionTestSlice.ts';
import { CARDS, overallProgress } from './outcomes.ts';
import { StatusList } from './StatusList.tsx';
import { TestCard } from './TestCard.tsx';

import './connectionTest.css';

/** Shows whether this device and its network are ready for a call, and sends the results to who can help. */
export default function ConnectionTest() {
  const t = useTexts();
  const test = useService(createConnectionTest);
  const state = useWidgetsState(connectionTestSlice.of);
  const { notify } = useKit();
  const [expanded, setExpanded] = useState(false);
  const [isSending, setIsSending] = useState(false);
  const toggleId = useId();
  const { startTests, testsDone, mailSend, statusText } = state.General;

  useEffect(() => {
    test.onSetConstant();
    return test.stop;
  }, [test]);

  async function send() {
    setIsSending(true);
    try {
      await test.onMailSend();
      notify(t('feature.connectiontest.mail.success'), 'success', { edge: 'top', time: 3000 });
    } catch {
      notify(t('general.label.error'), 'error');
    } finally {
      setIsSending(false);
    }
  }

  return (
    <main className="connection-test">
      <h1>{t('feature.connectiontest.title')}</h1>
      <p className="connection-test-line">{t('feature.connectiontest.description1')}</p>
      <p className="connection-test-line">{t('feature.connectiontest.description2')}</p>
      <p>{t('feature.connectiontest.description3')}</p>
      <button
        type="button"
        className="button"
        disabled={startTests}
        onClick={() => void test.onStartTests()}
        vuzix-focus="true"
      >
        {t('feature.connectiontest.test.start')}
      </button>
      <button
        type="button"
        className="button is-primary"
        disabled={!testsDone || mailSend || isSending}
        aria-busy={isSending}
        onClick={() => void send()}
        vuzix-focus="true"
      >
        {t('feature.connectiontest.test.send')}
      </button>
      <div className="connection-test-busy">{state.Cam.runCam && !testsDone && <Loader size="small" />}</div>
      <Progress label={t('feature.connectiontest.title')} percent={overallProgress(state)} />

      <section className="connection-test-advanced">
        <header>
          <h2>
            <label htmlFor={toggleId}>{t('feature.connectiontest.advance')}</label>
          </h2>
          <IconButton
            id={toggleId}
            icon="expand_more"
            label="show more"
            aria-expanded={expanded}
            onClick={() => setExpanded(!expanded)}
          />
        </header>
        {expanded && (
          <div className="connection-test-singles">
            <div>
              {CARDS.map(({ id, title, read }) => (
                <TestCard
                  key={id}
                  title={t(title)}
                  tests={read(state)}
                  seperateTest={t('feature.connectiontest.seperate.start')}
                  onStart={() => void test.onStartTest(id)}
                />
              ))}
            </div>
            <StatusList lines={statusText} />
          </div>
        )}
      </section>
    </main>
  );
}
