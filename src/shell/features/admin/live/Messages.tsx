import { useRef } from 'react';

import type { ServiceMessageWay } from '../../../../protocol/connection.ts';
import { useKept } from '../../../../ui/hooks/useKept.ts';
import { Icon } from '../../../../ui/icons/Icon.tsx';
import { StyledTextField } from '../../../../ui/inputs/StyledTextField.tsx';
import { useTexts } from '../../../core/texts/useTexts.ts';
import { useService, useShell } from '../../../core/useShell.ts';
import { createServiceMessage, UNSENT_MESSAGE } from '../../serviceMessage/serviceMessage.ts';
import { ViewFrame } from '../ViewFrame.tsx';

import './messages.css';

const LONGEST = 250;
const TEXT = 'admin.systemMessage';
const WAYS: { via: ServiceMessageWay; icon: string; label: string }[] = [
  { via: 'email', icon: 'communication:email', label: `${TEXT}.label.viaEmail` },
  { via: 'socket', icon: 'content:send', label: `${TEXT}.label.viaSocket` },
];

/** A word to everybody. Its preview sends it. */
export default function Messages() {
  const { keptWork, toast } = useShell();
  const messageService = useService(createServiceMessage);
  const t = useTexts();
  const [{ serviceMessage }, write] = useKept(keptWork, UNSENT_MESSAGE, { serviceMessage: '' });
  const hasLeftPage = useRef(false);

  function sendServiceMessage(via: ServiceMessageWay) {
    if (serviceMessage) {
      messageService.open({ localMessage: serviceMessage, localReadOnly: false, localVia: via });
    } else {
      toast.show({ text: 'Please provide a service message', type: 'error' });
    }
  }

  return (
    <ViewFrame>
      <div className="console-message">
        <p>{t(`${TEXT}.text.choose`)}</p>
        <p>
          <b>{t(`${TEXT}.text.useThisFunctionalityWithCare`)}</b>
        </p>
        <p>{t(`${TEXT}.text.everyConnectedUserWillReceiveMessage`)}</p>
        <p>{t(`${TEXT}.text.everyUserWillReceiveMessage`)}</p>
        <p>
          {t(`${TEXT}.text.aRelevantMessageWouldBe`)} <i>{t(`${TEXT}.text.theSystemIsGoingDownSoon`)}</i>
        </p>
        <StyledTextField
          multiline
          minRows={5}
          maxRows={5}
          fullWidth
          label={t(`${TEXT}.label.serviceMessage`)}
          value={serviceMessage}
          onChange={({ target }) => write({ serviceMessage: target.value })}
          onFocus={({ target }) => hasLeftPage.current || target.select()}
          // The field keeps the focus in a page that one has left, and what was written there goes on.
          onBlur={({ target }) => (hasLeftPage.current = document.activeElement === target)}
          helperText={`${serviceMessage.length}/${LONGEST}`}
          slotProps={{ htmlInput: { maxLength: LONGEST } }}
        />
        <div className="console-message-ways">
          {WAYS.map(({ via, icon, label }) => {
            const text = `${t(`${TEXT}.button.sendMessage`)} ${t(label)}`;
            return (
              <button
                key={via}
                type="button"
                className="button"
                title={text}
                onClick={() => sendServiceMessage(via)}
                vuzix-focus="true"
              >
                <Icon name={icon} />
                {text}
              </button>
            );
          })}
        </div>
      </div>
    </ViewFrame>
  );
}
