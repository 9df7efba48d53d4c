import { useEffect, useRef } from 'react';

import type { ContactRecord } from '../../../protocol/contacts.ts';
import { Icon } from '../../../ui/icons/Icon.tsx';
import { IconButton } from '../../../ui/icons/IconButton.tsx';
import { Checkbox } from '../../../ui/inputs/Checkbox.tsx';
import { Tags, type Tag } from '../../../ui/Tags.tsx';
import { reachOf } from '../../components/reach.ts';
import { StatusMark } from '../../components/StatusMark.tsx';
import { useTexts } from '../../core/texts/useTexts.ts';
import { useShell } from '../../core/useShell.ts';
import type { ContactActions } from './contactActions.ts';

interface ContactRowProps {
  contact: ContactRecord;
  tags: readonly Tag[];
  actions: ContactActions;
  /** Undefined while nobody is being chosen. */
  isSelected?: boolean;
  onSelect(): void;
  /** What to say to call this contact. */
  voiceLabel?: string;
  voiceCommandsVisible: boolean;
}

export function ContactRow(props: ContactRowProps) {
  const { contact, tags, actions, isSelected, onSelect, voiceLabel, voiceCommandsVisible } = props;
  const { feature, platform } = useShell();
  const t = useTexts();
  const { name } = contact;
  const { wasInCall } = actions;
  const isSelecting = isSelected !== undefined;
  const isCallable = !isSelecting && reachOf(contact).isAbleToCall;
  const mayChat = actions.mayChat();
  const call = () => void actions.call(contact);
  const chat = () => void actions.chat(contact);

  const press = isSelecting ? onSelect : mayChat && !wasInCall ? chat : isCallable ? call : undefined;
  const isOut = !isSelecting && !mayChat && !isCallable;
  const callText = t('dialog.contacts.hmt1.call', { name });
  const voiceText = t('dialog.contacts.button.call', { num: voiceLabel ?? '' });
  const isForwarding = contact.onlineStatus?.isForwardingCalls === true;
  const row = useRef<HTMLLIElement>(null);
  const hasFocus = useRef(false);
  // When a colleague goes offline, a person who was about to call them stays at their row, and a screen reader says it.
  // By now the row stands further down, and the way there took the focus from its button.
  useEffect(() => {
    const { activeElement } = document;
    const isLost = activeElement === document.body || activeElement?.matches(':disabled');
    if (!isCallable && hasFocus.current && isLost) row.current?.focus();
  }, [isCallable]);
  return (
    // oxlint-disable-next-line jsx-a11y/no-noninteractive-element-interactions -- it only notes where the focus is
    <li
      ref={row}
      className={isOut ? 'contact is-out' : 'contact'}
      title={isOut ? `${name}: Offline` : name}
      tabIndex={-1}
      onFocus={() => (hasFocus.current = true)}
      onBlur={() => (hasFocus.current = false)}
    >
      {voiceLabel && (
        <button
          type="button"
          className="bar-button"
          aria-label={voiceText}
          disabled={!isCallable}
          onClick={call}
        >
          {voiceCommandsVisible && <Icon name="action:settings_voice" />}
          {voiceCommandsVisible ? voiceText : voiceLabel}
        </button>
      )}
      <Person
        contact={contact}
        tags={tags}
        onPress={press}
        hint={voiceCommandsVisible && voiceLabel ? callText : undefined}
      />
      {isSelecting ? (
        <Checkbox label={name} checked={isSelected} onChange={onSelect} />
      ) : (
        <>
          {wasInCall && mayChat && !platform.vuzix && (
            <IconButton
              icon={feature.getFeature('CHAT').icon ?? ''}
              label={t('feature.title.chat')}
              onClick={chat}
            />
          )}
          {/* Voice glasses call by the label at the front of the row, so this one stays a picture there. */}
          <button
            type="button"
            className="icon-button"
            aria-label={callText}
            disabled={!isCallable}
            onClick={call}
            vuzix-focus="true"
          >
            <Icon name={isForwarding ? 'notification:phone_forwarded' : 'communication:call'} />
          </button>
        </>
      )}
    </li>
  );
}

/** Where it needs two lines, the second begins after the @. */
function Address({ email }: Pick<ContactRecord, 'email'>) {
  const host = email.indexOf('@') + 1;
  return (
    <>
      {email.slice(0, host)}
      <wbr />
      {email.slice(host)}
    </>
  );
}

interface PersonProps {
  contact: ContactRecord;
  tags: readonly Tag[];
  onPress?(): void;
  /** What to say; it takes the place of the address. */
  hint?: string;
}

function Person({ contact, tags, onPress, hint }: PersonProps) {
  const t = useTexts();
  const { name, email, role, onlineStatus } = contact;
  const content = (
    <>
      <span className="contact-picture">
        <Icon name={`assets/icons/${role === 'expert' ? 'expert' : 'technician'}.svg`} size={48} />
        <StatusMark status={reachOf(contact).status} />
      </span>
      <span className="contact-words">
        <span className="contact-name">
          {name}
          {onlineStatus?.hasPush && !onlineStatus.activeInApp && (
            <Icon name="hardware:smartphone" size={16} label={t('directive.contact.list.status.push')} />
          )}
        </span>
        <span className="contact-email">{hint ?? (email && <Address email={email} />)}</span>
        {tags.length > 0 && <Tags tags={tags} />}
      </span>
    </>
  );
  if (!onPress) {
    return <div className="contact-person">{content}</div>;
  }
  return (
    <button type="button" className="contact-person" onClick={onPress}>
      {content}
    </button>
  );
}
