import { lazyPart } from '../../../ui/lazyPart.tsx';
import { useTexts } from '../../core/texts/useTexts.ts';
import { useShell } from '../../core/useShell.ts';
import { SidePanel } from './SidePanel.tsx';

const SideNavigation = lazyPart(() => import('./SideNavigation.tsx'));

/** The menu and the notification centre. The page under them is `inert` while `panels.open` names one. */
export function SidePanels() {
  const { places } = useShell();
  const t = useTexts();
  return (
    <>
      <SidePanel panel="navigation" label={t('views.shell.label.menu')}>
        <SideNavigation />
      </SidePanel>
      <SidePanel panel="notifications" label={t('views.notifications.directive.title')}>
        {places.notificationPanel.map((Content, index) => (
          <Content key={index} />
        ))}
      </SidePanel>
    </>
  );
}
