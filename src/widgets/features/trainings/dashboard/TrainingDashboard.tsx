import { useId, useState } from 'react';

import { useBookmark } from '../../../../ui/hooks/useBookmark.ts';
import { ListNotice } from '../../../../ui/notices/ListNotice.tsx';
import { Loader } from '../../../../ui/notices/Loader.tsx';
import { Tabs } from '../../../../ui/Tabs.tsx';
import type { ScreenProps } from '../../../app/addresses/routes.ts';
import { Themed } from '../../../app/screen/Themed.tsx';
import { isOpenToUser } from '../../../app/user/userSlice.ts';
import { useService, useTexts, useWidgets, useWidgetsState } from '../../../app/useWidgets.ts';
import { useNewest } from '../../listing/useNewest.ts';
import { TrainingCardsView } from './cards/TrainingCardsView.tsx';
import { TrainingDashboardHome } from './home/TrainingDashboardHome.tsx';
import { TrainingProtocolsTab } from './protocols/TrainingProtocolsTab.tsx';
import { createTrainingView } from './trainingView.ts';
import { viewSlice } from './viewSlice.ts';

import '../../listing/cardPage.css';
import './trainingDashboard.css';

interface TrainingDashboardProps extends ScreenProps {
  /** Features, one of which a team needs. */
  authorization: { read: string[]; write: string[] };
  featureRoles: { trainee: string; trainer: string };
}

/** "0" is the home tab; what can't be read as a number leads to the courses. */
function navigationOf(query: URLSearchParams, left: string): string {
  const asked = query.get('navigation');
  if (!asked) return left;
  const number = Number.parseInt(asked, 10);
  return String(Number.isNaN(number) ? 1 : number);
}

/** Where trainees find their courses, and trainers look after them. */
export default function TrainingDashboard({ query, authorization, featureRoles }: TrainingDashboardProps) {
  const t = useTexts();
  const panelId = useId();
  const { router } = useWidgets();
  const trainingView = useService(createTrainingView);
  const isTrainer = useWidgetsState((state) => isOpenToUser(state, featureRoles.trainer));
  const mayWrite = useWidgetsState((state) => authorization.write.some((id) => isOpenToUser(state, id)));
  const bookmark = useBookmark('TRAINING page', { tab: '0' });
  const [navigation, setNavigation] = useState(() => navigationOf(query, bookmark.view.tab));
  const { courses, requestingTrainings = true, trainingsFailed } = useWidgetsState(viewSlice.of);
  const isProgressKnown = useWidgetsState(({ user }) => user.me.trainings !== undefined);
  const isKnown = isProgressKnown && (courses.length > 0 || (!requestingTrainings && !trainingsFailed));

  useNewest(trainingView.requestTrainings);
  function open(tab: string) {
    setNavigation(tab);
    bookmark.change({ tab });
    // The way back leads to this tab.
    router.go(`/training?navigation=${tab}`);
    void trainingView.requestTrainings();
  }

  const tabs: [string, string, string][] = [
    ['0', t('training.dashboard.navigation.home.label'), 'dashboard'],
    ['1', t(`training.dashboard.navigation.${isTrainer ? 'management' : 'trainings'}.label`), 'school'],
  ];
  if (isTrainer) tabs.push(['2', t('training.dashboard.navigation.protocols.label'), 'assignment']);

  return (
    <Themed>
      <main className="card-page training-dashboard">
        <header>
          <h1>{t('training.dashboard.navigation.title')}</h1>
          <Tabs tabs={tabs} value={navigation} onChange={open} panelId={panelId} />
        </header>
        {!isKnown && trainingsFailed && (
          <ListNotice
            icon="error_outline"
            text={t('general.label.error')}
            onRetry={trainingView.requestTrainings}
          />
        )}
        <div id={panelId} role="tabpanel">
          {!isKnown ? (
            !trainingsFailed && <Loader size="small" />
          ) : navigation === '0' ? (
            <TrainingDashboardHome isTrainer={isTrainer} />
          ) : navigation === '1' ? (
            <TrainingCardsView isTrainer={isTrainer} isUserAuthorizedToWrite={mayWrite} />
          ) : (
            navigation === '2' && isTrainer && <TrainingProtocolsTab />
          )}
        </div>
      </main>
    </Themed>
  );
}
