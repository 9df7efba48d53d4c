import { useEffect, useState } from 'react';

import { DialogBar } from '../../../ui/dialogs/DialogBar.tsx';
import { IconButton } from '../../../ui/icons/IconButton.tsx';
import type { DialogProps } from '../../core/overlays/dialogs.ts';
import { useTexts } from '../../core/texts/useTexts.ts';
import { useShell } from '../../core/useShell.ts';
import { InviteByLink } from '../lobby/InviteByLink.tsx';
import { ContactList } from './ContactList.tsx';

/** The contacts above a page; during a call, the ways to bring more people in. */
export default function ContactsDialog({ close, cancel }: DialogProps) {
  const { broadcasts, callControl, platform, router } = useShell();
  const t = useTexts();
  const [voiceCommandsVisible, setVoiceCommandsVisible] = useState(false);
  const isInCall = callControl.getCallID() !== '';

  useEffect(() => {
    const subscriptions = [
      broadcasts.on('callControl:ACCEPTCALL', () => close()),
      broadcasts.on('callControl:callEnded', () => cancel()),
      // A group call leads to its join page.
      router.current.watch(() => cancel()),
    ];
    return () => {
      for (const forget of subscriptions) forget();
    };
  }, [broadcasts, router, close, cancel]);

  const tools = platform.vuzix && (
    <>
      {platform.hmt1 && (
        <IconButton
          icon="action:settings_voice"
          label={t('dialog.contacts.hmt1.voiceCommands')}
          aria-pressed={voiceCommandsVisible}
          onClick={() => setVoiceCommandsVisible(!voiceCommandsVisible)}
        />
      )}
      {(['up', 'down'] as const).map((direction) => (
        <IconButton
          key={direction}
          icon={direction === 'up' ? 'keyboard_arrow_up' : 'keyboard_arrow_down'}
          label={t(`dialog.contacts.hmt1.${direction}`)}
          onClick={() => broadcasts.send('contactlist:scroll', { direction })}
        />
      ))}
    </>
  );
  return (
    <>
      <DialogBar
        title={t(`dialog.contacts.heading.${isInCall ? 'inviteAContact' : 'contacts'}`)}
        className="contacts-dialog-bar"
        tools={tools}
        onClose={cancel}
      />
      <div className="contacts-dialog">
        <ContactList voiceCommandsVisible={voiceCommandsVisible} />
      </div>
      {isInCall && !platform.vuzix && <InviteByLink />}
    </>
  );
}
