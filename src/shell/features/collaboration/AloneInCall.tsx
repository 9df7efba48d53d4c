import { useValue } from '../../../ui/hooks/useValue.ts';
import { Icon } from '../../../ui/icons/Icon.tsx';
import { StageButton } from '../../../ui/StageButton.tsx';
import { useTexts } from '../../core/texts/useTexts.ts';
import { useShell } from '../../core/useShell.ts';

import './aloneInCall.css';

/** For a tool that covers the conference: sound and picture still go out while nobody else is there. */
export default function AloneInCall() {
  const { broadcasts, sessionControl } = useShell();
  const t = useTexts();
  const { isAlone } = useValue(sessionControl.live);
  return (
    <div className="alone-in-call dark-mode">
      <output>
        {isAlone && (
          <>
            <Icon name="person" />
            <span>{t('views.conference.text.alone')}</span>
          </>
        )}
      </output>
      {isAlone && (
        <StageButton
          icon="call_end"
          label={t('dialog.contacts.outgoingCall.button.hangUp')}
          className="hang-up"
          isFinal
          onClick={() => broadcasts.send('conference:leave', undefined)}
        />
      )}
    </div>
  );
}
