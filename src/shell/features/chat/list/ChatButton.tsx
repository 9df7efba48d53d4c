import { useValue } from '../../../../ui/hooks/useValue.ts';
import { IconButton } from '../../../../ui/icons/IconButton.tsx';
import { useTexts } from '../../../core/texts/useTexts.ts';
import { useShell } from '../../../core/useShell.ts';

/** Leads to the people whom one can write to. Nothing shows it: the bar of the frame has an entry for it. */
export function ChatButton() {
  const { auth, broadcasts, logger, router } = useShell();
  const t = useTexts();
  useValue(auth.user);
  if (!auth.isLoggedIn()) return null;

  async function openContacts() {
    await router.go('contacts');
    broadcasts.send('notification:center:close');
    broadcasts.send('availabilty:directive:close');
  }

  return (
    <IconButton
      icon="assets/icons/expert.svg"
      iconSize={48}
      label={t('feature.title.contacts')}
      onClick={() => void openContacts().catch(logger.error)}
    />
  );
}
