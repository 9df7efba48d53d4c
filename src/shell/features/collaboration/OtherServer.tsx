import { ListNotice } from '../../../ui/notices/ListNotice.tsx';
import { useTexts } from '../../core/texts/useTexts.ts';

/** In the place of what a member has shared from a server of their choice, which would learn who looks at it. */
export function OtherServer({ host, onAgree }: { host: string; onAgree(): void }) {
  const t = useTexts();
  return (
    <>
      <ListNotice icon="public" text={t('dialog.otherServer.text', { host })} />
      <button type="button" className="button" onClick={onAgree} vuzix-focus="true">
        {t('general.button.yes')}
      </button>
    </>
  );
}
