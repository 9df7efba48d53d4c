import { useValue } from '../../../ui/hooks/useValue.ts';
import { StartLoader } from '../../components/StartLoader.tsx';
import { useAccess } from '../../components/useAccess.ts';
import { useTexts } from '../../core/texts/useTexts.ts';
import { useShell } from '../../core/useShell.ts';
import { ContactList } from './ContactList.tsx';

/** The page of the contacts. Features that need a selection open it in select mode. */
export default function Contacts() {
  const { router } = useShell();
  const t = useTexts();
  const params = useValue(router.current)?.params;
  const isAccessable = useAccess().getFeature('CONTACTS').isAccessable();
  const type = params?.selectType === 'lobby' ? 'lobby' : 'chat';
  const selectType = params?.selectMode ? type : undefined;
  if (!isAccessable) return <StartLoader />;
  return (
    <>
      <h1 className="visually-hidden">{t('feature.title.contacts')}</h1>
      <ContactList key={selectType} name="CONTACTS" selectType={selectType} />
    </>
  );
}
